// Layout of a list: positions of items, visible items, and scrolling to an item.

#include "client/gui/lists/VirtualList.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LayoutGroup.h"

using namespace XGUI;

void VirtualList::SizeWaiting()
{
    // Only a pending refresh needs this. Without the template or the content there is no size to
    // work out or nothing to apply it to.
    if (!m_Recalculate || !m_Template || !m_Content)
        return;
    // Has to come before `SizeContent()`, because `contentSize()` multiplies by `m_ItemSize`.
    ReadTemplateSize(m_ItemSize);
    SizeContent();
}

void VirtualList::SizeContent()
{
    // The content then keeps the size it was given elsewhere.
    if (m_ListLayout == ListLayout::Custom || !m_AnchorsAutoChange)
        return;
    if (m_DataCount > 0)
        AnchorUpperLeft(*m_Content);
    m_Content->setSizeDelta(contentSize());
}

// Spacing counts only between cells, and a partly filled last line takes a full one. With 7 items
// of 100 x 40 in a grid of 3 columns and a spacing of 10 and 5, there are 3 x 3 cells, so the
// content is 320 x 130.
Vector2 VirtualList::contentSize() const
{
    if (m_DataCount <= 0)
        return Vector2(0);
    Vector2 cells;
    cells[lineAxis()] = std::ceil(static_cast<float>(m_DataCount) / static_cast<float>(perLine()));
    cells[1 - lineAxis()] = static_cast<float>(perLine());
    return cells * m_ItemSize + (cells - 1.0f) * m_Spacing;
}

// The result indexes a `Vector2`: 0 is x, 1 is y. `1 - lineAxis()` is therefore the axis along
// which the items of one line follow one another.
int VirtualList::lineAxis() const
{
    if (m_ListLayout == ListLayout::Grid)
        return m_GridConstraint == GridConstraint::ColumnCount;
    return m_ListLayout != ListLayout::Horizontal;
}

// The lower limit of 1 matters because callers divide by the result and take remainders with it.
int VirtualList::perLine() const
{
    return m_ListLayout == ListLayout::Grid ? std::clamp(m_GridConstraintCount, 1, 10'000) : 1;
}

Vector2 VirtualList::viewSize() const
{
    return m_Viewport ? m_Viewport->size() : Vector2(0);
}

Vector2 VirtualList::OffsetOf(int index) const
{
    Vector2 cell;
    cell[lineAxis()] = static_cast<float>(index / perLine());
    cell[1 - lineAxis()] = static_cast<float>(index % perLine());
    return cell * m_ItemSize + cell * m_Spacing;
}

// `m_ScrollOffset` turns negative as the list scrolls on. At -200, an item with offset 180 and
// height 40 spans -20 to 20 and is in view. Touching the edge is enough. Rows and columns are
// tested only along their scrolling axis.
bool VirtualList::IsInView(Vector2 offset) const
{
    Vector2 start = m_ScrollOffset + offset, end = start + m_ItemSize, view = viewSize();
    auto isInside = [&](int axis) { return end[axis] >= 0 && start[axis] <= view[axis]; };
    return isInside(lineAxis()) && (m_ListLayout != ListLayout::Grid || isInside(1 - lineAxis()));
}

// Gives candidates, which the caller still tests one by one. With a stride of 45, a scroll of 200
// and a view of 120, first is 4 and inView is 3, so the range is 4 to 7.
VirtualList::Range VirtualList::VisibleRange(int axis, int count) const
{
    constexpr double c_max = 5000; // limit for very small items
    const double stride = m_ItemSize[axis] + m_Spacing[axis], last = count - 1;
    if (!(stride > 0) || last < 0)
        return {0, 0};
    // Limited while still a double, since a tiny stride could give a number too large for an int.
    // A list that has shrunk while scrolled far down starts at its last line.
    const double first = std::min(std::max(0.0, std::floor(-m_ScrollOffset[axis] / stride)), last);
    const double inView = std::min(c_max, std::max(0.0, std::ceil(viewSize()[axis] / stride)));
    // Overlapping items reach into the view from further away.
    const double overlap = std::min(c_max, std::max(0.0, std::ceil(-m_Spacing[axis] / stride)));
    return {static_cast<int>(std::max(0.0, first - overlap)),
            static_cast<int>(std::min(first + inView, last))};
}

template <class F>
void VirtualList::RecycleIf(F&& leaves)
{
    // Indices are collected first, so that the map is not being iterated while `Recycle()` runs.
    // Moving the buffer out gives a nested call a vector of its own instead of the one in use
    // here.
    std::vector<int> leaving = std::move(m_Temp);
    leaving.clear();
    for (const auto& [index, item] : m_ListItems)
        if (leaves(index))
            leaving.push_back(index);
    for (int index : leaving)
        Recycle(index);
    m_Temp = std::move(leaving);
}

void VirtualList::UpdateView()
{
    if (!m_Template || !m_Content || !(m_IsLaidOut || m_Recalculate))
        return;
    // Flips y, because offsets in this class grow downwards while anchored positions grow upwards.
    m_ScrollOffset = m_Content->anchoredPosition() * Vector2(1, -1);
    // An empty list still gets through during a refresh, so that its leftover items are recycled.
    if (m_DataCount <= 0 && !m_Recalculate)
        return;
    if (m_ListLayout == ListLayout::Custom)
        return LayOutCustom();
    LayOutLines();
    if (m_Recalculate)
        UpdateCached();
    if (m_ListLayout != ListLayout::Grid)
        ShapeItems();
}

/// Rows and columns are grids with a width of one item.
void VirtualList::LayOutLines()
{
    // Items out of view are recycled first, so that their objects can be reused.
    RecycleIf([this](int index)
              { return index >= m_DataCount || (!m_IsCacheItem && !IsInView(OffsetOf(index))); });
    const int wide = perLine();
    // Rounds up the number of lines: 7 items at 3 per line give 6 / 3 + 1 = 3.
    const Range lines = VisibleRange(lineAxis(), (m_DataCount - 1) / wide + 1);
    // Only the start is used across the lines; `IsInView()` below sorts out the places past the
    // far edge.
    const int first = VisibleRange(1 - lineAxis(), wide).first;
    for (int line = lines.first; line <= lines.last; ++line)
        for (int place = first; place < wide; ++place)
        {
            int index = line * wide + place;
            // Indices only rise in these loops, so the first one past the end finishes the pass.
            if (index >= m_DataCount)
                return;
            Vector2 offset = OffsetOf(index);
            if (IsInView(offset))
                MakeVisible(index, offset);
        }
}

/// Items that are kept out of view get their new positions and data, too.
void VirtualList::UpdateCached()
{
    std::vector<int> cached;
    for (const auto& [index, item] : m_ListItems)
        if (!IsInView(OffsetOf(index)))
            cached.push_back(index);
    // An index whose item has left the map in the meantime is skipped, not shown again.
    for (int index : cached)
        if (m_ListItems.contains(index))
            MakeVisible(index, OffsetOf(index));
}

void VirtualList::LayOutCustom()
{
    // Scrolling alone changes nothing here, as visibility plays no part in this layout.
    if (!m_Recalculate)
        return;
    const bool onlyAdds = customNotRecalculate;
    if (!onlyAdds)
        RecycleIf([](int) { return true; });
    if (m_DataCount <= 0)
        return;
    // When only adding, the existing items are taken to be 0 to size - 1: with 5 items and a count
    // of 8, this handles 5 to 7. Moving each to the end keeps the siblings in index order.
    for (int index = static_cast<int>(m_ListItems.size()); index < m_DataCount; ++index)
        if (Ref<ListItemRenderer> item = MakeVisible(index, {0, 0}); item && item->gameObject())
            item->gameObject()->transform()->SetAsLastSibling();
    // The flag serves one refresh; the next is a full one unless it is set again.
    if (onlyAdds)
        customNotRecalculate = m_Recalculate = false;
    if (m_ContentLayoutGroup && m_Content)
        Layout::Mark(*m_Content);
}

void VirtualList::Fit(ListItemRenderer& item, Vector2 offset)
{
    RectTransform* rect = item.transform();
    if (!rect)
        return;
    // `Place()` writes offsets from the upper left corner, so the anchors have to be there first.
    if (m_ListLayout != ListLayout::Custom && m_AnchorsAutoChange)
        AnchorUpperLeft(*rect);
    if (m_ControllChildSize)
    {
        Vector2 size = m_CellSize;
        if (m_ListLayout == ListLayout::Horizontal)
            size = {rect->sizeDelta().x, viewSize().y};
        else if (m_ListLayout == ListLayout::Vertical)
            size = {viewSize().x, rect->sizeDelta().y};
        rect->setSizeDelta(size);
    }
    Place(item, offset);
}

void VirtualList::Place(ListItemRenderer& item, Vector2 offset)
{
    RectTransform* rect = item.transform();
    if (!rect)
        return;
    rect->setAnchoredPosition(offset * Vector2(1, -1));
    if (m_AnchorsAutoChange && !NearlyEqual(rect->sizeDelta(), m_ItemSize))
        rect->setSizeDelta(m_ItemSize);
    // Comes last, so that the object is activated with its position and size already set.
    item.gameObject()->SetActive(true);
}

Vector2 VirtualList::GetItemPositionByIndex(int index) const
{
    if (index < 0 || index >= m_DataCount)
        return Vector2(0);
    if (m_ListLayout == ListLayout::Custom)
    {
        ListItemRenderer* item = GetItemRenderer(index);
        if (!item || !item->transform())
            return Vector2(0);
        // Treats the local position as the item's centre. For a centre of (50, -65) and a size of
        // 100 x 40, the result is (0, 45).
        return Vector2(item->transform()->localPosition()) * -1.0f +
               item->transform()->size() * Vector2(0.5f, -0.5f);
    }
    Vector2 offset = OffsetOf(index);
    // The content moves up to show later rows but left to show later columns, hence the different
    // signs.
    return lineAxis() ? Vector2(0, offset.y) : Vector2(-offset.x, 0);
}

void VirtualList::ScrollToIndex(int index, float smoothTime, bool center, float offsetX, float offsetY)
{
    Scroll({.index = index, .time = smoothTime, .center = center, .offset = {offsetX, offsetY}});
}

void VirtualList::ScrollToVisible(int index, float smoothTime)
{
    Scroll({.index = index, .time = smoothTime, .onlyIntoView = true});
}

void VirtualList::Scroll(const ScrollRequest& request)
{
    if (!m_Viewport)
        FindView(); // scripts need not wait for the first frame
    // The newest request replaces one that is still waiting.
    m_waitingScroll.reset();
    // Scrolling into view works from the index and the template size, so it can go ahead of a
    // pending layout.
    if (isPlaced(request.index) && (request.onlyIntoView || !m_Recalculate))
        ScrollNow(request);
    else
        m_waitingScroll = request;
}

// In a custom layout the position comes from the object, so a queued item has to wait. An index
// past the end, or one that is not queued, passes, as waiting would bring no object.
bool VirtualList::isPlaced(int index) const
{
    return m_Template && m_Content &&
           (m_ListLayout != ListLayout::Custom || index >= m_DataCount || GetItemRenderer(index) ||
            !isQueued(index));
}

void VirtualList::ScrollWaiting()
{
    if (!m_waitingScroll || !isPlaced(m_waitingScroll->index))
        return;
    if (m_ContentLayoutGroup)
        Layout::Rebuild(*m_Content); // required for the positions of new items
    // The request is taken out before it runs, so a new one made during the scroll is not lost.
    ScrollNow(*std::exchange(m_waitingScroll, {}));
}

void VirtualList::ScrollNow(const ScrollRequest& request)
{
    if (!xScrollRect || !m_Content)
        return;
    if (!request.onlyIntoView)
    {
        Vector2 place = GetItemPositionByIndex(request.index) + request.offset;
        // Space on either side of a centred item: a view of 120 and an item of 40 leave 40. A row
        // at 90 is then reached at a scroll of 50.
        const Vector2 room = (viewSize() - m_ItemSize) / 2.0f;
        if (request.center && m_ListLayout != ListLayout::Vertical)
            place.x += room.x;
        if (request.center && m_ListLayout != ListLayout::Horizontal)
            place.y -= room.y;
        return xScrollRect->ScrollToPosition(place, request.time);
    }
    ReadTemplateSize(m_ItemSize); // the template may be new
    const int axis = lineAxis();
    // Starts from the current position, so that the other axis stays where it is.
    Vector2 target = m_Content->anchoredPosition();
    // `distance` is how far the list is scrolled, without the sign that differs between the axes.
    // With a scroll of 100 and a view of 120, an item of 40 at 225 ends at 265, past 220, so the
    // new distance is 145.
    float edge = OffsetOf(request.index)[axis], distance = std::abs(target[axis]), view = viewSize()[axis];
    const float size = m_ItemSize[axis];
    if (edge < distance || (edge > distance && edge < distance + size))
        distance = edge;
    else if (edge + size > distance + view)
        distance = edge + size - view;
    else
        return;
    target[axis] = axis ? distance : -distance;
    xScrollRect->ScrollToPosition(target, request.time);
}

void VirtualList::StopScrollTween()
{
    if (xScrollRect)
        xScrollRect->StopMovement();
}

// Reads as 0 without a scroll view, and the setter then does nothing.
Vector2 VirtualList::velocity() const
{
    return xScrollRect ? xScrollRect->velocity : Vector2(0);
}

void VirtualList::setVelocity(Vector2 velocity)
{
    if (xScrollRect)
        xScrollRect->velocity = velocity;
}
