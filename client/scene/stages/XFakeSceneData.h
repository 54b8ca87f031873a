#pragma once

#include "engine/objects/SceneObject.h"

/// For authors of little scenes: sorts their objects into groups.
class XFakeSceneData : public Component
{
    REGISTERED(XFakeSceneData)

public:
    Ref<SceneObject> ParentGameObject;
    std::vector<Ref<SceneObject>> Load_Objects, Move_Objects;
    float length = 0;

    /// Makes the groups that are missing, and puts each object into its own.
    void CreateNode();
};
