#pragma once

#include "client/assets/ObjectLoad.h"

class Camera;

/// Scene object that a view shows behind itself, on a stage of its own. It comes from the pool that all such views
/// share, or is a new copy of its template. The view closes it at its end.
class StagedScene : public Counted
{
public:
    /// Calls back when the scene is loaded, maybe at once; never for a missing template.
    void Open(const std::string& assetName, Action<SceneObject*> onReady);
    /// Returns the scene to the pool, or cancels its load.
    void Close();
    /// Destroys the scene, or cancels its load.
    void End();
    SceneObject* object() const { return m_object; }

    /// Returns a stage that stays when scenes change.
    static SceneObject* MakeStage(std::string name, Vector3 position);
    /// Converts a pixel of the interface to a pixel of the camera that shows the scene.
    static Vector3 ToScene(Vector2 screen, const Camera& sceneCamera);
    /// Finds the scene's object under a pixel of the interface.
    static Transform* Hit(Vector2 screen, const Camera& sceneCamera);

private:
    std::string m_assetName;
    Ref<SceneObject> m_object;
    AssetManagement::ObjectLoad m_load{this};
};
