#pragma once

#include "engine/objects/State.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/ui/RawImage.h"

/// Component of a camera: draws the scene behind a dialogue into a small texture that all such cameras share, without
/// the shadows of characters.
class TalkBackground : public Component, public CameraHook
{
    REGISTERED(TalkBackground)

public:
    static inline State<Ref<RenderTexture>> s_RenderTexture;

    Ref<RawImage> rawImage; ///< shows the texture
    RenderFormat format = RenderFormat::Rgb565;
    bool isUpdate = false; ///< otherwise the last image stays
    // Stored for the content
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
