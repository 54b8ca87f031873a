/*
 * Turns anchors, pivot, anchored position and size delta into a local position and a rectangle.
 * The setters store a value and call Follow, which writes both results; if the rectangle has
 * changed, it also tells the layout group around it, repeats the step for the rectangles directly
 * below and then notifies the enabled elements. A local position written from elsewhere takes the
 * opposite path and is converted back into an anchored position. The stored values thus remain the
 * source for the next Follow.
 */
#include "engine/ui/RectTransform.h"

#include "engine/objects/Register.h"
#include "engine/ui/CanvasContent.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UIElement.h"

REGISTER(RectTransform, Transform)
{
    // Set by calls, so that sizes inside a template are right without any step having run.
    c.Property<&RectTransform::anchorMin, &RectTransform::setAnchorMin>("anchorMin", Marks::All);
    c.Property<&RectTransform::anchorMax, &RectTransform::setAnchorMax>("anchorMax", Marks::All);
    c.Property<&RectTransform::pivot, &RectTransform::setPivot>("pivot", Marks::All);
    c.Property<&RectTransform::anchoredPosition, &RectTransform::setAnchoredPosition>("anchoredPosition",
                                                                                      Marks::All);
    c.Property<&RectTransform::sizeDelta, &RectTransform::setSizeDelta>("sizeDelta", Marks::All);
    c.Property<&RectTransform::offsetMin, &RectTransform::setOffsetMin>("offsetMin");
    c.Property<&RectTransform::offsetMax, &RectTransform::setOffsetMax>("offsetMax");
    c.Property<&RectTransform::rect>("rect");
    c.Property<&RectTransform::worldCorners>("worldCorners");
    c.Operation<&RectTransform::SetSizeWithCurrentAnchors>("SetSizeWithCurrentAnchors");
}

namespace
{
/// Layout groups are also notified of children without an element: most rows are bare rectangles with images inside.
void TellGroup(const RectTransform& child)
{
    if (RectTransform* around = RectTransform::Of(child.parent()))
        Layout::MarkGroup(*around);
}
} // namespace

RectTransform* RectTransform::Of(Transform* transform)
{
    return transform && transform->classRecord().Is(StaticClass()) ? static_cast<RectTransform*>(transform)
                                                                   : nullptr;
}

void RectTransform::setOffsetMin(Vector2 offset)
{
    Vector2 change = offset - offsetMin();
    // Size and position change together so that the opposite corner stays. With pivot 0.5,
    // position 0 and size 100 the offsets are -50 and 50; a new minimum of -30 is a change of 20,
    // giving size 80 and position 10, so the maximum is still 50.
    m_sizeDelta -= change;
    m_anchoredPosition += change * (Vector2(1) - m_pivot);
    Follow();
}

void RectTransform::setOffsetMax(Vector2 offset)
{
    Vector2 change = offset - offsetMax();
    m_sizeDelta += change;
    m_anchoredPosition += change * m_pivot;
    Follow();
}

void RectTransform::SetSizeWithCurrentAnchors(int axis, float size)
{
    axis = axis != 0;
    // With a parent 400 wide and anchors at 0.25 and 0.75, the anchored part is 200, so a size of
    // 300 needs a delta of 100.
    m_sizeDelta[axis] = size - parentSize()[axis] * (m_anchorMax[axis] - m_anchorMin[axis]);
    Follow();
}

void RectTransform::setSize(Vector2 size)
{
    setSizeDelta(size - parentSize() * (m_anchorMax - m_anchorMin));
}

std::array<Vector3, 4> RectTransform::worldCorners() const
{
    Vector2 low = m_rect.min(), high = m_rect.max();
    return {TransformPoint({low, 0}), TransformPoint({low.x, high.y, 0}), TransformPoint({high, 0}),
            TransformPoint({high.x, low.y, 0})};
}

Vector2 RectTransform::parentSize() const
{
    const RectTransform* around = Of(parent());
    return around ? around->size() : Vector2(0);
}

Vector2 RectTransform::AnchorPoint() const
{
    const RectTransform* around = Of(parent());
    if (!around)
        return Vector2(0);
    // For a parent from -200 to 200, anchors 0 and 1 and a pivot of 0.25, this gives -200 + 400 *
    // 0.25 = -100.
    return around->m_rect.min() + around->size() * glm::mix(m_anchorMin, m_anchorMax, m_pivot);
}

void RectTransform::Follow()
{
    Vector3 now = localPosition(), place(AnchorPoint() + m_anchoredPosition, now.z);
    if (place != now)
        PlaceAt(place);

    Vector2 size = m_sizeDelta + parentSize() * (m_anchorMax - m_anchorMin), low = -m_pivot * size;
    Rect rect{low.x, low.y, size.x, size.y};
    // A mere move ends here: positions below are relative to this rectangle in local space and
    // remain valid.
    if (rect == m_rect)
        return;
    // Must be stored before the loop, since the children read it through parentSize and
    // AnchorPoint.
    m_rect = rect;
    TellGroup(*this);
    for (Transform* child : children())
        if (RectTransform* below = Of(child))
            below->Follow();
    // Last, since they may do anything.
    for (std::size_t i = 0; i < m_elements.size(); ++i)
        m_elements[i]->OnRectChanged();
}

void RectTransform::SiblingIndexWritten()
{
    CanvasContent::Change();
    // A new order leaves the rectangle as it is, so Follow would not report it to the group.
    TellGroup(*this);
}

void RectTransform::LocalPositionWritten()
{
    // Inverse of the placement in Follow. Without it, the next Follow would put the object back
    // where it was before the write.
    m_anchoredPosition = Vector2(localPosition()) - AnchorPoint();
}

void RectTransform::ParentWritten(bool)
{
    Follow();
}

void RectTransform::Replace(Transform& old)
{
    Transform::Replace(old);
    // Makes the anchored position match the current local position, so that the Follow below keeps
    // it in place.
    LocalPositionWritten();
    // Seen from outside, the old one had no size.
    m_rect = {};
    // Compared with the emptied rectangle, a size other than zero counts as a change, which makes
    // the children follow too.
    Follow();
}
