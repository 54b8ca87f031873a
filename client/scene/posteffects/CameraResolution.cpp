/*
 * Directs a camera's image to a smaller render target, to the screen, or into a blurred still, and
 * keeps two raw images in step with that. LateUpdate drives it: it fits the target to scale and
 * screen, lets FollowCapture start or end a still, then corrects what the images show. A still
 * passes from RenderBlur to RenderBlurByTexture, which fills blurRenderTexture, and the camera
 * rests meanwhile. OnDisable ends the rest. Screenshots take their own path, from
 * PrepareCaptureScreen through the mark that LateUpdate reads to RecordFrame, and can then serve
 * as the source of a still.
 */
#include "client/scene/posteffects/CameraResolution.h"

#include "client/core/LateOrder.h"
#include "client/core/TimerManager.h"
#include "engine/device/Screen.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"
#include "engine/rendering/light/Environment.h"

REGISTER(CameraResolution, Component)
{
    using T = CameraResolution;
    c.ExecutionOrder(LateOrder::c_onCamera);
    c.Static<&T::current>("current");
    c.Field<&T::m_Camera>("m_Camera", Marks::ReadWrite);
    c.Field<&T::m_OldScaleFactor>("m_OldScaleFactor", Marks::ReadWrite);
    // The material belongs to the nested m_blur, which a member pointer of this class cannot
    // reach, so two lambdas pass it on.
    c.Property<[](const T& self) { return self.m_blur.material.get(); }, [](T& self, Ref<Material> material)
               { self.m_blur.material = std::move(material); }>("m_BlurMaterial");
    c.Field<&T::rawImage>("m_RawImage", "rawImage");
    c.Field<&T::blurImage>("blurImage");
    c.Field<&T::m_ScaleFactor>("m_ScaleFactor", Marks::Content);
    c.Property<&T::scaleFactor, &T::setScaleFactor>("scaleFactor");
    c.Field<&T::isSupportDepth>("isSupportDepth");
    c.Field<&T::renderTexture>("renderTexture", Marks::ReadWrite);
    c.Field<&T::isCapture>("isCapture");
    c.Field<&T::captureUpdate>("captureUpdate");
    c.Field<&T::isManualCapture>("isManualCapture");
    c.Field<&T::isBlur>("isBlur");
    c.Field<&T::downsample>("downsample");
    c.Field<&T::blurIterations>("blurIterations");
    c.Field<&T::blurSize>("blurSize");
    c.Field<&T::blurScaleFactor>("m_BlurScaleFactor", "blurScaleFactor");
    c.Field<&T::renderTextureFormat>("renderTextureFormat");
    c.Field<&T::blurRenderTexture>("blurRenderTexture", Marks::ReadWrite);
    c.Operation<&T::RenderBlur>("RenderBlur", {nullptr});
    c.Operation<&T::RenderBlurByTexture>("RenderBlurByTexture");
    c.Operation<&T::ClearBlur>("ClearBlur");
    c.Operation<&T::ClearBlurRenderTexture>("ClearBlurRenderTexture");
    c.Operation<&T::RefreshCapture>("RefreshCapture");
    c.Operation<&T::PrepareCaptureScreen>("PrepareCaptureScreen");
    c.Field<&T::captureScreenMark>("captureScreenMark", Marks::ReadWrite);
    c.Callback<&T::onCaptureScreenReady>("onCaptureScreenReady");
    c.Field<&T::CaptureScreen>("CaptureScreen", Marks::ReadWrite);
    c.Operation<&T::RecordFrame>("RecordFrame");
    c.Operation<&T::DoRenderBlur>("DoRenderBlur", {nullptr});
    c.Operation<&T::DoRenderBlurByCaptureScreenhot>("DoRenderBlurByCaptureScreenhot");
}

/// Shows the texture opaque; without a texture, the image is transparent.
static void Show(RawImage* image, Texture* texture)
{
    // Callers may pass a missing image, so they need no check of their own.
    if (!image)
        return;
    image->setTexture(texture);
    Color color = image->color();
    // Only the alpha changes, so a tint set elsewhere survives.
    color.a = texture ? 1 : 0;
    image->setColor(color);
}

CameraResolution* CameraResolution::FindCurrent()
{
    if (!current)
        Log::Info("No any cameraResolution instance!");
    return current;
}

RenderDescription CameraResolution::DescribeStill(float scale) const
{
    // Rounding up keeps at least one pixel for a positive scale. At 0.5, a height of 1125 becomes
    // 563.
    return {.width = static_cast<int>(std::ceil(scale * Screen::width())),
            .height = static_cast<int>(std::ceil(scale * Screen::height())),
            .depth = 24,
            .format = renderTextureFormat};
}

void CameraResolution::OnCreate()
{
    current = this;
    m_Camera = GetComponent<Camera>();
    if (m_Camera)
        m_Camera->setEnabled(true); // later on, scripts may switch it off
}

/// Takes the still away once the world can be seen again: until then it covers a change of scenes.
static Ref<Routine> Uncover(Ref<RawImage> image, Ref<Texture> still)
{
    // Waits for the end of at least one frame, then for as long as there is no main camera. It
    // also stops when the image itself is gone.
    do
        co_await EndOfFrame();
    while (image && !Camera::main());
    // If the image shows a different texture by now, someone else uses it, and it stays visible.
    if (image && (!image->texture() || image->texture() == still))
        image->setEnabled(false);
}

void CameraResolution::OnDisable()
{
    // Only a camera that rests behind a still has something to undo here.
    if (!m_Camera || !m_Camera->isResting())
        return;
    m_Camera->setResting(false);
    // Replaces the still by the live image, but leaves a texture that others have set. Without a
    // render target the image becomes transparent.
    if (rawImage && rawImage->texture() == m_still)
        Show(rawImage, renderTexture);
    // Runs through TimerManager with its own references, since this component is just being
    // disabled.
    if (blurImage) // the interface may be hidden meanwhile
        TimerManager::AddCoroutine(Uncover(blurImage, m_still));
}

void CameraResolution::OnDestroy()
{
    if (renderTexture)
        SetTargetSize(0, 0);
}

void CameraResolution::BeforeRender()
{
    if (m_Camera)
        m_Camera->backgroundColor = Environment::current().fogColor;
}

void CameraResolution::SetTargetSize(int width, int height)
{
    m_OldScaleFactor = m_ScaleFactor;
    if (renderTexture)
    {
        // The camera has to let go of the target before it is destroyed, or it would draw to a
        // texture that no longer exists.
        if (m_Camera)
            m_Camera->setTarget(nullptr);
        DestroyNow(renderTexture);
    }
    if (width > 0 && height > 0)
    {
        renderTexture = New<RenderTexture>(width, height, 24, RenderFormat::Rgb565);
        renderTexture->setName("CameraResolution.m_RenderTexture");
        // Needs a camera. LateUpdate, which passes the positive sizes, has checked for one, and
        // OnDestroy passes zeros.
        m_Camera->setTarget(renderTexture);
    }
    Show(rawImage, renderTexture);
    RefreshCapture();
}

void CameraResolution::LateUpdate()
{
    if (!m_Camera)
        return;
    if (m_Camera->enabled() && !isSupportDepth)
        m_Camera->depthTextureMode = 0;
    if (m_ScaleFactor < 1)
    {
        // Without a raw image nothing could show a smaller picture, so no target is made. The
        // capture steps below are skipped as well.
        if (!rawImage)
            return;
        // The screen's size may have changed, too.
        const RenderDescription wanted = DescribeStill(m_ScaleFactor);
        // Compares sizes, not scales: at 0.5, a screen that goes from 1920 by 1080 to 1280 by 720
        // needs 640 by 360 instead of 960 by 540. A camera that draws nothing keeps its old
        // target, because a new one would stay empty.
        if (m_Camera->enabled() && m_Camera->cullingMask != 0 &&
            (!renderTexture || renderTexture->width() != wanted.width ||
             renderTexture->height() != wanted.height))
            SetTargetSize(wanted.width, wanted.height);
    }
    else if (renderTexture)
    {
        m_Camera->setResting(false);
        SetTargetSize(0, 0);
    }
    FollowCapture();
    // A resting camera is not off in this sense: it has made way for a still, which must remain
    // visible.
    const bool isOff = !m_Camera->enabled() && !m_Camera->isResting();
    const bool isEmpty = m_Camera->enabled() && m_Camera->cullingMask == 0;
    // A camera that scripts have switched off makes way for another one.
    if (!isManualCapture && (isEmpty || (isOff && rawImage && rawImage->texture() == renderTexture)))
        Show(rawImage, nullptr);
    else if (!isOff && rawImage && !rawImage->texture() && renderTexture)
        Show(rawImage, renderTexture);
    RefreshCapture();
    // Clearing the mark while reading it starts one recording for a request, not one in each
    // frame.
    if (std::exchange(captureScreenMark, false))
        StartRoutine(RecordFrame());
}

void CameraResolution::FollowCapture()
{
    // The request has ended, so the camera wakes up and draws to its target again, or to the
    // screen if renderTexture is null. In the other case, RenderBlur puts the camera to rest, so a
    // still is taken once unless captureUpdate asks for more.
    if (!isCapture && m_Camera->isResting())
    {
        m_Camera->setResting(false);
        m_Camera->setTarget(renderTexture);
        Show(rawImage, renderTexture);
    }
    else if (isCapture && (m_Camera->enabled() || captureUpdate) && m_Camera->cullingMask != 0)
        RenderBlur();
}

void CameraResolution::RenderBlur(Camera* camera)
{
    Camera* seeing = camera ? camera : m_Camera.get();
    if (!seeing || seeing->cullingMask == 0)
        return;
    // With a camera passed in, the component may have none of its own.
    if (m_Camera)
        m_Camera->setResting(true);
    // The target already holds the camera's image, so no further rendering is needed.
    if (renderTexture)
        return RenderBlurByTexture(*renderTexture);
    Ref<RenderTexture> source = RenderTexture::GetTemporary(DescribeStill(blurScaleFactor));
    source->setName("CameraResolution4");
    // A helper camera renders once, so the target and settings of the copied camera remain
    // untouched. Position and rotation belong to the transform and are set separately.
    auto* once = SceneObject::Make("BlurCamera")->AddComponent<Camera>();
    once->CopyFrom(*seeing);
    once->transform()->setPosition(seeing->transform()->position());
    once->transform()->setRotation(seeing->transform()->rotation());
    once->allowMsaa = false;
    once->setTarget(source);
    once->Render();
    // The picture is in the source by now. The helper goes before the source is released, so no
    // camera keeps a target that is handed back.
    DestroyNow(once->sceneObject());
    RenderBlurByTexture(*source);
    RenderTexture::ReleaseTemporary(source);
}

void CameraResolution::RenderBlurByTexture(Texture& texture)
{
    // Made once and reused, so a new blurScaleFactor or format counts only after
    // ClearBlurRenderTexture. With the default 0.2, a screen of 1920 by 1080 gives 384 by 216.
    if (!blurRenderTexture)
    {
        blurRenderTexture = New<RenderTexture>(DescribeStill(blurScaleFactor));
        blurRenderTexture->setName("CameraResolution5");
    }
    Graphics::Clear(blurRenderTexture, c_clear);
    if (isBlur)
    {
        m_blur.downsample = downsample;
        m_blur.iterations = blurIterations;
        m_blur.size = blurSize;
        m_blur.Draw(texture, blurRenderTexture, "CameraResolution");
    }
    else
        Graphics::Blit(&texture, blurRenderTexture);
    m_still = blurRenderTexture;
    Show(rawImage, m_still);
    RefreshCapture();
}

void CameraResolution::ClearBlur()
{
    Show(rawImage, nullptr);
    RefreshCapture();
}

void CameraResolution::ClearBlurRenderTexture()
{
    // The next still gets a new texture instead of drawing over one that is perhaps still shown.
    blurRenderTexture = nullptr; // other users keep their reference
    RefreshCapture();
}

void CameraResolution::RefreshCapture()
{
    if (!blurImage)
        return;
    blurImage->setTexture(blurRenderTexture);
    // An image at alpha 0.5 becomes opaque white, while one at 0.95 keeps its colour.
    if (blurImage->color().a < 0.9f)
        blurImage->setColor(c_white);
    // A request alone does not show the image: it stays disabled until there is a still, and a
    // later call then enables it.
    if (blurImage->enabled() != isCapture)
        blurImage->setEnabled(isCapture && blurRenderTexture);
}

void CameraResolution::PrepareCaptureScreen(Action<> ready)
{
    // There is room for one callback, so a second request before the first is answered replaces
    // it.
    onCaptureScreenReady = std::move(ready);
    captureScreenMark = true;
}

Ref<Routine> CameraResolution::RecordFrame()
{
    // By the end of the frame the interface has been drawn, too.
    co_await EndOfFrame();
    CaptureScreen = Graphics::Capture();
    co_await Seconds(0.5);
    // Taken out before the call, so that the callback can request another screenshot without
    // losing its new callback.
    const Action<> ready = std::exchange(onCaptureScreenReady, {});
    Log::Guard([&] { ready(); });
}

void CameraResolution::DoRenderBlur(Camera* camera)
{
    if (CameraResolution* one = FindCurrent())
        one->RenderBlur(camera);
}

void CameraResolution::DoRenderBlurByCaptureScreenhot()
{
    CameraResolution* one = FindCurrent();
    if (!one || !one->CaptureScreen)
        return;
    // A scale of 1 gives a copy in full screen size. It is released only after the still has been
    // drawn from it.
    Ref<RenderTexture> copy = RenderTexture::GetTemporary(one->DescribeStill(1));
    Graphics::Blit(one->CaptureScreen, copy);
    one->RenderBlurByTexture(*copy);
    RenderTexture::ReleaseTemporary(copy);
    // The screenshot is used up, so another call does nothing until RecordFrame has taken a new
    // one.
    DestroyNow(one->CaptureScreen);
    one->CaptureScreen = nullptr;
}
