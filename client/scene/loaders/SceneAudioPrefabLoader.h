#pragma once

#include "client/scene/loaders/SceneTemplate.h"

/// Adds a sound to a scene.
class SceneAudioPrefabLoader : public SceneTemplate
{
    REGISTERED(SceneAudioPrefabLoader)

public:
    std::string prefabName;
    float maxDistance = 0; ///< how far it is heard; 0 leaves that to the template

protected:
    void Start() override { Load(prefabName); }
    void Add(SceneObject& raw) override;
};
