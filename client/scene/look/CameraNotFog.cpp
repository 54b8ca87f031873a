#include "client/scene/look/CameraNotFog.h"

#include "engine/objects/Register.h"
#include "engine/rendering/light/Environment.h"

REGISTER(CameraNotFog, Component) {}

void CameraNotFog::BeforeRender()
{
    m_fog = std::exchange(Environment::current().fog, false);
}

void CameraNotFog::AfterRender()
{
    Environment::current().fog = m_fog;
}
