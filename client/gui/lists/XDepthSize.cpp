/*
 * Scales and shifts an object by its height in a target rectangle, as its scroll view moves.
 * SetSize turns the configured end values into amounts per unit of height, and ChangeSize applies
 * them at each scroll event. Changed settings pass through both, so the object follows at once.
 */
#include "client/gui/lists/XDepthSize.h"

#include "client/gui/touch/XScrollRect.h"
#include "engine/device/Screen.h"
#include "engine/objects/Register.h"
#include "engine/ui/LocalSpace.h"

using namespace XGUI;

REGISTER(XDepthSize, UIElement)
{
    c.Field<&XDepthSize::xScrollRect>("m_ScrollRect", "xScrollRect");
    c.Field<&XDepthSize::m_Target>("m_Target", Marks::Content);
    c.Field<&XDepthSize::m_Mrhpa>("m_Mrhpa", Marks::Content);
    c.Field<&XDepthSize::m_Multiple>("m_Multiple", Marks::Content);
    c.Field<&XDepthSize::m_OffsetX>("m_OffsetX", Marks::Content);
    c.Field<&XDepthSize::square_Ratio>("square_Ratio", Marks::Content);
    c.Property<&XDepthSize::target, &XDepthSize::setTarget>("target");
    c.Property<&XDepthSize::mrhpa, &XDepthSize::setMrhpa>("mrhpa");
    c.Property<&XDepthSize::multiple, &XDepthSize::setMultiple>("multiple");
    c.Property<&XDepthSize::offsetX, &XDepthSize::setOffsetX>("offsetX");
    c.Property<&XDepthSize::squareRatio, &XDepthSize::setSquareRatio>("squareRatio");
    c.Operation<&XDepthSize::SetSize>("SetSize");
    c.Operation<&XDepthSize::ChangeSize>("ChangeSize");
}

void XDepthSize::OnCreate()
{
    // Has to be stored before SetSize, because ChangeSize does nothing without it.
    item_Y = transform()->localPosition().y;
    SetSize();
    if (xScrollRect && xScrollRect->onValueChanged)
        xScrollRect->onValueChanged->AddListener(this, &XDepthSize::ChangeSize);
}

void XDepthSize::SetSize()
{
    const float height = m_Target ? m_Target->size().y : static_cast<float>(Screen::height());
    if (height == 0)
        return;
    multiple_Ratio = (m_Mrhpa - m_Multiple) / height;
    offsetX_Ratio = m_OffsetX / height;
    ChangeSize({});
}

void XDepthSize::ChangeSize(Vector2)
{
    // This tests whether the initial height was stored; a stored height of 0 counts.
    if (!item_Y || !xScrollRect || !m_Target || m_Target->size().y == 0)
        return;
    const float above = ConvertPoint(c_zero, *transform(), *m_Target).y;
    // With 1 at the origin, 0.5 at the top and a height of 1000, the ratio is 0.0005, so an object
    // at 500 gets the scale 0.75.
    transform()->setLocalScale(Vector3(m_Mrhpa - above * multiple_Ratio));
    // The vertical place is derived from the initial height, not the current one, so repeated
    // events don't add up.
    transform()->setLocalPosition({above * offsetX_Ratio,
                                   *item_Y - xScrollRect->verticalNormalizedPosition() * square_Ratio,
                                   transform()->localPosition().z});
}
