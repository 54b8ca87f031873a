#pragma once

#include "engine/animation/AnimationClip.h"

class StateMachine;

/// Asset that an animation controller plays: a state machine, or an override of its clips.
class ControllerAsset : public Asset
{
    REGISTERED(ControllerAsset)

public:
    /// Null for an override controller without a base.
    virtual const StateMachine* machine() const = 0;
    /// Clip that a slot of the state machine plays now.
    virtual AnimationClip* ClipAt(int slot) const = 0;
    /// All clips in slot order.
    std::vector<Ref<AnimationClip>> clips() const;
};
