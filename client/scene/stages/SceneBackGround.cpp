/*
 * Runs the life of a scene behind a view, from loading to return. Open prepares the stage and
 * disables the fog, then StagedScene calls LoadDone, perhaps within the same call. InitScene finds
 * or makes the camera rig, lets the derived class prepare the scene and the view, and reports
 * loadFinish last. Close undoes this in reverse, and OnDestroy relies on it.
 */
#include "client/scene/stages/SceneBackGround.h"

#include "client/core/EngineExtension.h"
#include "client/gui/touch/XTouchClick.h"
#include "client/gui/touch/XTouchDrag.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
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
    // Start and Open both come here, in either order, so the stage and the touch areas are set up
    // once.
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
    // First, since a cached scene opens at once, and its listener may close it again.
    if (m_behind) // opened twice, perhaps in two scenes
        m_behind->Release(*this);
    // Kept so that Close releases the fog of this environment, even if another one is current by
    // then.
    m_behind = &Environment::current();
    m_behind->fog.Set(*this, false);
    m_scene->Open(sceneName, {this, &SceneBackGround::LoadDone});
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
    // The scene thus sits exactly at its stage, at x 50000 and z 50000.
    place.setLocalPosition(c_zero);
    birthTrans = place.Find(m_birthName);
    if (mmo_camera)
        InitCamera();
    // Last, so that the listener finds the camera configured. It may close the scene, so nothing
    // may follow that needs it.
    loadFinish(scene());
}

void SceneBackGround::CreateCamera()
{
    if (!scene())
        return;
    mmo_camera = scene()->GetComponentInChildren<MMOCamera>(true);
    if (mmo_camera)
        mmo_camera->OnCreate(); // the scene may still be inactive
    else
    {
        mmo_camera = MMOCamera::CreateCamera();
        mmo_camera->transform()->SetParent(scene()->transform(), false);
        CameraMade(*camera());
    }
    if (camera())
    {
        // Stays off until InitCamera has placed the camera, as does the rotation below.
        camera()->setEnabled(false);
        camera()->depth = m_cameraDepth;
    }
    mcameraRotate = EngineExtension::TryAddComponent<MMOCameraRotate>(*mmo_camera->sceneObject());
    mcameraRotate->m_XSpeed = 10;
    mcameraRotate->m_YSpeed = 0;
    SetRotateEnable(false);
}

void SceneBackGround::Close()
{
    // Must come before the rig is given up, since derived classes still need camera() here.
    LeaveScene();
    SetRotateEnable(false);
    // Emptied first, so that camera() is null from here on and a second Close skips the rig.
    if (const Ref<MMOCamera> rig = std::exchange(mmo_camera, nullptr))
    {
        Tweens::Kill(rig->transform());
        Tweens::Kill(rig->Pivot()); // the rig returns to its scene
        rig->m_Target = nullptr;
        rig->sceneObject()->SetActive(false);
    }
    m_scene->Close();
    if (m_behind)
        m_behind->Release(*this);
}

void SceneBackGround::SetRotateEnable(bool res)
{
    if (mcameraRotate)
        mcameraRotate->setEnabled(res);
}

// Needs an existing rig. With a maxDistance of 0 the zoom range shrinks to a single value.
void SceneBackGround::ServeView(float maxDistance)
{
    mmo_camera->MoveCamera = false;
    mmo_camera->m_XAngleZoomValue = -90;
    mmo_camera->m_ZoomRangeMin = 0;
    mmo_camera->m_ZoomRangeMax = maxDistance;
    mmo_camera->m_ZoomRotateXMin = -20;
    mmo_camera->m_ZoomRotateXMax = 60;
    mmo_camera->m_ZoomRotateYMin = -360;
    mmo_camera->m_ZoomRotateYMax = 360;
}

Vector3 SceneBackGround::ScreenPointToScene(Vector2 screen) const
{
    return camera() ? StagedScene::ToScene(screen, *camera()) : c_zero;
}

Vector2 SceneBackGround::WayOf(const PointerEvent& event)
{
    // The limit applies to each axis and never falls below 80: a frame of 1/60 s gives 80 pixels,
    // one of 0.1 s gives 80 * 3 = 240.
    const float most = 80 * std::max(static_cast<float>(Clock::unscaledDeltaTime()) * 30, 1.0f);
    return glm::clamp(event.delta, Vector2(-most), Vector2(most));
}

void SceneBackGround::TellHit(const Action<Transform*>& callback, const PointerEvent* event) const
{
    if (Transform* hit = event && camera() ? StagedScene::Hit(event->position, *camera()) : nullptr)
        callback(hit);
}

void SceneBackGround::OnDestroy()
{
    // Gives back the scene, a child of rootObj, before that stage is destroyed.
    Close();
    loadFinish = nullptr;
    Destroy(rootObj);
}
