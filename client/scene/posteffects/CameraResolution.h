#pragma once

#include "client/scene/posteffects/FastBlur.h"
#include "engine/objects/Action.h"
#include "engine/objects/State.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/ui/RawImage.h"

/// Lets the camera draw a smaller image, which a raw image shows on the whole screen. Behind views that cover the
/// screen, a blurred still replaces it, and the camera is disabled.
class CameraResolution : public Component, public CameraHook
{
    REGISTERED(CameraResolution)

public:
    static inline State<Ref<CameraResolution>> current; ///< last one created

    Ref<RawImage> rawImage;  ///< shows the live image or the still
    Ref<RawImage> blurImage; ///< shows the still only
    float scaleFactor() const { return m_ScaleFactor; }
    void setScaleFactor(float scale) { m_ScaleFactor = std::clamp(scale, 0.1f, 1.0f); }
    bool isSupportDepth = false; ///< the camera may keep a depth texture
    Ref<RenderTexture> renderTexture;

    bool isCapture = false;       ///< a still is requested
    bool captureUpdate = false;   ///< renews the still in each frame
    bool isManualCapture = false; ///< keeps the raw image although the camera draws nothing
    bool isBlur = true;           ///< otherwise the still is a plain copy
    int downsample = 2;
    int blurIterations = 1;
    float blurSize = 3;
    float blurScaleFactor = 0.2f; ///< size of the still relative to the screen
    RenderFormat renderTextureFormat = RenderFormat::Rgb565;
    Ref<RenderTexture> blurRenderTexture;

    /// Creates a still of the camera's image now. Null means the component's own camera.
    void RenderBlur(Camera* camera = nullptr);
    void RenderBlurByTexture(Texture& texture);
    void ClearBlur();
    void ClearBlurRenderTexture();
    void RefreshCapture();

    /// Takes a screenshot, including the interface, and calls back when it is ready.
    void PrepareCaptureScreen(Action<> ready);
    bool captureScreenMark = false;
    Action<> onCaptureScreenReady;
    Ref<Texture> CaptureScreen;
    Ref<Routine> RecordFrame();

    // Forwarded to `current`
    static void DoRenderBlur(Camera* camera);
    static void DoRenderBlurByCaptureScreenhot();

    void BeforeRender() override;

protected:
    void OnCreate() override;
    void LateUpdate() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    /// Returns `current`, and logs an error when it is null.
    static CameraResolution* FindCurrent();
    RenderDescription DescribeStill(float scale) const;
    /// A size of 0 makes the camera draw to the screen again.
    void SetTargetSize(int width, int height);
    void FollowCapture();

    Ref<Camera> m_Camera;
    Ref<Texture> m_still; ///< shown last, also when scripts have dropped `blurRenderTexture`
    float m_ScaleFactor = 1;
    float m_OldScaleFactor = 1; ///< scale of the present render target
    FastBlur m_blur;
};
