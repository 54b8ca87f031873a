#pragma once

#include "engine/animation/AnimationController.h"
#include "engine/objects/Action.h"

/// Plays states of an animation controller one after the other, each for as long as its clip lasts.
class XGUIAvatarAnimationQueue : public Component
{
    REGISTERED(XGUIAvatarAnimationQueue)

public:
    Ref<AnimationController> animation;        ///< the one beside it unless set
    Action<std::int32_t /*step*/> queueAction; ///< each state that is over, from 1

    /// "role|jump|bow" plays the state "jump" for the length of the clip "role_jump", then "bow". Ends what plays.
    void PlayAnimation(const std::string& wait);

protected:
    void OnDisable() override { StopAllRoutines(); }

private:
    Ref<Routine> Play(std::string wait);
};
