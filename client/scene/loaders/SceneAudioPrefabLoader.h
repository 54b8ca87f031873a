#pragma once

#include "client/scene/loaders/SceneTemplate.h"

/// Adds a sound to a scene.
class SceneAudioPrefabLoader : public SceneTemplate
{
    REGISTERED(SceneAudioPrefabLoader)

public:
    std::string prefabName;
    float maxDistance = 0; ///< 0 for the template's own distance

protected:
    void Start() override { Load(prefabName); }
    void Add(SceneObject& raw) override;
};
