#pragma once

#include "engine/objects/State.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/light/RenderQuality.h"

/// Draws the camera's image without shadows, with fog of its own or without the world's flashes. Used by cameras that
/// show models in the interface.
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
    // Values of the world, stored while the camera draws
    ShadowQuality m_shadows = ShadowQuality::All;
    int m_antiAliasing = 0;
};
