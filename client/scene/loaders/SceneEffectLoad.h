#pragma once

#include "client/scene/loaders/SceneTemplate.h"

/// Adds an effect to a scene.
class SceneEffectLoad : public SceneTemplate
{
    REGISTERED(SceneEffectLoad)

public:
    std::string prefabName;

protected:
    void Start() override { Load(prefabName); }
    void Add(SceneObject& raw) override;
};
