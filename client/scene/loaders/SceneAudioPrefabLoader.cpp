/*
 * Loads a sound template by name and puts an instance at the origin of its own object.
 */
#include "client/scene/loaders/SceneAudioPrefabLoader.h"

#include "engine/media/AudioSource.h"
#include "engine/objects/Register.h"

REGISTER(SceneAudioPrefabLoader, SceneTemplate)
{
    c.Field<&SceneAudioPrefabLoader::prefabName>("prefabName");
    c.Field<&SceneAudioPrefabLoader::maxDistance>("maxDistance");
}

void SceneAudioPrefabLoader::Add(SceneObject& raw)
{
    SceneObject* sound = Instantiate(&raw, transform());
    sound->transform()->setLocalPosition(c_zero);
    // A template without an audio source is still added; a negative distance counts like 0.
    if (auto* source = sound->GetComponent<AudioSource>(); source && maxDistance > 0)
        source->maxDistance = maxDistance;
}
