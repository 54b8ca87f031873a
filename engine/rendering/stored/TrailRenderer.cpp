/*
 * Registers the emitting switch, the only field of this class.
 */
#include "engine/rendering/stored/TrailRenderer.h"

#include "engine/objects/Register.h"

REGISTER(TrailRenderer, Renderer)
{
    c.Field<&TrailRenderer::emitting>("emitting");
}
