#pragma once

#include "client/scene/posteffects/PostEffectsBase.h"
#include "engine/rendering/camera/Camera.h"

/// Limits the camera's post effect to some layers: a second camera draws the other layers over the image.
class BloomLayer : public Component, public CameraHook
{
    REGISTERED(BloomLayer)

public:
    std::int32_t layer = 0; ///< mask of the layers with the effect

    void BeforeRender() override;

protected:
    void Start() override;
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    Ref<Camera> m_Camera;
    Ref<Camera> m_PPECamera; ///< second camera
    Ref<XImageEffects::PostEffectsBase> m_PostEffectsBase;
};
