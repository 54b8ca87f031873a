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

/// Base of components that show a scene behind a view, through a camera that the player moves by the object's touch
/// areas. The scripts open and close it.
class SceneBackGround : public Component
{
    REGISTERED(SceneBackGround)

public:
    Vector3 cameraPos{0};            ///< position of the camera relative to the rig's pivot
    Action<SceneObject*> loadFinish; ///< called when the scene is loaded

    void Open();
    void Close();
    /// Sets whether the camera circles by itself.
    void SetRotateEnable(bool res);

    // Steps of opening
    void CheckRenderer();
    void LoadDone(SceneObject* scene);
    void InitScene();
    void CreateCamera();
    virtual void InitCamera() = 0;

    /// Converts a pixel of the interface to a pixel of the scene's camera.
    Vector3 ScreenPointToScene(Vector2 screen) const;

protected:
    /// Names of the stage, the scene's template, and the scene's child that the rig looks at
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
    /// Called before the rig and the scene are removed.
    virtual void LeaveScene() {}
    virtual void CameraMade(Camera& /*camera*/) {}

    SceneObject* scene() const { return m_scene->object(); }
    Camera* camera() const { return mmo_camera ? mmo_camera->mcamera() : nullptr; }
    /// Configures the rig for a view: it keeps the camera's position, and rotates without limits.
    void ServeView(float maxDistance);
    /// Returns the finger's movement, limited to 80 pixels for each thirtieth of a second.
    static Vector2 WayOf(const PointerEvent& event);
    /// Calls `callback` with the scene's object under the pointer, if there is one.
    void TellHit(const Action<Transform*>& callback, const PointerEvent* event) const;

    Ref<Transform> birthTrans;
    Ref<MMOCamera> mmo_camera;
    Ref<MMOCameraRotate> mcameraRotate;
    Ref<XTouchDrag> touchDrag;
    Ref<XTouchClick> touchClick;

private:
    std::string sceneName;
    const char* m_stageName;
    const char* m_birthName;
    float m_cameraDepth;
    Ref<SceneObject> rootObj;
    Ref<StagedScene> m_scene = New<StagedScene>();
    Ref<Environment> m_behind; ///< of the scene whose fog is disabled meanwhile
};

} // namespace XGUI
