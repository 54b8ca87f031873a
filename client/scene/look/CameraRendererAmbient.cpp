#include "client/scene/look/CameraRendererAmbient.h"

#include "engine/objects/Register.h"
#include "engine/rendering/materials/ShaderGlobals.h"

REGISTER(CameraRendererAmbient, Component)
{
    c.Static<&CameraRendererAmbient::s_useShadows>("s_useShadows");
    c.Field<&CameraRendererAmbient::flashColorEnabled>("flashColorEnabled");
    c.Field<&CameraRendererAmbient::fogEnabled>("fogEnabled");
    c.Field<&CameraRendererAmbient::fogStart>("fogStart");
    c.Field<&CameraRendererAmbient::fogEnd>("fogEnd");
    c.Field<&CameraRendererAmbient::fogColor>("fogColor");
}

static const PropertyId c_rim("_GlobalRimColor");

CameraRendererAmbient::Fog CameraRendererAmbient::SetFog(const Fog& fog)
{
    Environment& environment = Environment::current();
    return {std::exchange(environment.fogColor, fog.color), std::exchange(environment.fogStart, fog.start),
            std::exchange(environment.fogEnd, fog.end)};
}

void CameraRendererAmbient::BeforeRender()
{
    if (fogEnabled)
        m_fog = SetFog({fogColor, fogStart, fogEnd});
    m_antiAliasing = RenderQuality::settings.antiAliasing;
    m_shadows = std::exchange(RenderQuality::settings.shadows, ShadowQuality::Disabled);
    m_rim = ShaderGlobals::GetColor(c_rim);
    if (!flashColorEnabled)
        ShaderGlobals::SetColor(c_rim, c_clear);
}

void CameraRendererAmbient::AfterRender()
{
    RenderQuality::settings.shadows = m_shadows;
    RenderQuality::settings.antiAliasing = m_antiAliasing;
    ShaderGlobals::SetColor(c_rim, m_rim);
    if (const auto fog = std::exchange(m_fog, std::nullopt))
        SetFog(*fog);
}
