#pragma once

#include "engine/objects/State.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/ui/RawImage.h"

/// On a camera: draws the scene behind a dialogue into one small texture that all such cameras share, without the
/// shadows of figures.
class TalkBackground : public Component, public CameraHook
{
    REGISTERED(TalkBackground)

public:
    static inline State<Ref<RenderTexture>> s_RenderTexture;

    Ref<RawImage> rawImage; ///< shows the texture
    RenderFormat format = RenderFormat::Rgb565;
    bool isUpdate = false; ///< else the last picture stays
    // Stored for content.
    Ref<Material> material;
    float scale = 0.5f;

    Camera* camera() const { return m_camera; }

    void BeforeRender() override;
    void AfterRender() override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void Update() override;
    void OnDestroy() override;

private:
    Ref<Camera> m_camera;
    bool m_shadowVisibleTemp = false;
};
