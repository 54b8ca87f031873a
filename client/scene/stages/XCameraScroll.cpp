/*
 * Moves a camera root over a plane in answer to drags, requested scrolls and leftover speed. Drag
 * events shift the root at once through CalculateOffset and MoveCamera, while LateUpdate measures
 * the speed of the drag and lets the root glide on after its end. In Follow, a running scroll goes
 * before both until it arrives. These steps share velocity and _prevPosition, which Rest resets
 * when earlier movement must no longer count.
 */
#include "client/scene/stages/XCameraScroll.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/ui/PointerEvent.h"

using namespace XGUI;

namespace
{
/// Returns the side of the line from `from` to `to` on which the point lies.
float GetCross(Vector2 from, Vector2 to, Vector2 point)
{
    // The result is positive to the right of the direction of travel when y points up, and 0 on
    // the line: from (0, 0) to (0, 1), the point (1, 0) gives 1 and (-1, 0) gives -1.
    return (to.y - from.y) * (point.x - from.x) - (to.x - from.x) * (point.y - from.y);
}

bool IsInRect(Vector2 a, Vector2 b, Vector2 c, Vector2 d, Vector2 point)
{
    // The corners don't follow each other around the shape: d lies opposite a, as in (0, 0), (0,
    // 1), (1, 0), (1, 1). Opposite edges run in opposite directions, which puts the inside on the
    // positive side of all four. Points on an edge count as inside.
    return GetCross(a, b, point) >= 0 && GetCross(d, c, point) >= 0 && GetCross(c, a, point) >= 0 &&
           GetCross(b, d, point) >= 0;
}

/// Limits a value. The bounds are the largest and smallest x, then the same for the other axis.
Vector2 GetClosestPoint(Vector4 bounds, Vector2 point)
{
    return {std::max(std::min(point.x, bounds.x), bounds.y), std::max(std::min(point.y, bounds.z), bounds.w)};
}
} // namespace

REGISTER(XCameraScroll, Component)
{
    c.Interface<XIEvent>();
    c.Field<&XCameraScroll::_cameraRoot>("_cameraRoot", Marks::Content);
    c.Field<&XCameraScroll::_camera>("_camera", Marks::Content);
    c.Property<&XCameraScroll::cameraRoot, &XCameraScroll::setCameraRoot>("cameraRoot");
    c.Property<&XCameraScroll::camera, &XCameraScroll::setCamera>("camera");
    c.Property<&XCameraScroll::cameraPlane>("cameraPlane");
    c.Property<&XCameraScroll::onCameraMove>("onCameraMove");
    c.Property<&XCameraScroll::onBeginDrag>("onBeginDrag");
    c.Property<&XCameraScroll::onEndDrag>("onEndDrag");
    c.Property<&XCameraScroll::dragging>("dragging");
    c.Field<&XCameraScroll::enableDrag>("enableDrag");
    c.Field<&XCameraScroll::inertia>("inertia");
    c.Field<&XCameraScroll::decelerationRate>("decelerationRate");
    c.Field<&XCameraScroll::scrollSensitivity>("scrollSensitivity");
    c.Field<&XCameraScroll::dragBound>("dragBound");
    c.Field<&XCameraScroll::radius>("radius");
    c.Field<&XCameraScroll::angle>("angle");
    c.Operation<&XCameraScroll::ScrollToPosition>("ScrollToPosition");
    c.Operation<&XCameraScroll::CalculateOffset>("CalculateOffset");
    c.Operation<&XCameraScroll::MoveCamera>("MoveCamera");
    // Members that scripts call on the component
    using Scroll = XCameraScroll;
    c.Operation<[](Scroll&, float x1, float y1, float x2, float y2, float x3, float y3, float x4, float y4,
                   float x, float y) {
        return IsInRect({x1, y1}, {x2, y2}, {x3, y3}, {x4, y4}, {x, y});
    }>("IsInRect");
    c.Operation<[](Scroll&, float x0, float y0, float x1, float y1, float x2, float y2) {
        return GetCross({x0, y0}, {x1, y1}, {x2, y2});
    }>("GetCross");
    c.Operation<[](Scroll&, float minX, float maxX, float minY, float maxY, float x, float y) {
        return GetClosestPoint({minX, maxX, minY, maxY}, {x, y});
    }>("GetClosestPoint");
    c.Operation<&XCameraScroll::OnBeginDrag>("OnBeginDrag");
    c.Operation<&XCameraScroll::OnDrag>("OnDrag");
    c.Operation<&XCameraScroll::OnEndDrag>("OnEndDrag");
    c.Operation<&XCameraScroll::ClearEvent>("ClearEvent");
}

static void Tell(const Ref<Event<>>& event)
{
    if (event)
        event->Invoke();
}

void XCameraScroll::setCamera(Ref<Camera> camera)
{
    _camera = std::move(camera);
    // A movement of zero takes the frustum from the new camera and tells the listeners, without
    // waiting for a drag.
    MoveCamera({0, 0});
}

void XCameraScroll::ClearEvent()
{
    Drop(_onCameraMove);
    Drop(_onBeginDrag);
    Drop(_onEndDrag);
}

Vector2 XCameraScroll::place() const
{
    const Vector3 position = _cameraRoot->localPosition();
    return {position.x, position.z};
}

Vector2 XCameraScroll::Clamped(Vector2 place) const
{
    return GetClosestPoint(dragBound, place);
}

Vector2 XCameraScroll::CalculateOffset(Vector2 delta) const
{
    // With x limited to -10 and 10, a root at 8 that is asked to move by 5 gets 2. A root at 12
    // gets -2 even for a movement of 0, which Follow uses to bring it back.
    return _cameraRoot ? Clamped(place() + delta) - place() : Vector2(0);
}

// The offset isn't limited here, so callers that must stay within dragBound pass it through
// CalculateOffset first.
void XCameraScroll::MoveCamera(Vector2 offset)
{
    if (_camera)
        _cameraplane = _camera->frustum();
    if (_cameraRoot)
        _cameraRoot->setLocalPosition(_cameraRoot->localPosition() + Vector3(offset.x, 0, offset.y));
    Tell(_onCameraMove);
}

void XCameraScroll::ScrollToPosition(Vector2 value, float smoothTime)
{
    if (!_cameraRoot)
        return;
    _smoothTime = smoothTime;
    _scrollToing = true;
    _scrollTo = Clamped(value);
}

void XCameraScroll::Rest()
{
    velocity = Vector2(0);
    _prevPosition = place();
}

void XCameraScroll::OnBeginDrag(PointerEvent&)
{
    if (!_cameraRoot || !enableDrag)
        return;
    Rest();
    Tell(_onBeginDrag);
}

void XCameraScroll::OnDrag(PointerEvent& event)
{
    if (!_cameraRoot || !enableDrag)
        return;
    _dragging = true;
    MoveCamera(CalculateOffset(event.delta / 10.0f * scrollSensitivity));
}

void XCameraScroll::OnEndDrag(PointerEvent&)
{
    // A quick swipe may have only this frame.
    const auto seconds = static_cast<float>(Clock::unscaledDeltaTime());
    // If the position hasn't changed since the last measurement, measuring again would only pull
    // the speed towards 0.
    if (_dragging && _cameraRoot && enableDrag && seconds > 0 && place() != _prevPosition)
        MeasureVelocity(seconds);
    _dragging = false;
    Tell(_onEndDrag);
}

void XCameraScroll::LateUpdate()
{
    if (!_cameraRoot)
        return;
    const auto seconds = static_cast<float>(Clock::unscaledDeltaTime());
    // Rest holds the speed at 0 while dragging is disabled, but _scrollToing stays set, so an
    // unfinished scroll goes on once enableDrag is true again.
    if (!enableDrag)
        Rest();
    else if (seconds > 0)
        Follow(seconds);
}

void XCameraScroll::MeasureVelocity(float seconds)
{
    const Vector2 way = place() - std::exchange(_prevPosition, place());
    // Blending keeps one uneven frame from setting the speed. In a frame of 0.05 seconds, a way of
    // 1 means 20 units per second with a weight of 0.1, which raises a speed of 0 to 2. From half
    // a second on, the new value counts fully.
    if (inertia)
        velocity = glm::mix(velocity, way / seconds, Clamp01(2 * seconds));
}

void XCameraScroll::Follow(float seconds)
{
    const Vector2 from = place();
    if (_scrollToing)
    {
        MoveCamera(SmoothDamp(from, _scrollTo, velocity, _smoothTime, seconds) - from);
        // Listeners run inside MoveCamera and may replace the root, so it is tested again. Rest
        // then drops the remaining speed, which would otherwise turn into inertia.
        if (_cameraRoot && glm::distance(place(), _scrollTo) < 0.1f)
        {
            _scrollToing = false;
            Rest();
        }
        return;
    }
    if (_dragging)
        MeasureVelocity(seconds);
    else if (!NearlyEqual(velocity, Vector2(0)) || !NearlyEqual(CalculateOffset({0, 0}), Vector2(0)))
    {
        for (float& speed : {std::ref(velocity.x), std::ref(velocity.y)})
        {
            // The power makes the decay independent of the frame rate: at the default of 0.135, a
            // speed of 20 falls to 2.7 after a second, in however many steps. Below 2 it becomes
            // 0, which ends the glide.
            speed *= std::pow(decelerationRate, seconds);
            if (!inertia || std::abs(speed) < 2)
                speed = 0;
        }
        MoveCamera(CalculateOffset(velocity * seconds));
    }
    if (_cameraRoot)
        _prevPosition = place();
}
