#pragma once

#include "client/scene/posteffects/FastBlur.h"
#include "engine/objects/Action.h"
#include "engine/objects/State.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/ui/RawImage.h"

/// Lets its camera draw a smaller picture, which a raw image shows over the whole screen, and puts a blurred still in
/// its place behind views that cover the screen. The camera rests meanwhile.
class CameraResolution : public Component, public CameraHook
{
    REGISTERED(CameraResolution)

public:
    static inline State<Ref<CameraResolution>> current; ///< the one created last

    Ref<RawImage> rawImage;  ///< shows the live picture or the still
    Ref<RawImage> blurImage; ///< shows the still alone
    float scaleFactor() const { return m_ScaleFactor; }
    void setScaleFactor(float scale) { m_ScaleFactor = std::clamp(scale, 0.1f, 1.0f); }
    bool isSupportDepth = false; ///< the camera may keep a depth texture
    Ref<RenderTexture> renderTexture;

    bool isCapture = false;       ///< the still is wanted
    bool captureUpdate = false;   ///< the still is taken anew in each frame
    bool isManualCapture = false; ///< the raw image stays although the camera draws nothing
    bool isBlur = true;           ///< else the still is a plain copy
    int downsample = 2;
    int blurIterations = 1;
    float blurSize = 3;
    float blurScaleFactor = 0.2f; ///< the still's size as a share of the screen's
    RenderFormat renderTextureFormat = RenderFormat::Rgb565;
    Ref<RenderTexture> blurRenderTexture;

    /// Makes a still now, of what the camera sees; none is its own.
    void RenderBlur(Camera* camera = nullptr);
    void RenderBlurByTexture(Texture& texture);
    void ClearBlur();
    void ClearBlurRenderTexture();
    void RefreshCapture();

    /// Takes a picture of the screen, interface included, and tells when it can be used.
    void PrepareCaptureScreen(Action<> ready);
    bool captureScreenMark = false;
    Action<> onCaptureScreenReady;
    Ref<Texture> CaptureScreen;
    Ref<Routine> RecordFrame();

    // For the current one.
    static void DoRenderBlur(Camera* camera);
    static void DoRenderBlurByCaptureScreenhot();

    void BeforeRender() override;

protected:
    void OnCreate() override;
    void LateUpdate() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    /// Says so in the log when there is none.
    static CameraResolution* FindCurrent();
    RenderDescription DescribeStill(float scale) const;
    /// None of no size: the camera draws to the screen again.
    void SetTargetSize(int width, int height);
    void FollowCapture();

    Ref<Camera> m_Camera;
    bool m_isResting = false; ///< the camera has been switched off for a still
    float m_ScaleFactor = 1;
    float m_OldScaleFactor = 1; ///< of the target that is there
    FastBlur m_blur;
};
