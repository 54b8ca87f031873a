/*
 * Switches fog off while this camera renders and then restores the earlier setting for the others.
 */
#include "client/scene/CameraNotFog.h"

#include "engine/objects/Register.h"
#include "engine/rendering/Environment.h"

REGISTER(CameraNotFog, Component) {}

void CameraNotFog::BeforeRender()
{
    m_fog = std::exchange(Environment::current().fog, false);
}

void CameraNotFog::AfterRender()
{
    Environment::current().fog = m_fog;
}
