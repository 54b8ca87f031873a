/*
 * Overrides the ambient mode and colour under this component's key while the camera draws, and
 * releases both afterwards. The shadow settings are plain shared values, which AfterRender does
 * not put back.
 */
#include "client/scene/look/CameraGIParameter.h"

#include "engine/objects/Register.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/light/RenderQuality.h"

REGISTER(CameraGIParameter, Component)
{
    c.Field<&CameraGIParameter::ambientLightColor>("ambientLightColor");
    c.Field<&CameraGIParameter::shadowsEnabled>("shadowsEnabled");
}

void CameraGIParameter::BeforeRender()
{
    Environment& environment = Environment::current();
    environment.ambientMode.Set(*this, AmbientMode::Flat);
    environment.ambientLight.Set(*this, ambientLightColor);
    RenderQuality::settings.shadows = shadowsEnabled ? ShadowQuality::HardOnly : ShadowQuality::Disabled;
    // Without shadows, the resolution stays as it was.
    if (shadowsEnabled)
        RenderQuality::settings.shadowResolution = ShadowResolution::High;
}

void CameraGIParameter::AfterRender()
{
    Environment::current().Release(*this);
}
