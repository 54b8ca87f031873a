#include "client/scene/look/CameraGIParameter.h"

#include "engine/objects/Register.h"
#include "engine/rendering/light/RenderQuality.h"

REGISTER(CameraGIParameter, Component)
{
    c.Field<&CameraGIParameter::ambientLightColor>("ambientLightColor");
    c.Field<&CameraGIParameter::shadowsEnabled>("shadowsEnabled");
}

void CameraGIParameter::BeforeRender()
{
    Environment& environment = Environment::current();
    m_mode = std::exchange(environment.ambientMode, AmbientMode::Flat);
    m_light = std::exchange(environment.ambientLight, ambientLightColor);
    RenderQuality::settings.shadows = shadowsEnabled ? ShadowQuality::HardOnly : ShadowQuality::Disabled;
    if (shadowsEnabled)
        RenderQuality::settings.shadowResolution = ShadowResolution::High;
}

void CameraGIParameter::AfterRender()
{
    Environment::current().ambientMode = m_mode;
    Environment::current().ambientLight = m_light;
}
