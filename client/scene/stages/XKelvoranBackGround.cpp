/*
 * Opens a scene by flying the camera rig to its place, and hands control to the player when it
 * arrives. InitCamera sets the start pose and starts two tweens; the end of the rotation calls
 * Landed, which attaches OnDrag to the touches. LeaveScene detaches it again. Clicks are connected
 * separately in ListenToTouches and report through onClick.
 */
#include "client/scene/stages/XKelvoranBackGround.h"

#include "client/gui/touch/XTouchClick.h"
#include "client/gui/touch/XTouchDrag.h"
#include "client/scene/look/CameraNotFog.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"

using namespace XGUI;

REGISTER(XKelvoranBackGround, SceneBackGround)
{
    c.Field<&XKelvoranBackGround::startLocalPosition>("startLocalPosition");
    c.Field<&XKelvoranBackGround::endLocalPosition>("endLocalPosition");
    c.Field<&XKelvoranBackGround::startRoate>("startRoate");
    c.Field<&XKelvoranBackGround::endRotate>("endRotate");
    c.Field<&XKelvoranBackGround::animTime>("animTime");
    c.Field<&XKelvoranBackGround::CarmerLocalPosition>("CarmerLocalPosition");
    c.Field<&XKelvoranBackGround::followTarget>("followTarget");
    c.Callback<&XKelvoranBackGround::onClick>("onClick");
    // Scripts use these strings, some of which differ from the method names, so renaming a method
    // must leave its string alone.
    c.Operation<&XKelvoranBackGround::Open>("open");
    c.Operation<&XKelvoranBackGround::Close>("close");
    c.Operation<&XKelvoranBackGround::SetCameraPos>("SetCameraPos");
    c.Operation<&XKelvoranBackGround::SetRotateEnable>("rotate_camera");
    c.Operation<&XKelvoranBackGround::InitScene>("init_scene");
    c.Operation<&XKelvoranBackGround::CreateCamera>("create_camera");
    c.Operation<&XKelvoranBackGround::InitCamera>("init_scamera");
    c.Operation<&XKelvoranBackGround::OnDrag>("OnDrag");
    c.Operation<&XKelvoranBackGround::RayCast>("RayCast");
}

XKelvoranBackGround::XKelvoranBackGround()
    : SceneBackGround("XKelvoranRenderer", "ui_kelvoranbeijing.prefab", "avatar_pos", 1.1f)
{
}

void XKelvoranBackGround::ListenToTouches()
{
    touchClick->onClick = {this, &XKelvoranBackGround::RayCast};
}

void XKelvoranBackGround::CameraMade(Camera& camera)
{
    camera.AddComponent<CameraNotFog>();
}

void XKelvoranBackGround::InitCamera()
{
    if (!camera())
        return;
    MMOCamera& rig = *mmo_camera;
    rig.sceneObject()->SetActive(true);
    ServeView(100);
    rig.SetPivot(-5, -15, 0, true, 0.5f);
    rig.SetControllValues(-33, 10, 15);
    camera()->setEnabled(true);
    // The tweens move the rig only; the camera keeps this position within it, and its own scale.
    camera()->transform()->SetLocal(cameraPos, c_identity, camera()->transform()->localScale());

    Transform& place = *rig.transform();
    // A flight that is still running would go on moving the rig away from the new start.
    Tweens::Kill(&place);
    place.SetLocal(startLocalPosition, FromEuler(startRoate), place.localScale());
    Tweens::LocalPosition(place, endLocalPosition, animTime);
    // Both tweens last animTime, so the position has arrived too when the rotation ends.
    Tweens::Rotation(place, endRotate, animTime)->onComplete = {this, &XKelvoranBackGround::Landed};
}

void XKelvoranBackGround::Landed()
{
    if (!mmo_camera)
        return;
    if (followTarget)
        mmo_camera->m_Target = birthTrans;
    if (touchDrag)
        touchDrag->onDrag = {this, &XKelvoranBackGround::OnDrag};
    SetRotateEnable(true);
}

void XKelvoranBackGround::LeaveScene()
{
    if (touchDrag)
        touchDrag->onDrag = nullptr; // the next flight is left alone too
}

void XKelvoranBackGround::OnDrag(Ref<PointerEvent> event)
{
    if (!event || !mmo_camera)
        return;
    const Vector2 way = WayOf(*event);
    // A way of 50 by 40 becomes 10 and -5: vertical movement is reversed and counts less.
    mmo_camera->SimpleControll(way.x / 5, -way.y / 8, 0);
}

void XKelvoranBackGround::SetCameraPos()
{
    // InitCamera puts the camera back at cameraPos, so this position lasts only if it is set
    // afterwards.
    if (camera())
        camera()->transform()->setLocalPosition(CarmerLocalPosition);
}

void XKelvoranBackGround::OnDestroy()
{
    SceneBackGround::OnDestroy();
    onClick = nullptr;
}
