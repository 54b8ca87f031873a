/*
 * Lets one finger drag the pivot of the camera rig over a map, and glides on along x after the
 * release. Drag events compute a goal with Axis and pass it to MovePivot, which moves the pivot
 * there over a short time. Meanwhile LateUpdate measures the pivot's speed, and after the release
 * it carries the movement on. InitCamera wires the touches and announces the camera to SceneHeads;
 * LeaveScene withdraws it and clears the drag. Most steps do nothing without a pivot, since
 * touches can arrive while no scene is open.
 */
#include "client/scene/stages/X3DMapBackGround.h"

#include "client/gui/touch/XTouchClick.h"
#include "client/gui/touch/XTouchDrag.h"
#include "client/scene/stages/SceneHeads.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"

using namespace XGUI;

REGISTER(X3DMapBackGround, SceneBackGround)
{
    c.Field<&X3DMapBackGround::m_dragLimitX_Min>("m_dragLimitX_Min", Marks::Content);
    c.Field<&X3DMapBackGround::m_dragLimitX_Max>("m_dragLimitX_Max", Marks::Content);
    c.Field<&X3DMapBackGround::m_dragLimitZ_Min>("m_dragLimitZ_Min", Marks::Content);
    c.Field<&X3DMapBackGround::m_dragLimitZ_Max>("m_dragLimitZ_Max", Marks::Content);
    c.Field<&X3DMapBackGround::maxHudCount>("maxHudCount");
    c.Field<&X3DMapBackGround::celerationRate>("m_CelerationRate", "celerationRate");
    c.Field<&X3DMapBackGround::velocity>("m_Velocity", "velocity");
    c.Callback<&X3DMapBackGround::onDarg>("onDarg");
    c.Callback<&X3DMapBackGround::onPointerUp>("onPointerUp");
    c.Callback<&X3DMapBackGround::onPointerDown>("onPointerDown");
    c.Callback<&X3DMapBackGround::onCameraMoveFinish>("onCameraMoveFinish");
    c.Operation<&X3DMapBackGround::Open>("Open");
    c.Operation<&X3DMapBackGround::Close>("Close");
    // Repeats the default arguments of the header, which a member pointer does not carry. Change
    // both together.
    c.Operation<&X3DMapBackGround::SetCameraPosition>("SetCameraPosition", {true, 0.5});
    c.Operation<&X3DMapBackGround::SetCameraRotate>("SetCameraRotate");
    c.Operation<&X3DMapBackGround::SetCameraLimit>("SetCameraLimit");
    c.Operation<&X3DMapBackGround::SetHudTargetPos>("SetHudTargetPos");
    c.Operation<&X3DMapBackGround::SetHudTargetBinding>("SetHudTargetBinding");
    c.Operation<&X3DMapBackGround::SetRotateEnable>("SetRotateEnable");
    c.Operation<&X3DMapBackGround::CheckRenderer>("CheckMapRenderer");
    c.Operation<&X3DMapBackGround::InitScene>("InitScene");
    c.Operation<&X3DMapBackGround::CreateCamera>("CreateCamera");
    c.Operation<&X3DMapBackGround::CreateHudTarget>("CreateHudTarget");
    c.Operation<&X3DMapBackGround::InitCamera>("InitSceneCamera");
    c.Operation<&X3DMapBackGround::OnDragBegin>("OnDragBegin");
    c.Operation<&X3DMapBackGround::OnDrag>("OnDrag");
    c.Operation<&X3DMapBackGround::OnDragEnd>("OnDragEnd");
    c.Operation<&X3DMapBackGround::OnPointerUp>("OnPointerUp");
    c.Operation<&X3DMapBackGround::OnPointerDown>("OnPointerDown");
}

X3DMapBackGround::X3DMapBackGround() : SceneBackGround("X3DMapRenderer", "ui_ditu.prefab", "Scene", 1) {}

// CheckRenderer calls this only if touchClick exists, so it is not tested here.
void X3DMapBackGround::ListenToTouches()
{
    touchClick->onPointerUp = {this, &X3DMapBackGround::OnPointerUp};
    touchClick->onPointerDown = {this, &X3DMapBackGround::OnPointerDown};
}

void X3DMapBackGround::InitCamera()
{
    if (!camera() || !pivot())
        return;
    MMOCamera& rig = *mmo_camera;
    rig.sceneObject()->SetActive(true);
    ServeView(0);
    // Also sets the origin of drags. With the default arguments the pivot takes half a second to
    // get there, so onCameraMoveFinish follows after loadFinish.
    SetCameraPosition(0, 50, -25);
    SetCameraRotate(7, 48, 15);
    camera()->setEnabled(true);
    camera()->transform()->SetLocal(cameraPos, c_identity, camera()->transform()->localScale());
    rig.transform()->SetLocal(c_zero, c_identity, rig.transform()->localScale());
    if (birthTrans)
        birthTrans->setLocalScale(c_one);
    rig.m_Target = birthTrans;
    if (touchDrag)
    {
        touchDrag->onDragBegin = {this, &X3DMapBackGround::OnDragBegin};
        touchDrag->onDrag = {this, &X3DMapBackGround::OnDrag};
        touchDrag->onDragEnd = {this, &X3DMapBackGround::OnDragEnd};
    }
    // After the camera is placed and enabled, as the listeners receive it at once.
    SceneHeads::Open(camera());
    SetRotateEnable(true);
}

void X3DMapBackGround::LeaveScene()
{
    // Dropped with each closing, so a listener has to be set again for the next opening.
    onCameraMoveFinish = nullptr;
    SceneHeads::Close(camera());
    for (const Ref<SceneObject>& target : std::exchange(hudTargets, {}))
        Destroy(target);
    ForgetFinger();
}

// OnDrag disables the click area and OnDragEnd enables it again. This stands in for OnDragEnd when
// the drag is cut short, or clicks would stay off.
void X3DMapBackGround::ForgetFinger()
{
    m_finger.reset();
    if (touchClick)
        touchClick->setEnabled(true);
}

void X3DMapBackGround::SetCameraPosition(float x, float y, float z, bool isTween, float during)
{
    velocity = c_zero;
    oriPosition = {x, y, z};
    // Invalidates the goal of an earlier drag, so that destination() reads the pivot itself.
    // Without a pivot only the origin is kept, and onCameraMoveFinish is not called.
    m_goalTime = 0;
    if (!pivot())
        return;
    Tweens::Kill(pivot(), TweenedProperty::Position);
    if (isTween)
        Tweens::LocalPosition(*pivot(), oriPosition, during)->onComplete = {this,
                                                                            &X3DMapBackGround::CameraMoved};
    else
    {
        pivot()->setLocalPosition(oriPosition);
        CameraMoved();
    }
}

void X3DMapBackGround::CameraMoved()
{
    onCameraMoveFinish();
}

void X3DMapBackGround::SetCameraRotate(float x, float y, float z)
{
    if (mmo_camera)
        mmo_camera->SetControllValues(x, y, z);
}

void X3DMapBackGround::SetCameraLimit(float minX, float maxX, float minZ, float maxZ)
{
    m_dragLimitX_Min = minX;
    m_dragLimitX_Max = maxX;
    m_dragLimitZ_Min = minZ;
    m_dragLimitZ_Max = maxZ;
}

void X3DMapBackGround::CreateHudTarget()
{
    for (const Ref<SceneObject>& target : std::exchange(hudTargets, {}))
        Destroy(target);
    // Bounds maxHudCount, which is a registered field and can be set to any number. Zero or less
    // creates no targets.
    constexpr int c_most = 1000;
    for (int i = 0; i < std::min(maxHudCount, c_most) && scene(); ++i)
        hudTargets.emplace_back(SceneObject::Make("map_hud_" + std::to_string(i), scene()->transform()));
}

Transform* X3DMapBackGround::HudTarget(int index) const
{
    // An index in range is not enough, as the object it refers to may be gone.
    const bool isThere = index >= 0 && index < std::ssize(hudTargets) && hudTargets[index];
    return isThere ? hudTargets[index]->transform() : nullptr;
}

void X3DMapBackGround::SetHudTargetPos(float x, float y, float z, int targetIndex)
{
    if (Transform* target = HudTarget(targetIndex))
        target->setLocalPosition({x, y, z});
}

void X3DMapBackGround::SetHudTargetBinding(int uid, int type, int targetIndex)
{
    if (Transform* target = HudTarget(targetIndex))
        SceneHeads::onTarget.Raise(uid, type, target);
}

// Returns where a drag by that many pixels takes the pivot. With limits -10 to 10, origin 0 and
// resistance 5, at place 12: -20 pixels lead outwards, so the divisor is 5 + 5 * 12 = 65 and the
// result about 12.3. 20 pixels lead back at the plain resistance, to 12 - 4 = 8. From 16, more
// than 5 beyond the limit, only the way back moves it.
float X3DMapBackGround::Axis::Pushed(float place, float pixels) const
{
    constexpr float c_elastic = 5;
    const bool isBack = pixels * (origin - place) < 0;
    if (!isBack && (place < least - c_elastic || place > most + c_elastic))
        return place;
    const float more = isBack || Contains(place) ? 0 : 5 * std::abs(origin - place);
    return place - pixels / (resistance + more);
}

float X3DMapBackGround::Axis::Returned(float place) const
{
    // The side of the origin decides, not the nearer limit: with limits -10 to 10 and origin 0, 12
    // returns to 10 and -12 to -10.
    return Contains(place) ? place : place <= origin ? least : most;
}

// Shared by the goal's time and the movement itself, so that destination() switches to the real
// position when the move ends.
static constexpr float c_moveTime = 0.5f;

// Callers check pivot() first, since the rig is used here without a test.
void X3DMapBackGround::MovePivot(float x, float y, float z)
{
    m_goal = {x, y, z};
    m_goalTime = Clock::gameTime() + c_moveTime;
    mmo_camera->SetPivot(x, y, z, true, c_moveTime);
}

Vector3 X3DMapBackGround::destination() const
{
    // Adding to the goal keeps quick drags from losing the way not yet travelled. With the goal at
    // x 10 and the pivot at 4, -5 pixels within the limits lead to 11 rather than 5.
    return Clock::HasCome(m_goalTime) ? pivot()->localPosition() : m_goal;
}

void X3DMapBackGround::OnDragBegin(Ref<PointerEvent> event)
{
    if (event && !m_finger)
        m_finger = event->pointerId;
}

void X3DMapBackGround::OnDrag(Ref<PointerEvent> event)
{
    // An empty m_finger differs from every id, so a drag that was forgotten or never begun is
    // ignored.
    if (!event || m_finger != event->pointerId || !pivot())
        return;
    if (touchClick)
        touchClick->setEnabled(false); // the release is not a click
    const Vector3 place = destination();
    const Vector2 way = WayOf(*event);
    // The height stays that of the origin; vertical movement on the screen becomes movement along
    // z.
    MovePivot(alongX().Pushed(place.x, way.x), oriPosition.y, alongZ().Pushed(place.z, way.y));
    onDarg();
}

void X3DMapBackGround::OnDragEnd(Ref<PointerEvent> event)
{
    if (!event || m_finger != event->pointerId)
        return;
    // Released before the pivot is checked, so that a drag that ends without a scene does not
    // block the next finger.
    m_finger.reset();
    if (touchClick)
        touchClick->setEnabled(true);
    if (!pivot())
        return;
    const Vector3 place = destination();
    MovePivot(alongX().Returned(place.x), oriPosition.y, alongZ().Returned(place.z));
    // Takes the place before its return to the limits, as the start of the glide in Glide.
    m_endDragX = place.x;
    // Beyond a limit on either axis the return takes precedence, and inertia would pull against
    // it.
    if (!alongX().Contains(place.x) || !alongZ().Contains(place.z))
        velocity = c_zero;
}

void X3DMapBackGround::LateUpdate()
{
    if (!pivot())
        return;
    // Glide divides by the frame's time, so a frame without time is skipped.
    if (const auto seconds = static_cast<float>(Clock::unscaledDeltaTime()); seconds > 0)
        Glide(seconds);
    // After Glide, which compares the pivot with its position in the frame before.
    m_prePosition = pivot()->localPosition();
}

void X3DMapBackGround::Glide(float seconds)
{
    const Vector3 place = pivot()->localPosition();
    if (m_finger)
    {
        const float way = place.x - m_prePosition.x;
        // Approaches the measured speed by a share of 10 * seconds, about a sixth at 60 frames a
        // second, so one uneven frame does not set the inertia.
        velocity.x = Lerp(velocity.x, way / seconds, 10 * seconds);
        m_draggingX = std::abs(way) / seconds / 30;
    }
    else if (velocity.x != 0)
    {
        // A last movement of 0.2 units in 1/60 s gives an m_draggingX of 0.4, and a celerationRate
        // of 10 then aims 4 units beyond the point of release.
        const float goal = m_endDragX + std::copysign(m_draggingX * celerationRate, velocity.x);
        // SmoothDamp updates velocity.x while it nears the goal, which is first brought within the
        // limits. Below a speed of 1 the glide ends.
        const float x = SmoothDamp(place.x, std::max(std::min(goal, m_dragLimitX_Max), m_dragLimitX_Min),
                                   velocity.x, 0.1f, seconds);
        if (std::abs(velocity.x) < 1)
            velocity.x = 0;
        // Passes on the goal along z, so that the pivot still completes the last drag on that
        // axis.
        MovePivot(x, place.y, destination().z);
    }
}

void X3DMapBackGround::OnDestroy()
{
    // Closes the scene first, and LeaveScene drops onCameraMoveFinish on that way, so it is not
    // among the callbacks below.
    SceneBackGround::OnDestroy();
    onDarg = nullptr;
    onPointerUp = nullptr;
    onPointerDown = nullptr;
}
