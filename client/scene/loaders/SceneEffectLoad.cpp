/*
 * Instantiates the loaded effect template below its own object, without further settings.
 */
#include "client/scene/loaders/SceneEffectLoad.h"

#include "engine/objects/Register.h"

REGISTER(SceneEffectLoad, SceneTemplate)
{
    c.Field<&SceneEffectLoad::prefabName>("prefabName");
}

void SceneEffectLoad::Add(SceneObject& raw)
{
    Instantiate(&raw, transform());
}
