#pragma once

#include "engine/objects/Component.h"

/// Component that keeps other objects alive as long as its scene object, such as those that display something
/// on it. Code that shows something in a scene, above all scripts, need not hold a reference.
class OnStage : public Component
{
    REGISTERED(OnStage)

public:
    static void Hold(SceneObject& object, Counted& what);
    /// Allows the object to be collected.
    static void Release(const SceneObject& object, const Counted& what);

private:
    std::vector<Ref<Counted>> m_held;
};
