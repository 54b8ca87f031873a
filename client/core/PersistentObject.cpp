/*
 * Makes scene objects persistent, whether newly created or found by name.
 */
#include "client/core/PersistentObject.h"

#include "engine/objects/Scene.h"

SceneObject* MakePersistentObject(std::string name, Transform* parent)
{
    SceneObject* object = SceneObject::Make(std::move(name), parent);
    object->hidden = true;
    Scenes::Persist(object);
    return object;
}

SceneObject* FindPersistentObject(const std::string& name)
{
    SceneObject* object = Scenes::FindObject(name);
    if (!object)
        return MakePersistentObject(name);
    // A found object may belong to the current scene, so it is persisted too; its hidden flag
    // stays as it was.
    Scenes::Persist(object);
    return object;
}
