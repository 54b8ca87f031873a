#pragma once

#include "client/assets/ObjectLoad.h"

class Camera;

/// A scene object that a view shows behind itself, on a stage of its own. It comes out of the pool that all such views
/// share, or is a new copy of its template. The view closes it when it ends.
class StagedScene : public Counted
{
public:
    /// Calls once the scene is there, which may be at once. It never does when there is no such template.
    void Open(const std::string& assetName, Action<SceneObject*> onReady);
    /// Gives the scene back to the pool. One that is still loading never comes.
    void Close();
    /// The same, but the scene ends.
    void End();
    SceneObject* object() const { return m_object; }

    /// A stage that scene changes leave alone.
    static SceneObject* MakeStage(std::string name, Vector3 position);
    /// From a pixel of the interface to one of the camera that shows the scene.
    static Vector3 ToScene(Vector2 screen, const Camera& sceneCamera);
    /// What lies in the scene under a pixel of the interface.
    static Transform* Hit(Vector2 screen, const Camera& sceneCamera);

private:
    std::string m_assetName;
    Ref<SceneObject> m_object;
    AssetManagement::ObjectLoad m_load{this};
};
