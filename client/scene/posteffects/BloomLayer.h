#pragma once

#include "client/scene/posteffects/PostEffectsBase.h"
#include "engine/rendering/camera/Camera.h"

/// Limits the image effect of the camera beside it to some layers: a second camera draws the others over its picture.
class BloomLayer : public Component, public CameraHook
{
    REGISTERED(BloomLayer)

public:
    std::int32_t layer = 0; ///< a mask of those with the effect

    void BeforeRender() override;

protected:
    void Start() override;
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    Ref<Camera> m_Camera;
    Ref<Camera> m_PPECamera; ///< the second one
    Ref<XImageEffects::PostEffectsBase> m_PostEffectsBase;
    std::int32_t m_LastLayer = 0; ///< what the camera drew before
    bool m_isLimited = false;     ///< it draws `layer` alone
};
