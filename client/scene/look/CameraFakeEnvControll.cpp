/*
 * Sets a shader switch to 1 for this camera's drawing, then to a fixed 0, whatever it was before.
 */
#include "client/scene/look/CameraFakeEnvControll.h"

#include "engine/objects/Register.h"
#include "engine/rendering/materials/ShaderGlobals.h"

REGISTER(CameraFakeEnvControll, Component) {}

static const PropertyId c_disabled("_DisabledXEnvColor");

void CameraFakeEnvControll::BeforeRender()
{
    ShaderGlobals::SetFloat(c_disabled, 1);
}

void CameraFakeEnvControll::AfterRender()
{
    ShaderGlobals::SetFloat(c_disabled, 0);
}
