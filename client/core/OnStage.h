#pragma once

#include "engine/objects/Component.h"

/// On an object of the scene: keeps alive what shows it, or shows something on it, for as long as the object is there. Who
/// shows something in a scene need not remember it, least of all a script.
class OnStage : public Component
{
    REGISTERED(OnStage)

public:
    static void Hold(SceneObject& object, Counted& what);
    /// It may be collected from now on.
    static void Release(const SceneObject& object, const Counted& what);

private:
    std::vector<Ref<Counted>> m_held;
};
