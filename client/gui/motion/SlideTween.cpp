/*
 * Slides MoveTarget's local position to one of two points, with one tween at a time. Each Play
 * first ends the running slide where it is, so a reversal continues from there instead of jumping.
 */
#include "client/gui/motion/SlideTween.h"

#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"

REGISTER(SlideTween, Component)
{
    c.Field<&SlideTween::forwardPoint>("forwardPoint");
    c.Field<&SlideTween::backPoint>("backPoint");
    c.Field<&SlideTween::MoveTarget>("MoveTarget");
    c.Field<&SlideTween::isBegin>("isBegin");
    c.Operation<&SlideTween::Play>("Play", {SlideTween::c_duration});
    c.Operation<&SlideTween::PlayOpposite>("PlayOpposite");
    c.Operation<&SlideTween::Stop>("Stop");
}

void SlideTween::Play(bool isOn, float duration)
{
    // Set even without a MoveTarget, so PlayOpposite keeps alternating.
    isBegin = isOn;
    Stop(); // the other way
    if (MoveTarget)
        Tweens::LocalPosition(*MoveTarget, isOn ? forwardPoint : backPoint, duration)->ease = Ease::InQuint;
}

void SlideTween::Stop()
{
    Tweens::Kill(MoveTarget, TweenedProperty::Position);
}
