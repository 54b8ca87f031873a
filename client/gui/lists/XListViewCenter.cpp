/*
 * Centres a list on one of its items when the component is enabled and after a drag. With
 * isInertia, OnEndDrag only sets a flag, and Scrolled calls Recenter once the position changes
 * slowly; without it, OnEndDrag calls Recenter at once. Recenter picks the item and hands it to
 * ScrollToIndex.
 */
#include "client/gui/lists/XListViewCenter.h"

#include "client/gui/lists/XListView.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/device/Input.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XListViewCenter, ListAid)
{
    c.Field<&XListViewCenter::isInertia>("isInertia");
    c.Field<&XListViewCenter::m_Crossvalue>("m_Crossvalue");
    c.Callback<&XListViewCenter::OnCenterCallBack>("OnCenterCallBack");
    c.Callback<&XListViewCenter::onFinish>("onFinish");
    c.Operation<&XListViewCenter::ScrollToIndex>("ScrollToIndex");
    c.Operation<&XListViewCenter::Getm_ToIndex>("Getm_ToIndex");
    c.Operation<&XListViewCenter::OnBeginDrag>("OnBeginDrag");
    c.Operation<&XListViewCenter::OnEndDrag>("OnEndDrag");
}

void XListViewCenter::FollowView()
{
    m_XScrollRect->checkScrollValid = isInertia;
    // Removed first, so that a repeated call leaves one listener and not two.
    m_XScrollRect->onValueChanged->RemoveListener(this, &XListViewCenter::Scrolled);
    m_XScrollRect->onValueChanged->AddListener(this, &XListViewCenter::Scrolled);
}

void XListViewCenter::ScrollToIndex(int index, float smoothTime)
{
    m_ToIndex = index;
    if (m_XListView)
        m_XListView->ScrollToIndex(index, smoothTime, true, 0, 0);
    OnCenterCallBack.Raise(m_ToIndex);
}

void XListViewCenter::OnEndDrag(PointerEvent&)
{
    if (isInertia)
        m_isInertiaDrag = true;
    else if (std::exchange(m_IsBeginDrag, false))
        Recenter();
}

void XListViewCenter::Scrolled(Vector2 position)
{
    HorizontalScrollValue = Input::GetAxis("Mouse X");
    Vector2 moved = glm::abs(position - std::exchange(m_scrollVect, position));
    // One slow axis is enough. An axis at rest has a change of 0 and does not count; otherwise a
    // horizontal list would pass at once because of its still vertical axis.
    auto isSlow = [](float change) { return change > 0 && change < 0.0005f; };
    if (m_isInertiaDrag && isInertia && (isSlow(moved.x) || isSlow(moved.y)))
    {
        m_isInertiaDrag = false;
        Recenter();
    }
}

void XListViewCenter::Recenter()
{
    if (!m_XScrollRect || !m_XListView || !m_XListView->viewRect() || !m_XListView->hadItems())
        return;
    // Compares the positions that the items will have in a tenth of a second.
    const Vector2 ahead = m_XScrollRect->velocity * 0.1f, scroll = m_XListView->scrollOffset();
    const Vector2 middle = m_XListView->viewRect()->size() / 2.0f;
    // With m_Crossvalue 0.3, the point lies at 0.7 of the width if the last mouse movement was
    // positive.
    const float share = HorizontalScrollValue > 0 ? 1 - m_Crossvalue : m_Crossvalue;
    int nearest = -1;
    float least = INFINITY;
    for (const auto& [index, item] : m_XListView->listItems())
    {
        const RectTransform* rect = item->transform();
        if (!rect)
            continue;
        Vector2 place(rect->localPosition()), size = rect->size();
        // Zero when the item's point is in the middle, for example 0.5 * 100 + 200 - 150 + 0 -
        // 100.
        float across = share * size.x + place.x + scroll.x + ahead.x - middle.x;
        float down = size.y / 2 - place.y + scroll.y - ahead.y - middle.y;
        if (float distance = across * across + down * down; distance < least)
        {
            least = distance;
            nearest = index;
        }
    }
    // Ends the inertia, which would compete with the scroll. The prediction above needs the
    // velocity, so this comes after it.
    m_XScrollRect->StopMovement();
    ScrollToIndex(nearest, 0.1f);
}
