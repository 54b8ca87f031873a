#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"

/// Bone that swings after the body. Stored, but not simulated; the bones keep their animated pose.
class SpringBone : public Component
{
    REGISTERED(SpringBone)

public:
    Ref<Transform> child;
    float stiffness = 0.01f;
    float drag = 0.4f;
    float radius = 0.05f;
};

/// Enables and disables the spring bones of a model.
class SpringManager : public Component
{
    REGISTERED(SpringManager)

public:
    std::vector<Ref<SpringBone>> bones;
    bool waitForInit = false; ///< delays the callback until this is cleared
    /// Called one frame after it was enabled.
    Action<> onInitialised;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Ref<Routine> TellInitialised();

    Ref<Routine> m_telling;
};
