/*
 * Registers the focus settings, aperture and shader of the effect, without applying them.
 */
#include "engine/rendering/stored/DepthOfField.h"

#include "engine/objects/Register.h"

REGISTER(DepthOfField, Component)
{
    c.Field<&DepthOfField::focalLength>("focalLength");
    c.Field<&DepthOfField::focalSize>("focalSize");
    c.Field<&DepthOfField::aperture>("aperture");
    c.Field<&DepthOfField::shader>("shader");
}
