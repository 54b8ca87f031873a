/*
 * Arranges the items of a list on an ellipse and turns them when the user drags sideways.
 * Dragging, coasting and snapping all go through Turn, which limits the angle, reports it and has
 * Calculate place the items. LateUpdate chooses what happens in a frame: it measures the speed
 * during a drag, lets the ring coast if m_Continuous is set, and otherwise turns it towards
 * m_TargetRadian, which comes from OnEndDrag or ScrollTo.
 */
#include "client/gui/lists/XScrollCircle.h"

#include "client/gui/lists/VirtualList.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/ScreenPoints.h"

using namespace XGUI;

REGISTER(XScrollCircle, UIElement)
{
    c.Field<&XScrollCircle::m_ListView>("m_ListView");
    c.Field<&XScrollCircle::m_Limited>("m_Limited");
    c.Field<&XScrollCircle::m_MaxLimitedRadian>("m_MaxLimitedRadian");
    c.Field<&XScrollCircle::m_MinLimitedRadian>("m_MinLimitedRadian");
    c.Field<&XScrollCircle::m_Continuous>("m_Continuous");
    c.Field<&XScrollCircle::m_Inertia>("m_Inertia");
    c.Field<&XScrollCircle::m_Restitution>("m_Restitution");
    c.Field<&XScrollCircle::m_RadianDeceleration>("m_RadianDeceleration");
    c.Constant("c_2PI", double(XScrollCircle::c_2PI));
    c.Field<&XScrollCircle::startRadian>("m_StartRadian", "startRadian");
    c.Field<&XScrollCircle::m_HorizontalAxisLength>("m_HorizontalAxisLength", Marks::Content);
    c.Field<&XScrollCircle::m_VerticalAxisLength>("m_VerticalAxisLength", Marks::Content);
    c.Field<&XScrollCircle::m_Radian>("m_Radian", Marks::Content);
    c.Property<&XScrollCircle::horizontalAxisLength, &XScrollCircle::setHorizontalAxisLength>(
        "horizontalAxisLength");
    c.Property<&XScrollCircle::verticalAxisLength, &XScrollCircle::setVerticalAxisLength>(
        "verticalAxisLength");
    c.Property<&XScrollCircle::radian, &XScrollCircle::setRadian>("radian");
    c.Property<&XScrollCircle::onRadianChanged>("onRadianChanged");
    c.Operation<&XScrollCircle::Calculate>("Calculate");
    c.Operation<&XScrollCircle::ScrollTo>("ScrollTo");
    c.Operation<&XScrollCircle::ScrollTo>("SetTargetRadian");
    c.Operation<&XScrollCircle::OnPotentialDrag>("OnPotentialDrag");
    c.Operation<&XScrollCircle::OnBeginDrag>("OnBeginDrag");
    c.Operation<&XScrollCircle::OnDrag>("OnDrag");
    c.Operation<&XScrollCircle::OnEndDrag>("OnEndDrag");
}

namespace
{
constexpr float c_degree = 0.017453292f;

/// Shortest signed distance between two angles.
float Between(float from, float to)
{
    // The result is between minus and plus half a turn: from 6.2 to 0.1 it is about 0.18, not
    // -6.1.
    return std::remainder(to - from, XScrollCircle::c_2PI);
}
} // namespace

void XScrollCircle::setHorizontalAxisLength(float length)
{
    m_HorizontalAxisLength = length;
    Calculate();
}

void XScrollCircle::setVerticalAxisLength(float length)
{
    m_VerticalAxisLength = length;
    Calculate();
}

// Only stores the angle. It ignores the limits, raises no event and moves no item until Calculate
// is called.
void XScrollCircle::setRadian(float radian)
{
    m_PreviousRadian = m_Radian;
    m_Radian = Repeat(radian, c_2PI);
}

void XScrollCircle::Calculate()
{
    if (!m_ListView || m_HorizontalAxisLength <= 0 || m_VerticalAxisLength <= 0)
        return;
    const int count = m_ListView->dataCount();
    for (const auto& [index, item] : m_ListView->listItems())
    {
        // For four items and no rotation, index 0 is at (0, half the vertical length) and index 1
        // at (half the horizontal length, 0). With a count of 0 the angle is meaningless, but the
        // check below then skips the item.
        const float angle =
            c_2PI / static_cast<float>(count) * static_cast<float>(index) + m_Radian + startRadian;
        if (index < count && item->transform())
            item->transform()->setAnchoredPosition(Vector2(m_HorizontalAxisLength, m_VerticalAxisLength) /
                                                   2.0f * Vector2(std::sin(angle), std::cos(angle)));
    }
}

float XScrollCircle::Limited(float radian) const
{
    // Limits first and wraps afterwards, so a maximum of a full turn gives 0.
    return Repeat(std::min(std::max(radian, m_MinLimitedRadian), m_MaxLimitedRadian), c_2PI);
}

// The stored angle is wrapped, but the limits may reach beyond a full turn. With limits 5 and 7,
// an angle of 0.5 is 4.5 below the range, while 0.5 plus a turn is 6.78 and inside it, so that is
// returned.
float XScrollCircle::NearLimits(float radian) const
{
    const float below = m_MinLimitedRadian - radian, above = radian + c_2PI - m_MaxLimitedRadian;
    return below > 0 && above < below ? radian + c_2PI : radian;
}

void XScrollCircle::Turn(float radian)
{
    m_Radian = Limited(radian);
    // Listeners get the new angle before the items have moved.
    if (m_OnRadianChanged)
        m_OnRadianChanged->Invoke(m_Radian);
    Calculate();
}

// Only sets the goal. LateUpdate turns the ring, and it looks at the goal only when there is no
// drag and m_Continuous is off.
void XScrollCircle::ScrollTo(float target)
{
    m_RadianVelocity = c_2PI / 2;
    m_TargetRadian = target;
}

bool XScrollCircle::ToLocal(const PointerEvent& event, float& x) const
{
    Vector2 local;
    if (!ScreenPoints::ToLocal(*rectTransform(), event.position, event.pressCamera(), local))
        return false;
    x = local.x;
    return true;
}

void XScrollCircle::OnPotentialDrag(PointerEvent& event)
{
    // A press stops a coasting ring, even if no drag follows.
    if (event.button == PointerEvent::Left)
        m_RadianVelocity = 0;
}

void XScrollCircle::OnBeginDrag(PointerEvent& event)
{
    if (event.button != PointerEvent::Left || !isActiveAndEnabled())
        return;
    ToLocal(event, m_PointerStartLocalCursor);
    m_Dragging = true;
    m_TargetRadian.reset();
    m_PreviousRadian = m_Radian;
    m_StartDragRadian = NearLimits(m_Radian); // before its first rotation, the ring may be outside the limits
}

void XScrollCircle::OnDrag(PointerEvent& event)
{
    float x;
    const float radius = std::max(m_HorizontalAxisLength, m_VerticalAxisLength) / 2;
    // Moving the pointer by one radius turns the ring by one radian: with lengths 400 and 200, 100
    // units to the right give -0.5. It is computed from the start of the drag, so returning there
    // restores the angle even after a limit was hit.
    if (m_Dragging && isActiveAndEnabled() && radius > 0 && ToLocal(event, x))
        Turn(m_StartDragRadian - (x - m_PointerStartLocalCursor) / radius);
}

void XScrollCircle::OnEndDrag(PointerEvent& event)
{
    float x = 0;
    if (event.button != PointerEvent::Left || !m_Dragging || (!m_Continuous && !ToLocal(event, x)))
        return;
    m_Dragging = false;
    // The swipe may have started and ended in this frame.
    const auto seconds = static_cast<float>(Clock::unscaledDeltaTime());
    if (m_Continuous && seconds > 0 && m_Radian != m_PreviousRadian)
        MeasureSpeed(seconds);
    const int count = m_ListView ? m_ListView->dataCount() : 0;
    if (m_Continuous || count <= 0)
        return;
    const float step = c_2PI / static_cast<float>(count);
    // m_Restitution is the part of a step that a drag must exceed to reach the next item. With
    // 0.3, a drag to the right from step 3 to 2.8 gives floor(3.1) = 3 and goes back, while one to
    // 2.6 gives floor(2.9) = 2 and goes on.
    const float steps = x >= m_PointerStartLocalCursor ? std::floor(m_Radian / step + m_Restitution)
                                                       : std::ceil(m_Radian / step - m_Restitution);
    const float target = NearLimits(Repeat(step * steps, c_2PI));
    m_TargetRadian = std::min(std::max(target, m_MinLimitedRadian), m_MaxLimitedRadian);
}

void XScrollCircle::LateUpdate()
{
    const auto seconds = static_cast<float>(Clock::unscaledDeltaTime());
    // MeasureSpeed divides by this time.
    if (seconds <= 0)
        return;
    if (m_Dragging)
        MeasureSpeed(seconds);
    else if (m_Continuous)
        TurnOn(seconds);
    else if (m_TargetRadian)
        TurnToTarget(seconds);
}

void XScrollCircle::MeasureSpeed(float seconds)
{
    // Compared to the last frame, so that a resting finger slows the ring down.
    const float speed = Between(std::exchange(m_PreviousRadian, m_Radian), m_Radian) / seconds;
    // After a change of direction, the old speed must not slow the new one.
    if (m_RadianVelocity * speed < 0)
        m_RadianVelocity = 0;
    // A frame of 0.02 seconds takes over 20 percent of the new speed, one of 0.1 seconds or more
    // all of it.
    m_RadianVelocity = Lerp(m_RadianVelocity, speed, Clamp01(10 * seconds));
}

void XScrollCircle::TurnOn(float seconds)
{
    if (std::abs(m_RadianVelocity) < c_degree)
        return;
    // m_RadianDeceleration is the part of the speed left after one second, whatever the frame
    // rate: 0.1 leaves about 0.32 after half a second.
    m_RadianVelocity = m_Inertia ? m_RadianVelocity * std::pow(m_RadianDeceleration, seconds) : 0;
    // The decay alone would never reach zero, so the ring stops below five degrees per second.
    if (std::abs(m_RadianVelocity) < 5 * c_degree)
        m_RadianVelocity = 0;
    Turn(m_Radian + seconds * m_RadianVelocity);
}

// Takes the shorter way unless only the longer one stays within the limits. With limits 0 and 6,
// going from 0.5 to 5.5 would take -1.28 and pass below 0, so the result is 5. The small tolerance
// absorbs rounding at the limits.
float XScrollCircle::WayTo(float target) const
{
    constexpr float c_hair = 0.001f;
    auto isAllowed = [this](float radian)
    { return radian > m_MinLimitedRadian - c_hair && radian < m_MaxLimitedRadian + c_hair; };
    const float shorter = Between(m_Radian, target), end = Repeat(target, c_2PI);
    return isAllowed(end) && !isAllowed(m_Radian + shorter) ? end - m_Radian : shorter;
}

void XScrollCircle::TurnToTarget(float seconds)
{
    const float before = m_Radian, way = WayTo(*m_TargetRadian);
    if (std::abs(way) < c_degree)
        return m_TargetRadian.reset();
    // The goal is given relative to the current angle and may lie beyond a full turn, so that the
    // ring can pass zero without turning back; Turn wraps the result.
    Turn(SmoothDamp(m_Radian, m_Radian + way, m_RadianVelocity, 0.1f, seconds));
    // Stops at a limit.
    if (m_Radian == before)
        m_TargetRadian.reset();
}

void XScrollCircle::OnDisable()
{
    UIElement::OnDisable();
    // m_TargetRadian is kept, so an unfinished turn can go on once the component is enabled again.
    m_Dragging = false;
    m_RadianVelocity = 0;
}

void XScrollCircle::OnDestroy()
{
    UIElement::OnDestroy();
    m_OnRadianChanged->RemoveAllListeners();
    m_OnRadianChanged = nullptr;
}
