#pragma once

#include "client/scene/stages/SceneBackGround.h"

namespace XGUI
{

/// A map behind a view. The player pushes the camera over it, against a growing resistance beyond its limits, and it
/// glides on. The heads of entities can stand on the map.
class X3DMapBackGround : public SceneBackGround
{
    REGISTERED(X3DMapBackGround)

public:
    X3DMapBackGround();

    Action<> onDarg;
    Action<Transform*> onPointerUp; ///< with what lies there
    Action<Transform*> onPointerDown;
    Action<> onCameraMoveFinish;

    float celerationRate = 10; ///< how far it glides: so many times the last frame's way
    Vector3 velocity{0};       ///< of the glide, along x

    /// Brings the camera to the place, from which pushes are measured then.
    void SetCameraPosition(float x, float y, float z, bool isTween = true, float during = 0.5f);
    void SetCameraRotate(float x, float y, float z);
    void SetCameraLimit(float minX, float maxX, float minZ, float maxZ);

    void CreateHudTarget();
    void SetHudTargetPos(float x, float y, float z, int targetIndex);
    /// The head of the entity with that id and type stands there.
    void SetHudTargetBinding(int uid, int type, int targetIndex);

    void InitCamera() override;
    void OnDragBegin(Ref<PointerEvent> event);
    void OnDrag(Ref<PointerEvent> event);
    void OnDragEnd(Ref<PointerEvent> event);
    void OnPointerUp(Ref<PointerEvent> event) { TellHit(onPointerUp, event); }
    void OnPointerDown(Ref<PointerEvent> event) { TellHit(onPointerDown, event); }

protected:
    void LateUpdate() override;
    void OnDestroy() override;
    void ListenToTouches() override;
    void PrepareScene(Transform&) override { CreateHudTarget(); }
    void LeaveScene() override;

private:
    /// One direction of the map.
    struct Axis
    {
        float least, most; ///< the limits of the pivot
        float origin;
        float resistance; ///< pixels a unit

        bool Contains(float place) const { return place >= least && place <= most; }
        float Pushed(float place, float pixels) const;
        /// The limit to which it goes back.
        float Returned(float place) const;
    };
    Axis alongX() const { return {m_dragLimitX_Min, m_dragLimitX_Max, oriPosition.x, 5}; }
    Axis alongZ() const { return {m_dragLimitZ_Min, m_dragLimitZ_Max, oriPosition.z, 8}; }
    Transform* pivot() const { return mmo_camera ? mmo_camera->Pivot() : nullptr; }
    Transform* HudTarget(int index) const;
    void MovePivot(float x, float y, float z);
    /// Where the pivot is on its way to. Pushes add up from there, however many of them there are.
    Vector3 destination() const;
    void CameraMoved();
    void Glide(float seconds);

    float m_dragLimitX_Min = 10, m_dragLimitX_Max = 10;
    float m_dragLimitZ_Min = 5, m_dragLimitZ_Max = 5;
    Vector3 oriPosition{0};   ///< that the pivot was brought to
    Vector3 m_prePosition{0}; ///< of the pivot in the last frame
    Vector3 m_goal{0};
    double m_goalTime = 0; ///< when it gets there
    float m_endDragX = 0;
    float m_draggingX = 0; ///< the pivot's way in the last thirtieth of a second of a drag
    bool m_Dragging = false;
    int maxHudCount = 6;
    std::vector<Ref<SceneObject>> hudTargets;
};

} // namespace XGUI
