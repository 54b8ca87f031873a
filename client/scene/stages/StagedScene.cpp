/*
 * Loads one scene object at a time and hands it back, and converts interface pixels for the camera
 * that shows it. The asset name, the object and the pending load belong together: Open replaces
 * them for a new name, while Close and End drop the load and clear the object.
 */
#include "client/scene/stages/StagedScene.h"

#include "client/assets/GopManager.h"
#include "client/core/XCamera.h"
#include "engine/objects/Scene.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/camera/Camera.h"

using namespace AssetManagement;

void StagedScene::Open(const std::string& assetName, Action<SceneObject*> onReady)
{
    // Before the name changes, since Close gives the old object back under its old name. The same
    // name keeps an object that is already there.
    if (m_assetName != assetName)
        Close();
    m_assetName = assetName;
    if (m_object)
        return onReady(m_object);
    m_load.Start({.name = assetName, .pool = GopManager::GUIAvatarScene},
                 [this, onReady = std::move(onReady)](SceneObject* scene)
                 {
                     m_object = scene;
                     if (scene)
                         onReady(scene);
                 });
}

void StagedScene::Close()
{
    m_load.Drop();
    // The exchange clears the member, so object() is null at once and a later Close has no object
    // to return.
    ObjectLoad::GiveBack(std::exchange(m_object, nullptr), GopManager::GUIAvatarScene, m_assetName);
}

void StagedScene::End()
{
    m_load.Drop();
    ObjectLoad::GiveBack(std::exchange(m_object, nullptr));
}

SceneObject* StagedScene::MakeStage(std::string name, Vector3 position)
{
    SceneObject* stage = SceneObject::Make(std::move(name));
    stage->transform()->setPosition(position);
    Scenes::Persist(stage);
    return stage;
}

Vector3 StagedScene::ToScene(Vector2 screen, const Camera& sceneCamera)
{
    const Camera* gui = XCamera::guiCamera();
    const Vector3 point(screen, 0);
    // Goes through the viewport, as the two cameras may differ in pixel size: x 960 of 1920 is
    // 0.5, which is 360 on a camera 720 wide.
    return gui ? sceneCamera.ViewportToScreenPoint(gui->ScreenToViewportPoint(point)) : point;
}

Transform* StagedScene::Hit(Vector2 screen, const Camera& sceneCamera)
{
    RaycastHit hit;
    Physics::Raycast(sceneCamera.ScreenPointToRay(ToScene(screen, sceneCamera)), hit);
    return hit.transform();
}
