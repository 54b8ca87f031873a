/*
 * Plays a pop animation on the component's object: it grows from zero scale past its normal size,
 * settles, stays for a while, shrinks and is hidden. PlayMagicAnim builds this as one tween
 * sequence, whose completion starts a separate delayed call for the callback. With the default
 * values the sequence takes 0.2 + 0.1 + 0.6 + 0.15 = 1.05 seconds, and the callback follows 0.15
 * seconds later.
 */
#include "client/gui/motion/XPointMagic.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

using namespace XGUI;

REGISTER(XPointMagic, Component)
{
    c.Field<&XPointMagic::bigduration>("bigduration");
    c.Field<&XPointMagic::norduration>("norduration");
    c.Field<&XPointMagic::minayduration>("minayduration");
    c.Field<&XPointMagic::delayduration>("delayduration");
    c.Field<&XPointMagic::callduration>("callduration");
    c.Field<&XPointMagic::maxVector3>("maxVector3");
    c.Field<&XPointMagic::norVector3>("norVector3");
    c.Field<&XPointMagic::minVector3>("minVector3");
    c.Operation<&XPointMagic::PlayMagicAnim>("PlayMagicAnim", {nullptr});
}

void XPointMagic::PlayMagicAnim(Action<> callback)
{
    Transform& popped = *transform();
    Tweens::Kill(transform(), TweenedProperty::Scale);
    popped.setLocalScale(c_zero);
    sceneObject()->SetActive(true);
    Ref<TweenSequence> sequence = Tweens::Sequence();
    sequence->Add(Tweens::Scale(popped, maxVector3, bigduration));
    sequence->Add(Tweens::Scale(popped, norVector3, norduration));
    sequence->Wait(delayduration);
    sequence->Add(Tweens::Scale(popped, minVector3, minayduration));
    // The component may be destroyed while the sequence runs, so self is tested before it is used.
    sequence->onComplete = [self = Ref(this), callback = std::move(callback)]
    {
        if (!self)
            return;
        self->sceneObject()->SetActive(false);
        // Kept in callTween so that OnDestroy can cancel a callback that is still pending.
        self->callTween = Tweens::Call(self->callduration, callback, true);
    };
}

void XPointMagic::OnDestroy()
{
    Tweens::Kill(transform(), TweenedProperty::Scale);
    if (callTween)
        callTween->Kill();
}
