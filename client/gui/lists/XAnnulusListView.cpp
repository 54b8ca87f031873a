/*
 * Shifts the items of a scrolling list across the scroll axis, each by its distance on the screen
 * from a centre line, so that they form an arc. A view update first clamps unrestricted content;
 * if that moves the content, the base update waits for the one that the movement brings. The arc
 * is computed from the items' current positions, so it has to be applied again after they move.
 */
#include "client/gui/lists/XAnnulusListView.h"

#include "client/gui/screen/XGUIManager.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/objects/Register.h"
#include "engine/ui/ScreenPoints.h"

using namespace XGUI;

REGISTER(XAnnulusListView, VirtualList)
{
    c.Static<&XAnnulusListView::GloablFrameCreateCount>("GloablFrameCreateCount");
    c.Field<&XAnnulusListView::radianRate>("radianRate");
    c.Operation<&XAnnulusListView::UpdateItemsAnnulusOffset>("UpdateItemsAnnulusOffset");
}

Vector2 XAnnulusListView::contentSize() const
{
    if (m_DataCount <= 0)
        return m_Content->sizeDelta();
    Vector2 size = VirtualList::contentSize();
    if (m_Viewport && m_ListLayout == ListLayout::Horizontal)
        size.y = m_Viewport->size().y;
    else if (m_Viewport && m_ListLayout == ListLayout::Vertical)
        size.x = m_Viewport->size().x;
    return size;
}

bool XAnnulusListView::HoldContent()
{
    if (!xScrollRect || !m_Content || !m_Viewport ||
        xScrollRect->movementType != ScrollRect::MovementType::Unrestricted)
        return false;
    float half = m_Viewport->size().y / 2;
    Vector2 place = m_Content->anchoredPosition();
    // The content may pass the view by half the view's height at either end. With a view of 600
    // and content of 2000, y stays between -300 and 1700.
    float held = std::min(std::max(place.y, -half), m_Content->size().y - half);
    if (held == place.y)
        return false;
    m_Content->setAnchoredPosition({place.x, held});
    return true;
}

void XAnnulusListView::UpdateView()
{
    // The movement triggers the next update.
    if (!HoldContent())
        VirtualList::UpdateView();
}

void XAnnulusListView::UpdateItemsAnnulusOffset()
{
    Camera* camera = XGUIManager::Instance()->camera3d;
    if (m_ListLayout > ListLayout::Vertical || !m_Viewport || !m_Content || !camera)
        return;
    const int axis = m_ListLayout == ListLayout::Vertical, across = 1 - axis;
    const Vector2 view = m_Viewport->size();
    const float line = ScreenPoints::FromWorld(m_Viewport->position(), camera)[axis] - view[axis] / 2;
    if (line == 0)
        return; // required to measure distances
    for (const auto& [index, item] : m_ListItems)
    {
        RectTransform* rect = item->transform();
        if (!rect)
            continue;
        float place = std::abs(ScreenPoints::FromWorld(rect->position(), camera)[axis]);
        Vector2 position = rect->anchoredPosition();
        position[across] = m_Content->size()[across] - rect->size()[across] -
                           view[across] * radianRate * std::abs(place - line) / line;
        rect->setAnchoredPosition(position);
    }
}
