/*
 * Registers the ramps, saturations and shader of the colour correction under their own names;
 * nothing here applies them to a picture.
 */
#include "engine/rendering/stored/ColorCorrectionRamp.h"

#include "engine/objects/Register.h"

REGISTER(ColorCorrectionRamp, Component)
{
    c.Field<&ColorCorrectionRamp::ramp>("ramp");
    c.Field<&ColorCorrectionRamp::saturation>("saturation");
    c.Field<&ColorCorrectionRamp::replacementRamp>("replacementRamp");
    c.Field<&ColorCorrectionRamp::replacementSaturation>("replacementSaturation");
    c.Field<&ColorCorrectionRamp::shader>("shader");
}
