/*
 * Common control of components that animate one property of an object, with an optional delay.
 * Derived classes supply the movement, the placing and the property; the code here decides when to
 * begin and what to cancel. The running tween is remembered so that Halt can end it, and
 * DelayedTween adds the easing and a callback for the end.
 */
#include "client/gui/motion/PropertyTween.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER_ENUM(DelayedTween::EaseType)
{
    c.Alias("XGUI::XEffectTween::EaseType");
    c.Alias("XGUI::XSimpleMove::EaseType");
    c.Value("ease", DelayedTween::EaseType::ease);
    c.Value("animCurve", DelayedTween::EaseType::animCurve);
}

REGISTER(PropertyTween, Component)
{
    c.Field<&PropertyTween::duration>("duration");
    c.Field<&PropertyTween::playAutomatically>("playAutomatically");
    c.Operation<&PropertyTween::Play>("Play");
    c.Operation<&PropertyTween::ResetEx>("ResetEx");
    c.Operation<&PropertyTween::Stop>("Stop");
}

REGISTER(DelayedTween, PropertyTween)
{
    c.Field<&DelayedTween::animCurve>("animCurve");
    c.Field<&DelayedTween::delay>("delay");
    c.Operation<Overload<Action<>>(&DelayedTween::Play)>("Play", {nullptr});
}

void PropertyTween::OnEnable()
{
    if (playAutomatically)
        Play();
}

// Place comes first, and its result decides whether the animation is halted at all. Stop works the
// same way with the opposite flag.
void PropertyTween::ResetEx()
{
    if (Place(false))
        Halt();
}

void PropertyTween::Stop()
{
    if (Place(true))
        Halt();
}

// Kills the remembered tween, which may be a delay that has not begun the movement yet, and also
// tweens of the same property on the moved object.
void PropertyTween::Halt()
{
    if (m_running)
        m_running->Kill();
    Tweens::Kill(moved(), property());
}

// The delay itself is remembered as the running tween, so halting it also cancels the pending
// start. Without a delay, the start happens within this call.
void PropertyTween::BeginAfter(float delay, Action<> begin)
{
    if (delay > 0)
        m_running = Tweens::Call(delay, std::move(begin));
    else
        begin();
}

void DelayedTween::MoveAfterDelay(Action<> callback)
{
    if (delay <= 0)
        Begin(std::move(callback));
    else if (sceneObject()->activeInHierarchy())
        StartRoutine(Wait(std::move(callback)));
    else // the page is about to be shown
        Tweens::Call(delay, {})->onComplete.Add(this, [this, callback] { Begin(callback); });
}

Ref<Routine> DelayedTween::Wait(Action<> callback)
{
    co_await Seconds(delay);
    Begin(std::move(callback));
}

void DelayedTween::Begin(Action<> callback)
{
    Ref<Tween> movement = Move();
    // Without a movement nothing is started, and the callback is not called either.
    if (!movement)
        return;
    m_running = movement;
    movement->ease = m_ease;
    if (m_easeType == EaseType::animCurve)
        movement->curve = animCurve;
    // Assigned, not added, so it replaces handlers that Move may have set.
    movement->onComplete = std::move(callback);
}
