/*
 * Measures in each frame how far the items of a list are from the middle of the view, and eases
 * the scale of a child of each item accordingly. With IsOverlay, it also reorders the siblings
 * around the middle item, but only if IsOnTop finds them out of order.
 */
#include "client/gui/lists/XScroRectAid.h"

#include "client/gui/lists/XListView.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/objects/Register.h"
#include "engine/ui/LocalSpace.h"

using namespace XGUI;

REGISTER(XScroRectAid, ListAid)
{
    c.Field<&XScroRectAid::Template>("Template");
    c.Field<&XScroRectAid::Target>("Target");
    c.Field<&XScroRectAid::IsOverlay>("IsOverlay");
    c.Field<&XScroRectAid::IsBuffer>("IsBuffer");
    c.Field<&XScroRectAid::mulriple>("mulriple");
    c.Callback<&XScroRectAid::onBeginDragHandler>("onBeginDragHandler");
    c.Callback<&XScroRectAid::onEndDragHandler>("onEndDragHandler");
    c.Operation<&XScroRectAid::SetSiblingRight>("SetSiblingRight");
    c.Operation<&XScroRectAid::SetSiblingLeft>("SetSiblingLeft");
    c.Operation<&XScroRectAid::OnBeginDrag>("OnBeginDrag");
    c.Operation<&XScroRectAid::OnEndDrag>("OnEndDrag");
}

void XScroRectAid::FollowView()
{
    m_XScrollRect->checkScrollValid = true;
}

void XScroRectAid::Update()
{
    const RectTransform* view = m_XListView ? m_XListView->viewRect() : nullptr;
    if (!view || view->size().x <= 0)
        return;
    const float halfWidth = view->size().x / 2;
    for (const auto& [key, item] : m_XListView->listItems())
    {
        RectTransform* rect = item->transform();
        if (!rect)
            continue;
        // Converted to the view's space, so that the scroll position and the item's pivot are
        // already accounted for.
        const Vector3 middle = ConvertPoint({rect->rect().center(), 0}, *rect, *view);
        const float distance = std::abs(middle.x - view->rect().center().x);
        const bool isMiddle = distance < 10;
        if (Transform* target = rect->Find(Target))
        {
            // With mulriple 1.5 and a half width of 200, an item at distance 100 gets 1.5 - 0.25 -
            // 0.1 = 1.15, and one at the edge 0.9.
            const float goal = isMiddle    ? mulriple
                               : !IsBuffer ? 1
                                           : mulriple - distance * (mulriple - 1) / halfWidth - 0.1f;
            // Goes a fifth of the remaining way per frame: from 1 towards 1.5, it reaches 1.1,
            // then 1.18.
            target->setLocalScale(Lerp(target->localScale(), Vector3(goal), 0.2f));
        }
        if (isMiddle && IsOverlay && !IsOnTop(*rect, key))
        {
            rect->SetAsLastSibling();
            SetSiblingRight(rect->siblingIndex(), key);
            SetSiblingLeft(rect->siblingIndex(), key);
        }
    }
}

// Counts down from the last sibling: the item, then those after it, then those before it. For five
// items with key 2, the expected sibling order is 0, 1, 4, 3, 2, which is what the calls in Update
// produce.
bool XScroRectAid::IsOnTop(const RectTransform& item, int key) const
{
    int place = item.parent()->childCount() - 1;
    if (item.siblingIndex() != place)
        return false;
    for (int step : {1, -1})
        for (auto* next = m_XListView->GetItemRenderer(key + step); next && next->transform();
             next = m_XListView->GetItemRenderer(next->index() + step))
            if (next->transform()->siblingIndex() != --place)
                return false;
    return true;
}

// Walks away from the key and ends at the first index that has no item.
void XScroRectAid::SetSiblings(int idx, int key, int step)
{
    if (!m_XListView)
        return;
    for (auto* item = m_XListView->GetItemRenderer(key += step); item && item->transform();
         item = m_XListView->GetItemRenderer(key += step))
    {
        item->transform()->setSiblingIndex(idx - 1);
        // Read back because moving an item can shift its siblings, so the next one goes directly
        // below the place it really got.
        idx = item->transform()->siblingIndex();
    }
}

void XScroRectAid::OnDestroy()
{
    onBeginDragHandler = nullptr;
    onEndDragHandler = nullptr;
}
