/*
 * Connects a viewer's camera with the interface image that shows it, by way of a temporary render
 * texture as large as the image. Several viewers may claim one image; the list s_showing decides
 * whose picture is seen, and the others keep their claim until it is their turn. RefreshPicture is
 * the full path, releasing the camera and then setting texture, camera and pointers, while
 * ShowPicture only fits the texture to the image's size. Texture and alpha of a shared image are
 * changed only by the viewer that is shown, with DropPicture checking for its own texture instead.
 */
#include "client/avatar/viewers/AvatarStage.h"
#include "client/core/EngineExtension.h"
#include "client/gui/motion/XAlphaFade.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"

using namespace XGUI;

// Transfer of the stage camera's texture to the image that shows it

static void SetAlpha(RawImage& image, float alpha)
{
    Color color = image.color();
    color.a = alpha;
    image.setColor(color);
}

/// Viewers in the order in which they took their images. Two may have the same one, which shows the later one's picture.
static State<std::vector<Ref<AvatarStage>>> s_showing;

// Searches from the back, so the latest claim wins. If A and then B take an image, B is found;
// once B has left, A is.
static AvatarStage* ShownBy(const RawImage& image)
{
    const auto last =
        std::find_if(s_showing.rbegin(), s_showing.rend(),
                     [&](const Ref<AvatarStage>& viewer) { return viewer && viewer->rawImage() == &image; });
    return last == s_showing.rend() ? nullptr : last->get();
}

bool AvatarStage::isShown() const
{
    return m_RawImage && ShownBy(*m_RawImage) == this;
}

void AvatarStage::TakeImage(bool takes)
{
    // Asked before the list changes, as erasing this viewer changes the answer.
    const bool wasShown = isShown();
    // Keeps each viewer in the list at most once; taking an image again moves it to the end.
    std::erase(s_showing.stored(), this);
    if (takes)
        s_showing.emplace_back(this);
    else if (AvatarStage* before = wasShown ? ShownBy(*m_RawImage) : nullptr;
             before && before->m_CameraActive)
        before->RefreshPicture(); // the image is its own again
}

void AvatarStage::setRawImage(RawImage* image)
{
    // Setting the same image again only holds the pointers anew, unless another viewer has taken
    // the image meanwhile.
    if (m_RawImage == image && (!image || isShown()))
        return HoldPointers();
    TakePointers();
    // Blanked before TakeImage gives the image back; the other way round this would wipe the
    // picture of the viewer who gets it.
    if (isShown())
    {
        SetAlpha(*m_RawImage, 0);
        m_RawImage->setTexture(nullptr);
    }
    TakeImage(false);
    m_RawImage = image;
    if (!image)
        return;
    TakeImage(true);
    SceneObject& object = *image->sceneObject();
    // Invisible until ShowPicture has something to show.
    SetAlpha(*image, 0);
    m_RotTarget = EngineExtension::TryAddComponent<XTouchRotTarget>(object);
    m_RotTarget->target = turned();
    if (auto* fade = object.GetComponent<XAlphaFade>())
        fade->setEnabled(false);
    if (auto* group = object.GetComponent<CanvasGroup>())
        group->alpha = 1;
    RefreshPicture();
}

// Camera and image let go of the texture before it is released, since a temporary texture may be
// handed to someone else. The image is left alone if it shows another texture by now.
void AvatarStage::DropPicture()
{
    if (m_UICamera && m_RenderTexture)
        m_UICamera->setTarget(nullptr);
    if (m_RawImage && m_RenderTexture && m_RawImage->texture() == m_RenderTexture.get())
        m_RawImage->setTexture(nullptr);
    if (m_RenderTexture)
        RenderTexture::ReleaseTemporary(std::exchange(m_RenderTexture, nullptr));
}

// Keeps a picture that still fits, and returns null for an empty image. With a scale of 2 an edge
// of 500 becomes 1000 and one of 5000 stops at 8192.
RenderTexture* AvatarStage::TakePicture(int width, int height)
{
    constexpr std::int64_t c_largest = 8192;
    const auto scaled = [&](int size) {
        return static_cast<int>(std::clamp<std::int64_t>(std::int64_t(size) * textureScaleBar, 1, c_largest));
    };
    const bool isEmpty = width <= 0 || height <= 0;
    if (m_RenderTexture &&
        (isEmpty || m_RenderTexture->width() != scaled(width) || m_RenderTexture->height() != scaled(height)))
        DropPicture();
    if (m_RenderTexture || isEmpty || isRealScene)
        return m_RenderTexture;
    RenderDescription description = texDescriptor;
    description.width = scaled(width);
    description.height = scaled(height);
    if (description.depth <= 0) // as scripts have it that ask for nothing special
        description.depth = 24;
    // Must leave width and height as they are, or the comparison above would drop the picture at
    // each call.
    DescribePicture(description);
    m_RenderTexture = RenderTexture::GetTemporary(description);
    m_RenderTexture->setName(kind().name + std::string("1"));
    return m_RenderTexture;
}

void AvatarStage::ReleaseCamera()
{
    if (!m_UICamera)
        return;
    m_UICamera->setTarget(nullptr);
    m_UICamera->sceneObject()->SetActive(false);
    OnCameraReleased();
}

// Fractions are cut off, so 512.9 counts as 512 and changes below a pixel seldom cost a new
// texture. Needs an image.
std::pair<int, int> AvatarStage::ImageSize() const
{
    const Rect& rect = RectTransform::Of(m_RawImage->transform())->rect();
    return {static_cast<int>(rect.width), static_cast<int>(rect.height)};
}

void AvatarStage::LateUpdate()
{
    // The screen was turned, or a layout has only now come to the image. A camera that is off leaves its last picture.
    const bool isOn = m_CameraActive && m_UICamera && m_UICamera->sceneObject()->activeSelf();
    if (isOn && !isRealScene && isShown() && m_ImageSize != ImageSize())
        ShowPicture();
}

void AvatarStage::RefreshPicture()
{
    if (!m_RawImage)
        return;
    // Done even if another viewer has the image, so that this camera stops drawing for nobody.
    ReleaseCamera();
    if (!isShown())
        return;
    ShowPicture();
    SwitchCamera(m_CameraActive);
    HoldPointers();
}

void AvatarStage::ShowPicture()
{
    m_ImageSize = ImageSize();
    RenderTexture* picture = TakePicture(m_ImageSize.first, m_ImageSize.second);
    if (m_UICamera)
    {
        m_UICamera->setTarget(isRealScene ? nullptr : picture);
        m_UICamera->depth = isRealScene ? 1 : 2;
        m_UICamera->setEnabled(isRealScene || picture); // or it would fill the screen
    }
    m_RawImage->setTexture(picture);
    // Alpha rises only from 0 and only once there is scenery; other values were set by someone
    // else and stay.
    if (!picture) // a white box otherwise
        SetAlpha(*m_RawImage, 0);
    else if (m_SceneGameObject && m_RawImage->color().a == 0)
        SetAlpha(*m_RawImage, 1);
}

void AvatarStage::SwitchCamera(bool on)
{
    if (m_UICamera)
        m_UICamera->sceneObject()->SetActive(on);
    if (m_Light)
        m_Light->setEnabled(on);
}

void AvatarStage::setCameraActive(bool active)
{
    if (std::exchange(m_CameraActive, active) == active)
        return;
    // Switching on claims the image anew, ahead of viewers that took it later.
    if (active && m_RawImage)
        TakeImage(true);
    // ReleaseCamera leaves the camera without a target, which marks the picture as due for a
    // refresh.
    if (active && m_UICamera && !m_UICamera->target())
        RefreshPicture();
    SwitchCamera(active);
    if (isShown() && m_RenderTexture)
    {
        m_RawImage->setTexture(active ? m_RenderTexture.get() : nullptr);
        SetAlpha(*m_RawImage, active && m_SceneGameObject ? 1 : 0);
    }
    OnCameraSwitched(active);
    OnFocus(active);
}

// Switches camera, light and focus but leaves image and m_CameraActive alone, so the last picture
// stays to be seen.
void AvatarStage::setCameraActiveEx(bool active)
{
    if (std::exchange(m_CameraActiveEx, active) == active)
        return;
    SwitchCamera(active);
    OnFocus(active);
}

void AvatarStage::HoldPointers()
{
    if (!m_RawImage || DelayRotateSecond <= 0)
        return;
    m_RawImage->setRaycastTarget(false);
    m_PointersHeld.Run(TakePointersAfter(static_cast<float>(DelayRotateSecond)));
}

Ref<Routine> AvatarStage::TakePointersAfter(float seconds)
{
    co_await Seconds(seconds);
    if (m_RawImage)
        m_RawImage->setRaycastTarget(true);
}

// Gives touches back early, before the image changes hands. Only a running wait is undone, so a
// raycast setting made elsewhere survives.
void AvatarStage::TakePointers()
{
    if (m_RawImage && m_PointersHeld.isRunning())
        m_RawImage->setRaycastTarget(true);
    m_PointersHeld.Drop();
}
