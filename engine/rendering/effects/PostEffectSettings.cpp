/*
 * Registers the switch that `PostProcessLayer` reads once the volumes are merged.
 */
#include "engine/rendering/effects/PostEffectSettings.h"

#include "engine/objects/Register.h"

REGISTER(PostEffectSettings, Asset)
{
    c.Field<&PostEffectSettings::enabled>("enabled");
}
