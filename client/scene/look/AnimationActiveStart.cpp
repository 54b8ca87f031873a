/*
 * Toggles the object within one Start call; the second step is skipped if the reference is null by
 * then.
 */
#include "client/scene/look/AnimationActiveStart.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(AnimationActiveStart, Component) {}

void AnimationActiveStart::Start()
{
    const Ref<SceneObject> object = sceneObject();
    object->SetActive(false);
    if (object)
        object->SetActive(true);
}
