#pragma once

#include "engine/animation/ClipPlayer.h"

/// Animation with a delay in seconds.
class AnimItem : public Counted
{
    REGISTERED(AnimItem)

public:
    Ref<ClipPlayer> anim;
    float playTime = 0;
};

/// Plays several animations, each with its own delay.
class AnimPlay : public Component
{
    REGISTERED(AnimPlay)

public:
    bool playAutomatically = false; ///< plays when the component is enabled
    std::vector<Ref<AnimItem>> playAnims;

    void Play();

protected:
    void OnEnable() override;

private:
    Ref<Routine> PlayLater(Ref<AnimItem> item);
};
