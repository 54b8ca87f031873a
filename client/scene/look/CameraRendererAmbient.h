#pragma once

#include "engine/objects/State.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/light/RenderQuality.h"

/// Gives its camera's picture a fog of its own or none of the world's flashes, and draws it without shadows. For the
/// cameras that show models in the interface.
class CameraRendererAmbient : public Component, public CameraHook
{
    REGISTERED(CameraRendererAmbient)

public:
    static inline State<bool> s_useShadows = true; ///< stored only

    bool flashColorEnabled = false;
    bool fogEnabled = false;
    float fogStart = 0.1f, fogEnd = 0.1f;
    Color fogColor = c_white;

    void BeforeRender() override;
    void AfterRender() override;

private:
    struct Fog
    {
        Color color;
        float start, end;
    };
    /// Gives the one that was there.
    static Fog SetFog(const Fog& fog);

    // Of the world, while the camera draws.
    std::optional<Fog> m_fog;
    ShadowQuality m_shadows = ShadowQuality::All;
    int m_antiAliasing = 0;
    Color m_rim;
};
