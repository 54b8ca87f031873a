/*
 * Shows a scene on a stage of its own, far from the origin, and looks at it through a camera rig.
 * Open builds the stage once and asks m_scene for sceneName; LoadDone leads to InitScene, which
 * finds or makes the rig, moves the scene onto the stage and raises loadFinish. Close lets go of
 * the scene and restores the fog but keeps the stage for the next Open, while OnDestroy removes
 * the stage too.
 */
#include "client/gui_extra/SceneBackGround.h"

#include "client/gui_extra/XTouchClick.h"
#include "client/gui_extra/XTouchDrag.h"
#include "engine/objects/Register.h"
#include "engine/rendering/Camera.h"
#include "engine/tweening/Tweens.h"

using namespace XGUI;

REGISTER(SceneBackGround, Component)
{
    c.Field<&SceneBackGround::cameraPos>("cameraPos");
    c.Field<&SceneBackGround::sceneName>("sceneName");
    c.Callback<&SceneBackGround::loadFinish>("loadFinish");
    c.Operation<&SceneBackGround::LoadDone>("LoadDone");
    c.Operation<&SceneBackGround::ScreenPointToScene>("ScreenPointToScene");
}

void SceneBackGround::CheckRenderer()
{
    // The stage marks the whole setup as done, so the touch listeners are not added again at a
    // later Open.
    if (rootObj)
        return;
    rootObj = StagedScene::MakeStage(m_stageName, {50000, 0, 50000});
    touchDrag = GetComponent<XTouchDrag>();
    touchClick = GetComponent<XTouchClick>();
    if (touchClick)
        ListenToTouches();
}

void SceneBackGround::Open()
{
    CheckRenderer();
    m_scene->Open(sceneName, {this, &SceneBackGround::LoadDone});
    // The exchange gives the old value, so m_fog is set only if fog was on. Close then switches
    // fog on again only where it was switched off here.
    if (Environment& environment = Environment::current(); std::exchange(environment.fog, false))
        m_fog = &environment;
}

void SceneBackGround::LoadDone(SceneObject*)
{
    InitScene();
}

void SceneBackGround::InitScene()
{
    if (!scene())
        return;
    Transform& place = *scene()->transform();
    CreateCamera();
    PrepareScene(place);
    place.SetParent(rootObj->transform(), false);
    place.sceneObject()->SetActive(true);
    place.setLocalPosition(c_zero);
    birthTrans = place.Find(m_birthName);
    if (mmo_camera)
        InitCamera();
    loadFinish.Raise(scene());
}

void SceneBackGround::CreateCamera()
{
    if (!scene())
        return;
    mmo_camera = scene()->GetComponentInChildren<CameraRig>(true);
    // A rig that comes with the scene is preferred; CameraMade is told only of a camera made here.
    if (!mmo_camera)
    {
        mmo_camera = CameraRig::make();
        if (!mmo_camera)
            return;
        mmo_camera->transform()->SetParent(scene()->transform(), false);
        if (camera())
            CameraMade(*camera());
    }
    if (camera())
    {
        camera()->setEnabled(false);
        camera()->depth = m_cameraDepth;
    }
    mmo_camera->SetOrbit(false);
}

void SceneBackGround::Close()
{
    LeaveScene();
    if (const Ref<CameraRig> rig = std::exchange(mmo_camera, nullptr))
    {
        Tweens::Kill(rig->transform());
        rig->SetOrbit(false);
        rig->SetTarget(nullptr);
        rig->sceneObject()->SetActive(false);
    }
    m_scene->Close();
    if (const Ref<Environment> foggy = std::exchange(m_fog, nullptr))
        foggy->fog = true;
}

void SceneBackGround::SetRotateEnable(bool res)
{
    if (mmo_camera)
        mmo_camera->SetOrbit(res);
}

Vector3 SceneBackGround::ScreenPointToScene(Vector2 screen) const
{
    return camera() ? StagedScene::ToScene(screen, *camera()) : c_zero;
}

void SceneBackGround::TellHit(const Action<Transform*>& callback, const PointerEvent& event) const
{
    // The callback hears of hits only and never gets a null transform.
    if (Transform* hit = camera() ? StagedScene::Hit(event.position, *camera()) : nullptr)
        callback(hit);
}

void SceneBackGround::OnDestroy()
{
    Close();
    loadFinish = nullptr;
    Destroy(rootObj);
}
