#pragma once

#include "engine/objects/SceneObject.h"

/// Sorts the objects of small scenes into groups, for authors.
class XFakeSceneData : public Component
{
    REGISTERED(XFakeSceneData)

public:
    Ref<SceneObject> ParentGameObject;
    std::vector<Ref<SceneObject>> Load_Objects, Move_Objects;
    float length = 0;

    /// Creates missing groups, and moves each object to its group.
    void CreateNode();
};
