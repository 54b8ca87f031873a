/*
 * Scrolls a content rectangle behind a view by writing its anchored position. A press stops the
 * glide, a drag lets the content follow the pointer and adds up the way in m_dragged, and
 * MeasureVelocity turns that into the speed with which Glide goes on after the release.
 * OffsetAfter tells how far a movement would leave the content beyond an end; dragging, wheel,
 * gliding and ShowContent correct themselves by it. LateUpdate comes last in a frame's work here:
 * it compares position and sizes with those of its previous run and raises onValueChanged if they
 * differ.
 */
#include "engine/ui/ScrollRect.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LocalSpace.h"
#include "engine/ui/ScreenPoints.h"
#include "engine/ui/StandaloneInputModule.h"

REGISTER_ENUM(ScrollRect::MovementType)
{
    c.Value("Unrestricted", ScrollRect::MovementType::Unrestricted);
    c.Value("Elastic", ScrollRect::MovementType::Elastic);
    c.Value("Clamped", ScrollRect::MovementType::Clamped);
}

REGISTER(ScrollRect, UIElement)
{
    c.Field<&ScrollRect::content>("content");
    c.Field<&ScrollRect::m_viewport>("viewport", Marks::Content);
    c.Property<&ScrollRect::viewport, &ScrollRect::setViewport>("viewport");
    c.Field<&ScrollRect::horizontal>("horizontal");
    c.Field<&ScrollRect::vertical>("vertical");
    c.Field<&ScrollRect::movementType>("movementType");
    c.Field<&ScrollRect::elasticity>("elasticity");
    c.Field<&ScrollRect::inertia>("inertia");
    c.Field<&ScrollRect::decelerationRate>("decelerationRate");
    c.Field<&ScrollRect::scrollSensitivity>("scrollSensitivity");
    c.Field<&ScrollRect::velocity>("velocity", Marks::ReadWrite);
    c.Field<&ScrollRect::onValueChanged>("onValueChanged");
    c.Property<&ScrollRect::normalizedPosition, &ScrollRect::setNormalizedPosition>("normalizedPosition");
    c.Property<&ScrollRect::horizontalNormalizedPosition, &ScrollRect::setHorizontalNormalizedPosition>(
        "horizontalNormalizedPosition");
    c.Property<&ScrollRect::verticalNormalizedPosition, &ScrollRect::setVerticalNormalizedPosition>(
        "verticalNormalizedPosition");
    c.Operation<&ScrollRect::StopMovement>("StopMovement");
}

void ScrollRect::OnDisable()
{
    // Ends the drag as well, so that further drag events are ignored until a new one begins.
    m_dragging = false;
    velocity = Vector2(0);
    UIElement::OnDisable();
}

ScrollRect::Range ScrollRect::ViewRange(int axis) const
{
    const Rect& rect = viewport()->rect();
    return {rect.min()[axis], rect.max()[axis]};
}

ScrollRect::Range ScrollRect::ContentRange(int axis) const
{
    const Vector2 low = content->rect().min(), high = content->rect().max();
    Range range{INFINITY, -INFINITY};
    // Takes all four corners, since in the view's axes a rotated content may have its extremes at
    // any of them.
    for (Vector2 corner : {low, Vector2(low.x, high.y), high, Vector2(high.x, low.y)})
    {
        float place = ConvertPoint({corner, 0}, *content, *viewport())[axis];
        range = {std::min(range.low, place), std::max(range.high, place)};
    }
    if (float missing = ViewRange(axis).size() - range.size(); missing > 0)
    {
        // Pads the missing length according to the pivot, which decides where small content rests.
        // In a view of 300, content of 200 with a pivot of 1 gets all 100 at its low end, and so
        // stays at the top or right.
        float pivot = content->pivot()[axis];
        range = {range.low - missing * pivot, range.high + missing * (1 - pivot)};
    }
    return range;
}

Vector2 ScrollRect::OffsetAfter(Vector2 movement) const
{
    constexpr float c_hair = 0.001f;
    Vector2 offset(0);
    for (int axis : {0, 1})
    {
        if (movementType == MovementType::Unrestricted || !(axis ? vertical : horizontal))
            continue;
        Range view = ViewRange(axis), range = ContentRange(axis);
        // For a view from 0 to 100 and content from 0 to 300, a movement of 20 opens a gap at the
        // low end: atLow is -20, the correction to add. The range is at least as large as the
        // view, so there can't be a gap at both ends. The small tolerance keeps rounding errors
        // from counting as one.
        float atLow = view.low - range.low - movement[axis], atHigh = view.high - range.high - movement[axis];
        if (atLow < -c_hair)
            offset[axis] = atLow;
        else if (atHigh > c_hair)
            offset[axis] = atHigh;
    }
    return offset;
}

float ScrollRect::NormalizedPosition(int axis) const
{
    if (!content || !viewport())
        return static_cast<float>(axis);
    Range view = ViewRange(axis), range = ContentRange(axis);
    float hidden = range.size() - view.size();
    // Content that fits counts as being at the left or at the top, hence 0 for axis 0 and 1 for
    // axis 1. Otherwise, content from -50 to 250 in a view from 0 to 100 hides 200 and gives 50 /
    // 200 = 0.25.
    return hidden > 0.01f ? (view.low - range.low) / hidden : static_cast<float>(axis);
}

void ScrollRect::SetNormalizedPosition(int axis, float position)
{
    Layout::RebuildMarked(); // scripts add a line to a log, and show its end in the same call
    if (!content || !viewport() || !std::isfinite(position))
        return;
    Range view = ViewRange(axis), range = ContentRange(axis);
    // Inverse of NormalizedPosition: with 200 hidden and a view starting at 0, a position of 0.25
    // puts the low edge at -50. Values outside 0 to 1 are not limited here.
    float low = view.low - position * std::max(range.size() - view.size(), 0.0f);
    Vector2 place = content->anchoredPosition();
    place[axis] += low - range.low;
    content->setAnchoredPosition(place);
    velocity[axis] = 0;
}

void ScrollRect::setNormalizedPosition(Vector2 position)
{
    SetNormalizedPosition(0, position.x);
    SetNormalizedPosition(1, position.y);
}

void ScrollRect::SetContentAnchoredPosition(Vector2 position)
{
    // The sum is not finite if either part isn't, so one test covers both.
    if (!content || !std::isfinite(position.x + position.y)) // nothing leads back from there
        return;
    Vector2 now = content->anchoredPosition();
    position = {horizontal ? position.x : now.x, vertical ? position.y : now.y};
    if (position != now)
        content->setAnchoredPosition(position);
}

void ScrollRect::OnPotentialDrag(PointerEvent& event)
{
    if (event.button != PointerEvent::Left || m_dragging)
        return;
    // Whoever stops a list does not want what happens to lie under the finger.
    constexpr float c_glides = 100; // slower ones seem to stand
    if (glm::length(velocity) > c_glides)
        StandaloneInputModule::PreventClick(event);
    velocity = Vector2(0);
}

void ScrollRect::OnBeginDrag(PointerEvent& event)
{
    if (event.button != PointerEvent::Left || !isActiveAndEnabled() || !content ||
        !ScreenPoints::ToLocal(*viewport(), event.position, event.pressCamera(), m_dragStart))
        return;
    m_contentStart = m_draggedTo = content->anchoredPosition();
    m_dragged = Vector2(0);
    m_dragging = true;
    constexpr double c_recent = 0.1; // a finger may have rested before it went off
    // A press at 2.00 s that becomes a drag at 2.03 s is measured from 2.00. If the drag begins at
    // 2.50 s, it is measured from 2.40, since the long rest would make the speed too low.
    m_measureTime = std::max(event.pressTime(), Clock::unscaledTime() - c_recent);
}

void ScrollRect::OnDrag(PointerEvent& event)
{
    Vector2 local;
    if (!m_dragging || event.button != PointerEvent::Left || !content ||
        !ScreenPoints::ToLocal(*viewport(), event.position, event.pressCamera(), local))
        return;
    // Others may have moved the content meanwhile, as a list that became shorter. The finger goes on from there.
    const Vector2 before = content->anchoredPosition();
    // If something else has moved the content from 40 to 10, the start moves by -30 too, and the
    // content doesn't jump back.
    m_contentStart += before - m_draggedTo;
    // Calculated from the start of the drag and not from the last event, so that rounding and the
    // resistance at the ends do not add up.
    Vector2 position = m_contentStart + local - m_dragStart;
    Vector2 offset = OffsetAfter(position - content->anchoredPosition());
    position += offset;
    // Beyond an end it follows less and less.
    if (movementType == MovementType::Elastic)
        for (int axis : {0, 1})
            if (float size = viewport()->size()[axis]; offset[axis] != 0 && size > 0)
            {
                // At this point the position is exactly at the end, and part of the excess is
                // given back. In a view of 400, a pull of 400 beyond the end gives a stretch of
                // 0.55 and shows 400 * (1 - 1 / 1.55), about 142. The result approaches the view's
                // size but doesn't reach it.
                float stretch = std::abs(offset[axis]) * 0.55f / size;
                position[axis] -= std::copysign((1 - 1 / (stretch + 1)) * size, offset[axis]);
            }
    SetContentAnchoredPosition(position);
    // Read back, because a locked axis or an override may have put the content elsewhere than
    // asked.
    m_draggedTo = content->anchoredPosition();
    m_dragged += m_draggedTo - before;
}

void ScrollRect::OnEndDrag(PointerEvent& event)
{
    if (event.button != PointerEvent::Left)
        return;
    if (m_dragging && m_dragged != Vector2(0))
        MeasureVelocity(); // a quick swipe may have no frame but that in which it ends
    m_dragging = false;
}

void ScrollRect::OnScroll(PointerEvent& event)
{
    if (!isActiveAndEnabled() || !content)
        return;
    Vector2 notches(event.scrollDelta.x, -event.scrollDelta.y);
    // With one free axis, the stronger of both wheel directions moves it, so a sideways wheel also
    // scrolls a vertical list.
    if (vertical && !horizontal)
        notches = {0, std::abs(notches.x) > std::abs(notches.y) ? notches.x : notches.y};
    else if (horizontal && !vertical)
        notches = {std::abs(notches.y) > std::abs(notches.x) ? notches.y : notches.x, 0};
    Vector2 movement = notches * scrollSensitivity;
    // Elastic content may overshoot here; Glide brings it back in the following frames.
    if (movementType == MovementType::Clamped)
        movement += OffsetAfter(movement);
    SetContentAnchoredPosition(content->anchoredPosition() + movement);
}

void ScrollRect::Glide(float deltaTime)
{
    Vector2 offset = OffsetAfter(Vector2(0));
    if (offset == Vector2(0) && velocity == Vector2(0))
        return;
    Vector2 position = content->anchoredPosition();
    for (int axis : {0, 1})
    {
        if (movementType == MovementType::Elastic && offset[axis] != 0)
            position[axis] = SmoothDamp(position[axis], position[axis] + offset[axis], velocity[axis],
                                        elasticity, deltaTime);
        else if (inertia)
        {
            // Integrates the decaying speed exactly. At 1000 units per second and a rate of 0.135,
            // a second leaves 135 and covers (135 - 1000) / -2.0025, about 432 units. A
            // deceleration rate of 1 has a logarithm of 0 and needs the plain product. The time
            // must be above zero, as LateUpdate ensures: a deceleration rate of 0 has an infinite
            // logarithm, and its product with zero is not a number.
            const float before = velocity[axis], rate = std::log(decelerationRate);
            velocity[axis] *= std::exp(rate * deltaTime);
            // As far as in many short frames.
            position[axis] += rate == 0 ? before * deltaTime : (velocity[axis] - before) / rate;
        }
        else
            velocity[axis] = 0;
        // Exponential decay alone would take very long to reach zero and keep the early return
        // above from applying.
        if (std::abs(velocity[axis]) < 1 || !std::isfinite(velocity[axis]))
            velocity[axis] = 0;
    }
    if (movementType == MovementType::Clamped)
        position += OffsetAfter(position - content->anchoredPosition());
    SetContentAnchoredPosition(position);
}

void ScrollRect::MeasureVelocity()
{
    const double now = Clock::unscaledTime();
    // At least a frame's time, since two measurements in the same frame would otherwise divide by
    // almost nothing.
    const auto seconds =
        static_cast<float>(std::max(now - std::exchange(m_measureTime, now), Clock::unscaledDeltaTime()));
    const Vector2 way = std::exchange(m_dragged, Vector2(0));
    // Blends towards the new speed by a share that depends on the time, so the frame rate matters
    // little. From rest, 50 units in 0.1 s are 500 per second; the share is 0.63, and the velocity
    // becomes about 316.
    if (inertia && m_hasLast && seconds > 0)
        velocity += (way / seconds - velocity) * (1 - std::exp(-10 * seconds));
}

/// Content that has become shorter may leave most of the view empty. Then its end shows at once.
void ScrollRect::ShowContent()
{
    // In a view of 400 with larger content, a gap of 250 is more than half and closes at once,
    // while one of 150 is left to Glide. Empty content is skipped.
    const Vector2 missing = OffsetAfter(Vector2(0)), seen = glm::min(viewport()->size(), content->size());
    Vector2 position = content->anchoredPosition();
    for (int axis : {0, 1})
        if (seen[axis] > 0 && std::abs(missing[axis]) > seen[axis] / 2)
        {
            position[axis] += missing[axis];
            velocity[axis] = 0;
        }
    if (position != content->anchoredPosition())
        SetContentAnchoredPosition(position);
}

void ScrollRect::LateUpdate()
{
    if (!content || !viewport())
        return;
    if (!m_hasLast) // content that has not been laid out yet would seem too small, and be pulled back
        Layout::RebuildMarked();
    else if (content->size() != m_lastContentSize || viewport()->size() != m_lastViewSize)
        ShowContent();
    auto deltaTime = static_cast<float>(Clock::unscaledDeltaTime());
    if (m_dragging)
        MeasureVelocity();
    else if (deltaTime > 0)
        Glide(deltaTime);
    Vector2 position = content->anchoredPosition(), size = content->size(), view = viewport()->size();
    if (m_hasLast && position == m_lastPosition && size == m_lastContentSize && view == m_lastViewSize)
        return;
    // Stored before the event is raised: if a listener moves the content, the next run sees the
    // difference and reports it again.
    m_hasLast = true;
    m_lastPosition = position;
    m_lastContentSize = size;
    m_lastViewSize = view;
    if (onValueChanged)
        onValueChanged->Invoke(normalizedPosition());
}
