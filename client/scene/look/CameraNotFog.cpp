/*
 * Overrides the fog switch with false under this component's key until the camera has drawn.
 */
#include "client/scene/look/CameraNotFog.h"

#include "engine/objects/Register.h"
#include "engine/rendering/light/Environment.h"

REGISTER(CameraNotFog, Component) {}

void CameraNotFog::BeforeRender()
{
    Environment::current().fog.Set(*this, false);
}

void CameraNotFog::AfterRender()
{
    Environment::current().Release(*this);
}
