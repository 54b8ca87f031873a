/*
 * Adds a perspective effect to the virtual list: the lower an item stands in the visible area, the
 * larger it is drawn and the further its movable part is shifted sideways. The effect is applied
 * on each custom layout, just before the base class does its own.
 */
#include "client/gui/lists/XListView.h"

#include "client/gui/touch/XScrollRect.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XListView, VirtualList)
{
    c.Static<&XListView::GloablFrameCreateCount>("GloablFrameCreateCount");
    c.Field<&XListView::m_IsPerspective>("m_IsPerspective", Marks::Content);
    c.Field<&XListView::m_PerspectiveSize>("m_PerspectiveSize", Marks::Content);
    c.Field<&XListView::m_scalebl>("m_scalebl", Marks::Content);
    c.Field<&XListView::m_offsetValue>("m_offsetValue", Marks::Content);
    c.Field<&XListView::m_ScrollRectBg>("m_ScrollRectBg", Marks::Content);
}

void XListView::LayOutCustom()
{
    if (m_IsPerspective)
        ScaleByHeight();
    VirtualList::LayOutCustom();
}

void XListView::ScaleByHeight()
{
    if (m_ScrollRectBg && xScrollRect)
        m_ScrollRectBg->setVerticalNormalizedPosition(xScrollRect->verticalNormalizedPosition());
    // With an offset of -300, a slot at -660, a size of 720 and `m_scalebl` of 0.2, growth is 0.2
    // * 360 / 720 = 0.1: the scale becomes 1.1 and the shift 10. Positions come from the slot
    // while the scale goes to the item inside it, so growing doesn't move the slots.
    auto size = static_cast<float>(m_PerspectiveSize);
    for (const auto& [index, item] : m_ListItems)
    {
        Transform* slot = item->gameObject() ? item->gameObject()->transform()->parent() : nullptr;
        if (!slot)
            continue;
        float place = std::abs(slot->localPosition().y), top = std::abs(m_ScrollOffset.y);
        // Also prevents a division by zero. Items outside the area keep their last scale.
        if (size <= 0 || place < top || place > top + size)
            continue;
        float growth = m_scalebl * (place + m_ScrollOffset.y) / size;
        item->gameObject()->transform()->setLocalScale(Vector3(1 + growth));
        if (item->moveRect())
            item->moveRect()->setAnchoredPosition({growth * m_offsetValue, 0});
    }
}
