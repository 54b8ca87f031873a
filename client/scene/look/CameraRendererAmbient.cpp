/*
 * Changes shared state before the camera draws and puts it back afterwards. Fog and rim colour are
 * overrides released by key, while the quality settings are saved in members and written back, so
 * each AfterRender needs a BeforeRender ahead of it.
 */
#include "client/scene/look/CameraRendererAmbient.h"

#include "engine/objects/Register.h"
#include "engine/rendering/materials/PropertyOverrides.h"

REGISTER(CameraRendererAmbient, Component)
{
    c.Static<&CameraRendererAmbient::s_useShadows>("s_useShadows");
    c.Field<&CameraRendererAmbient::flashColorEnabled>("flashColorEnabled");
    c.Field<&CameraRendererAmbient::fogEnabled>("fogEnabled");
    c.Field<&CameraRendererAmbient::fogStart>("fogStart");
    c.Field<&CameraRendererAmbient::fogEnd>("fogEnd");
    c.Field<&CameraRendererAmbient::fogColor>("fogColor");
}

void CameraRendererAmbient::BeforeRender()
{
    static const PropertyId c_rim("_GlobalRimColor");
    if (fogEnabled)
    {
        // Only colour and range are overridden; whether fog is drawn at all is left to the
        // environment.
        Environment& environment = Environment::current();
        environment.fogColor.Set(*this, fogColor);
        environment.fogStart.Set(*this, fogStart);
        environment.fogEnd.Set(*this, fogEnd);
    }
    m_antiAliasing = RenderQuality::settings.antiAliasing;
    m_shadows = std::exchange(RenderQuality::settings.shadows, ShadowQuality::Disabled);
    if (!flashColorEnabled)
        PropertyOverrides::Set(*this, nullptr, c_rim, c_clear);
}

void CameraRendererAmbient::AfterRender()
{
    RenderQuality::settings.shadows = m_shadows;
    RenderQuality::settings.antiAliasing = m_antiAliasing;
    // Both releases run whatever the flags say, so a flag changed during drawing leaves no
    // override behind.
    PropertyOverrides::Release(*this);
    Environment::current().Release(*this);
}
