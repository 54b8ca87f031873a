#pragma once

#include "client/scene/stages/SceneBackGround.h"

namespace XGUI
{

/// Map behind a view. The player drags the camera over it, with a growing resistance beyond the limits, and inertia
/// afterwards. Entities' head displays can be shown on the map.
class X3DMapBackGround : public SceneBackGround
{
    REGISTERED(X3DMapBackGround)

public:
    X3DMapBackGround();

    Action<> onDarg;
    Action<Transform*> onPointerUp; ///< receives the object under the pointer
    Action<Transform*> onPointerDown;
    Action<> onCameraMoveFinish;

    float celerationRate = 10; ///< inertia, as a multiple of the last frame's movement
    Vector3 velocity{0};       ///< velocity of the inertia, along x

    /// Moves the camera to a position, which becomes the origin of drags.
    void SetCameraPosition(float x, float y, float z, bool isTween = true, float during = 0.5f);
    void SetCameraRotate(float x, float y, float z);
    void SetCameraLimit(float minX, float maxX, float minZ, float maxZ);

    void CreateHudTarget();
    void SetHudTargetPos(float x, float y, float z, int targetIndex);
    /// Shows the head display of the entity with that id and type there.
    void SetHudTargetBinding(int uid, int type, int targetIndex);

    void InitCamera() override;
    void OnDragBegin(Ref<PointerEvent> event);
    void OnDrag(Ref<PointerEvent> event);
    void OnDragEnd(Ref<PointerEvent> event);
    void OnPointerUp(Ref<PointerEvent> event) { TellHit(onPointerUp, event); }
    void OnPointerDown(Ref<PointerEvent> event) { TellHit(onPointerDown, event); }

protected:
    void LateUpdate() override;
    void OnDisable() override { ForgetFinger(); }
    void OnDestroy() override;
    void ListenToTouches() override;
    void PrepareScene(Transform&) override { CreateHudTarget(); }
    void LeaveScene() override;

private:
    /// Axis of the map.
    struct Axis
    {
        float least, most; ///< limits of the pivot
        float origin;
        float resistance; ///< pixels per unit

        bool Contains(float place) const { return place >= least && place <= most; }
        float Pushed(float place, float pixels) const;
        /// Returns the limit to which the pivot returns.
        float Returned(float place) const;
    };
    Axis alongX() const { return {m_dragLimitX_Min, m_dragLimitX_Max, oriPosition.x, 5}; }
    Axis alongZ() const { return {m_dragLimitZ_Min, m_dragLimitZ_Max, oriPosition.z, 8}; }
    Transform* pivot() const { return mmo_camera ? mmo_camera->Pivot() : nullptr; }
    Transform* HudTarget(int index) const;
    void MovePivot(float x, float y, float z);
    /// Target position of the pivot. Drags are added to it.
    Vector3 destination() const;
    void CameraMoved();
    void ForgetFinger(); ///< ends a drag whose end may never be reported
    void Glide(float seconds);

    float m_dragLimitX_Min = 10, m_dragLimitX_Max = 10;
    float m_dragLimitZ_Min = 5, m_dragLimitZ_Max = 5;
    Vector3 oriPosition{0};   ///< origin of the pivot
    Vector3 m_prePosition{0}; ///< position of the pivot in the last frame
    Vector3 m_goal{0};
    double m_goalTime = 0; ///< time of arrival
    float m_endDragX = 0;
    float m_draggingX = 0;       ///< movement of the pivot in the last thirtieth of a second of a drag
    std::optional<int> m_finger; ///< pointer that drags the map; others have to wait
    int maxHudCount = 6;
    std::vector<Ref<SceneObject>> hudTargets;
};

} // namespace XGUI
