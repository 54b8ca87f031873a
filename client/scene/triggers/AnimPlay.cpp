/*
 * Starts a set of animations together, each after its own delay; those without a delay start at
 * once.
 */
#include "client/scene/triggers/AnimPlay.h"

#include "engine/objects/Register.h"

REGISTER(AnimItem, Counted)
{
    c.Field<&AnimItem::anim>("anim");
    c.Field<&AnimItem::playTime>("playTime");
}

REGISTER(AnimPlay, Component)
{
    c.Field<&AnimPlay::playAutomatically>("playAutomatically");
    c.Field<&AnimPlay::playAnims>("playAnims");
    c.Operation<&AnimPlay::Play>("Play");
}

void AnimPlay::OnEnable()
{
    if (!playAutomatically)
        return;
    // Delayed starts left from an earlier run would play in addition to the new ones.
    StopAllRoutines();
    Play();
}

void AnimPlay::Play()
{
    for (const Ref<AnimItem>& item : std::vector(playAnims))
        if (item && item->playTime > 0)
            StartRoutine(PlayLater(item));
        else if (item && item->anim)
            item->anim->Play();
}

Ref<Routine> AnimPlay::PlayLater(Ref<AnimItem> item)
{
    co_await Seconds(item->playTime);
    // Checked after the wait, because it may have been cleared meanwhile.
    if (item->anim)
        item->anim->Play();
}
