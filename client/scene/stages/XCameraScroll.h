#pragma once

#include "client/gui/base/XIEvent.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/OneFinger.h"

namespace XGUI
{

/// Drags a camera over a flat scene behind the interface, such as a map, within bounds.
class XCameraScroll : public Component,
                      public XIEvent,
                      public BeginDragHandler,
                      public EndDragHandler,
                      public DragHandler,
                      public OneFinger
{
    REGISTERED(XCameraScroll)

public:
    /// Transform that is moved along x and z of its parent.
    Transform* cameraRoot() const { return _cameraRoot; }
    void setCameraRoot(Ref<Transform> root) { _cameraRoot = std::move(root); }
    Camera* camera() const { return _camera; }
    void setCamera(Ref<Camera> camera);
    /// Passes the visible area to listeners of the movement.
    const Frustum& cameraPlane() const { return _cameraplane; }

    Event<>* onCameraMove() const { return _onCameraMove; }
    Event<>* onBeginDrag() const { return _onBeginDrag; }
    Event<>* onEndDrag() const { return _onEndDrag; }
    void ClearEvent() override;

    bool enableDrag = true;          ///< false stops all movement
    bool inertia = true;             ///< continues after a drag
    float decelerationRate = 0.135f; ///< fraction of the velocity that is left after a second
    float scrollSensitivity = 1;
    Vector4 dragBound{0}; ///< largest and smallest x, largest and smallest z
    bool dragging() const { return _dragging; }

    // Used for head displays in the scene: those outside this sector are hidden
    float radius = 0;
    float angle = 0;

    /// Moves to x and z, or to the nearest position within the bounds.
    void ScrollToPosition(Vector2 value, float smoothTime);
    /// Limits a movement so that the root stays within the bounds.
    Vector2 CalculateOffset(Vector2 delta) const;
    void MoveCamera(Vector2 offset);

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

protected:
    void LateUpdate() override;

private:
    Vector2 place() const;
    Vector2 Clamped(Vector2 place) const;
    void MeasureVelocity(float seconds);
    /// Updates a scroll, the inertia, or the speed of a drag.
    void Follow(float seconds);
    /// Stops the movement at the present position.
    void Rest();

    Ref<Transform> _cameraRoot;
    Ref<Camera> _camera;
    Frustum _cameraplane;
    Ref<Event<>> _onCameraMove = New<Event<>>();
    Ref<Event<>> _onBeginDrag = New<Event<>>();
    Ref<Event<>> _onEndDrag = New<Event<>>();
    float _smoothTime = 0;
    bool _scrollToing = false;
    Vector2 _scrollTo{0};
    Vector2 velocity{0}; ///< units per second
    Vector2 _prevPosition{0};
    bool _dragging = false;
};

} // namespace XGUI
