#pragma once

#include "engine/animation/AnimationClip.h"

class StateMachine;

/// What an animation controller plays: a state machine, or one with other clips in its slots.
class ControllerAsset : public Asset
{
    REGISTERED(ControllerAsset)

public:
    /// None for an override controller without a base.
    virtual const StateMachine* machine() const = 0;
    /// The clip that a slot of the machine plays now.
    virtual AnimationClip* ClipAt(int slot) const = 0;
    /// All of them in slot order.
    std::vector<Ref<AnimationClip>> clips() const;
};
