/*
 * Lets a list come to rest on an item after it was dragged. Two flags record that a drag has begun
 * and ended. A slow release snaps at once; after a fast one, scroll events keep checking until the
 * list has slowed down. The snap stops the movement, works out the nearest index from the
 * content's position and has the list scroll there.
 */
#include "client/gui/lists/XListViewAutoSub.h"

#include "client/gui/lists/XListView.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER_ENUM(XListViewAutoSub::ScrollType)
{
    c.Value("horizontal", XListViewAutoSub::ScrollType::horizontal);
    c.Value("vertical", XListViewAutoSub::ScrollType::vertical);
}

REGISTER(XListViewAutoSub, ListAid)
{
    c.Field<&XListViewAutoSub::scrollType>("scrollType");
    c.Field<&XListViewAutoSub::smoothTime>("smoothTime");
    c.Field<&XListViewAutoSub::isCenter>("isCenter");
    c.Field<&XListViewAutoSub::endVelocity>("endVelocity");
    c.Callback<&XListViewAutoSub::onFinishCallBack>("onFinishCallBack");
    c.Operation<&XListViewAutoSub::ScrollToIndex>("ScrollToIndex");
    c.Operation<&XListViewAutoSub::GetIndex>("GetIndex");
    c.Operation<&XListViewAutoSub::Getm_ToIndex>("Getm_ToIndex");
    c.Operation<&XListViewAutoSub::CheckCanSub>("CheckCanSub");
    c.Operation<&XListViewAutoSub::AutoSub>("AutoSub");
    c.Operation<&XListViewAutoSub::OnScroll>("OnScroll");
    c.Operation<&XListViewAutoSub::OnBeginDrag>("OnBeginDrag");
    c.Operation<&XListViewAutoSub::OnEndDrag>("OnEndDrag");
}

void XListViewAutoSub::FollowView()
{
    // Removing first keeps repeated calls from registering the listener twice. The scroll view
    // must be set.
    m_XScrollRect->onValueChanged->RemoveListener(this, &XListViewAutoSub::OnScroll);
    m_XScrollRect->onValueChanged->AddListener(this, &XListViewAutoSub::OnScroll);
}

bool XListViewAutoSub::isSlow() const
{
    // An `endVelocity` of 50 allows speeds up to 500. The result is false without a scroll view,
    // so callers test this before they use place(), which needs one.
    return m_XScrollRect && std::abs(m_XScrollRect->velocity[axis()] * 0.1f) <= endVelocity;
}

float XListViewAutoSub::place() const
{
    return m_XScrollRect->normalizedPosition()[axis()];
}

void XListViewAutoSub::OnBeginDrag(PointerEvent&)
{
    m_IsBeginDrag = true;
    // Keeps OnScroll from snapping while the list is still being dragged.
    m_IsEndDrag = false;
}

void XListViewAutoSub::OnEndDrag(PointerEvent&)
{
    m_IsEndDrag = true;
    // If the release is too fast, both flags stay set and OnScroll takes over.
    if (m_IsBeginDrag && sceneObject()->activeInHierarchy() && isSlow() && place() > 0 && place() < 1)
        AutoSub();
}

void XListViewAutoSub::OnScroll(Vector2)
{
    if (m_IsBeginDrag && m_IsEndDrag && CheckCanSub())
        AutoSub();
}

bool XListViewAutoSub::CheckCanSub()
{
    // While the list is still fast the flags remain, so the next scroll event tries again.
    if (!sceneObject()->activeInHierarchy() || !isSlow())
        return false;
    if (place() >= 0.05f && place() <= 0.95f)
        return true;
    // Slow and within 5% of either end, for example at 0.03, the snap is given up and the list
    // stays there until another drag.
    m_IsBeginDrag = m_IsEndDrag = false;
    return false;
}

void XListViewAutoSub::AutoSub()
{
    // Cleared first, so that scroll events from the snap itself don't start another.
    m_IsBeginDrag = m_IsEndDrag = false;
    if (m_XScrollRect)
        m_XScrollRect->StopMovement();
    ScrollToIndex(GetIndex());
}

int XListViewAutoSub::GetIndex() const
{
    const RectTransform* content = m_XListView ? m_XListView->content() : nullptr;
    if (!content)
        return 0;
    const VirtualList& list = *m_XListView;
    const float size = list.itemSize()[axis()];
    const float step = size + (axis() ? list.verticalSpacing() : list.horizontalSpacing());
    const int inLine =
        list.layout() == VirtualList::ListLayout::Grid ? std::max(list.GridConstraintCount(), 1) : 1;
    if (!(step > 0) || list.dataCount() <= 0)
        return 0;
    float way = std::abs(content->anchoredPosition()[axis()]);
    if (isCenter && list.viewRect())
        way += (list.viewRect()->size()[axis()] - size) / 2;
    const int lastLine = (list.dataCount() - 1) / inLine;
    // Limited to the existing lines while still a float, so a far overshoot can't overflow the
    // conversion to int.
    return inLine * static_cast<int>(
                        std::min(std::max(0.0f, std::nearbyint(way / step)), static_cast<float>(lastLine)));
}

void XListViewAutoSub::ScrollToIndex(int index)
{
    m_ToIndex = index;
    if (m_XListView)
        m_XListView->ScrollToIndex(index, smoothTime, isCenter, 0, 0);
    // Raised as soon as the scroll has been requested, without waiting for `smoothTime`, and also
    // when there is no list.
    onFinishCallBack.Raise(index);
}
