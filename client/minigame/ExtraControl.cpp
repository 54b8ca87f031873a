/*
 * Runs timed controls that count down and report their beginning, progress and end. `Init` sets
 * the time and arms the two triggers, and each `Update` then goes through begin, update,
 * countdown, a possible reset and completion. `ExtraAction` passes these steps to its target,
 * while `ExtraVelocity` uses the same countdown to fade a force that is read through `velocity`.
 */
#include "client/minigame/ExtraControl.h"

#include "engine/objects/Register.h"

using namespace TinyGame;

REGISTER(ExtraControl, Counted)
{
    c.Constructor<float>();
    c.Field<&ExtraControl::duration>("duration");
    c.Callback<&ExtraControl::onBegin>("onBegin");
    c.Callback<&ExtraControl::onComplete>("onComplete");
    c.Callback<&ExtraControl::onUpdate>("onUpdate");
    c.Field<&ExtraControl::easeType>("easeType");
    c.Field<&ExtraControl::counter>("counter");
    c.Property<&ExtraControl::counterNormalize>("counterNormalize");
    c.Operation<Overload<float>(&ExtraControl::Init)>("Init");
    c.Operation<&ExtraControl::Reset>("Reset");
    c.Operation<&ExtraControl::IsValid>("IsValid");
    c.Operation<&ExtraControl::IsResident>("IsResident");
    c.Operation<&ExtraControl::Update>("Update");
    c.Operation<&ExtraControl::OnBegin>("OnBegin");
    c.Operation<&ExtraControl::OnUpdate>("OnUpdate");
    c.Operation<&ExtraControl::OnComplete>("OnComplete");
}

REGISTER(IActionControl) {}

REGISTER(INumericalControl) {}

REGISTER(ExtraAction, ExtraControl)
{
    c.Constructor<std::int32_t, float>();
    c.Field<&ExtraAction::actionType>("actionType");
    c.Field<&ExtraAction::target>("target");
    c.Field<&ExtraAction::tActionEvent>("tActionEvent");
    c.Operation<&ExtraAction::Init>("Init");
}

REGISTER(ExtraVelocity, ExtraControl)
{
    c.Constructor<Vector2, float, float>();
    c.Field<&ExtraVelocity::force>("force");
    c.Field<&ExtraVelocity::forceDamped>("forceDamped");
    c.Property<&ExtraVelocity::velocity>("velocity");
    c.Operation<&ExtraVelocity::Init>("Init");
}

float ExtraControl::counterNormalize() const
{
    return duration != 0 ? static_cast<float>(Eased(easeType, counter / duration)) : 0;
}

void ExtraControl::Init(float seconds)
{
    duration = counter = seconds;
    m_onBeginTrigger = m_onCompleteTrigger = true;
}

void ExtraControl::Update(float deltaTime)
{
    // The update precedes the countdown, so the first one sees the full time.
    OnBegin();
    if (IsValid())
        OnUpdate();
    counter -= deltaTime;
    if (!IsValid())
        counter = 0;
    // The reset comes before the last test, so completion is judged by the state that `Reset`
    // leaves.
    if (IsResident())
        Reset();
    if (!IsValid())
        OnComplete();
}

void ExtraControl::OnBegin()
{
    // The trigger is cleared before the listeners run; if one of them calls `Init`, the newly
    // armed trigger is kept.
    if (std::exchange(m_onBeginTrigger, false))
        onBegin.Raise();
}

void ExtraControl::OnComplete()
{
    if (std::exchange(m_onCompleteTrigger, false))
        onComplete.Raise();
}

void ExtraAction::Init(std::int32_t type, float seconds)
{
    ExtraControl::Init(seconds);
    actionType = type;
}

void ExtraAction::OnBegin()
{
    // The trigger is used up even without a target, so a target that is set later hears of no
    // beginning. `onBegin` is not raised here.
    if (std::exchange(m_onBeginTrigger, false) && target)
        target->OnActionControlBegin(*this);
}

void ExtraAction::OnUpdate()
{
    if (target)
        target->OnActionControlUpdate(*this);
}

void ExtraAction::OnComplete()
{
    if (!std::exchange(m_onCompleteTrigger, false))
        return;
    onComplete.Raise();
    // Tested only after the listeners of `onComplete`, which may have changed the target.
    if (target)
        target->OnActionControlComplete(*this);
}

void ExtraVelocity::Init(Vector2 velocity, float seconds, float damping)
{
    ExtraControl::Init(seconds);
    force = forceDamped = velocity;
    damp = damping;
}

void ExtraVelocity::Reset()
{
    ExtraControl::Reset();
    forceDamped = force;
}

void ExtraVelocity::Update(float deltaTime)
{
    ExtraControl::Update(deltaTime);
    // Damping follows the base update, and takes a share of what is left: a force of 10 with a
    // damping of 2 and a step of 0.1 falls to 8, then to 6.4.
    forceDamped -= forceDamped * damp * deltaTime;
}

Vector2 ExtraVelocity::velocity() const
{
    if (!IsValid())
        return Vector2(0);
    // At -1 or below, the force follows the easing curve over the remaining time and the damped
    // value is ignored. Between -1 and 0 the damped force grows.
    if (damp <= -1)
        return force * counterNormalize();
    return damp == 0 ? force : forceDamped;
}
