#pragma once

#include "client/scene/camera/MMOCamera.h"
#include "client/scene/camera/MMOCameraRotate.h"
#include "client/scene/stages/StagedScene.h"
#include "engine/rendering/light/Environment.h"
#include "engine/ui/PointerEvent.h"

namespace XGUI
{

class XTouchClick;
class XTouchDrag;

/// Base of what shows a scene behind a view, through a camera rig that the player moves by the touch areas on its
/// object. The scripts open and close it.
class SceneBackGround : public Component
{
    REGISTERED(SceneBackGround)

public:
    Vector3 cameraPos{0};            ///< of the camera, seen from the rig's pivot
    Action<SceneObject*> loadFinish; ///< the scene stands

    void Open();
    void Close();
    /// Whether the camera circles by itself.
    void SetRotateEnable(bool res);

    // The steps of opening.
    void CheckRenderer();
    void LoadDone(SceneObject* scene);
    void InitScene();
    void CreateCamera();
    virtual void InitCamera() = 0;

    /// From a pixel of the interface to one of the scene's camera.
    Vector3 ScreenPointToScene(Vector2 screen) const;

protected:
    /// The names of its stage, of its scene's template, and of the scene's child that the rig looks at.
    SceneBackGround(const char* stage, const char* scene, const char* birth, float cameraDepth)
        : sceneName(scene)
        , m_stageName(stage)
        , m_birthName(birth)
        , m_cameraDepth(cameraDepth)
    {
    }

    void Start() override { CheckRenderer(); }
    void OnDestroy() override;

    virtual void ListenToTouches() = 0;
    virtual void PrepareScene(Transform& /*scene*/) {}
    /// The rig and the scene are there for the last time.
    virtual void LeaveScene() {}
    virtual void CameraMade(Camera& /*camera*/) {}

    SceneObject* scene() const { return m_scene->object(); }
    Camera* camera() const { return mmo_camera ? mmo_camera->mcamera() : nullptr; }
    /// The rig leaves the camera at its place, turns all the way round, and goes that far from its pivot.
    void ServeView(float maxDistance);
    /// How far the finger has come. It counts as 80 pixels for each frame of a thirtieth of a second at most.
    static Vector2 WayOf(const PointerEvent& event);
    /// Calls with what lies in the scene under the pointer, if anything does.
    void TellHit(const Action<Transform*>& callback, const PointerEvent* event) const;

    Ref<Transform> birthTrans;
    Ref<MMOCamera> mmo_camera;
    Ref<MMOCameraRotate> mcameraRotate;
    Ref<XTouchDrag> touchDrag;
    Ref<XTouchClick> touchClick;

private:
    static inline State<std::vector<Ref<SceneBackGround>>> s_open;

    std::string sceneName;
    const char* m_stageName;
    const char* m_birthName;
    float m_cameraDepth;
    Ref<SceneObject> rootObj;
    Ref<StagedScene> m_scene = New<StagedScene>();
    Ref<Environment> m_fog; ///< whose fog is switched off meanwhile
};

} // namespace XGUI
