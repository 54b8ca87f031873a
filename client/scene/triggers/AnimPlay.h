#pragma once

#include "engine/animation/ClipPlayer.h"

/// An animation, and how many seconds later it begins.
class AnimItem : public Counted
{
    REGISTERED(AnimItem)

public:
    Ref<ClipPlayer> anim;
    float playTime = 0;
};

/// Plays several animations, each at its time.
class AnimPlay : public Component
{
    REGISTERED(AnimPlay)

public:
    bool playAutomatically = false; ///< whenever it is enabled
    std::vector<Ref<AnimItem>> playAnims;

    void Play();

protected:
    void OnEnable() override;

private:
    Ref<Routine> PlayLater(Ref<AnimItem> item);
};
