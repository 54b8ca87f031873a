/*
 * Centres a background of fixed size in its parent and enlarges it until it covers the canvas.
 * Cover runs at the start and after each frame's updates, but writes the scale only when the
 * calculated value differs from m_scale.
 */
#include "client/gui/screen/XImageAdapt.h"

#include "engine/device/Screen.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/ui/Canvas.h"

REGISTER(XImageAdapt, Component)
{
    c.Field<&XImageAdapt::specialScale>("specialScale");
}

namespace
{
constexpr Vector2 c_size{1280, 720};

/// Scale factor with which the background covers the canvas.
float CoveringScale(const Canvas& canvas)
{
    float aspect = static_cast<float>(Screen::width()) / static_cast<float>(Screen::height());
    constexpr float c_aspect = 16.0f / 9.0f;
    if (aspect == c_aspect)
        return 1;
    // Picks the side on which the screen exceeds 16:9: the height (1) on narrower screens, the
    // width (0) on wider ones. A 2400 x 1080 screen with a canvas scale of 1.5 is 1600 units wide,
    // and 1600 / 1280 gives 1.25.
    int axis = aspect < c_aspect;
    float share = canvas.pixelRect().size()[axis] / canvas.scaleFactor() / c_size[axis];
    return std::max(share, 1 / share);
}
} // namespace

void XImageAdapt::Start()
{
    if (RectTransform* rect = RectTransform::Of(transform()))
    {
        rect->setPivot(Vector2(0.5f));
        rect->setAnchorMin(Vector2(0.5f));
        rect->setAnchorMax(Vector2(0.5f));
        rect->setSizeDelta(c_size);
    }
    Cover();
}

void XImageAdapt::LateUpdate()
{
    Cover();
}

void XImageAdapt::Cover()
{
    const auto* canvas = sceneObject()->GetComponentInParent<Canvas>(true);
    // Without a canvas or a rectangle the old value is kept, so nothing is written below.
    const float scale = canvas && RectTransform::Of(transform()) ? CoveringScale(*canvas) : m_scale;
    // Only after changes of the screen: scripts may have set another scale.
    if (std::exchange(m_scale, scale) != scale)
        transform()->setLocalScale({specialScale ? scale * 1.125f : scale, scale, 1});
}
