/*
 * Triggers that turn contacts and other moments into action records, which ActionRunner runs. One
 * has a single list for the player's touch; the other looks up a list by phase. Both connect
 * themselves to the base's callbacks in OnCreate, so the phase entries must be filled in before
 * that: a callback is connected only for a phase that has an entry by then.
 */
#include "client/minigame/TEventEntities.h"

#include "client/minigame/ActionRunner.h"
#include "client/minigame/TBlockRoot.h"
#include "engine/objects/Register.h"

using namespace TinyGame;

REGISTER_ENUM(TEntityPhase)
{
    c.Value("None", TEntityPhase::None);
    c.Value("OnCollisionEnter2D", TEntityPhase::OnCollisionEnter2D);
    c.Value("OnCollisionExit2D", TEntityPhase::OnCollisionExit2D);
    c.Value("OnTriggerEnter2D", TEntityPhase::OnTriggerEnter2D);
    c.Value("OnUpdateDistanceFromPlayer", TEntityPhase::OnUpdateDistanceFromPlayer);
    c.Value("OnFixedUpdateBegin", TEntityPhase::OnFixedUpdateBegin);
    c.Value("OnCallbackFromLua", TEntityPhase::OnCallbackFromLua);
    c.Value("OnAnimationClipEvent", TEntityPhase::OnAnimationClipEvent);
}

REGISTER(EntityPhaseEvent, Counted)
{
    c.Field<&EntityPhaseEvent::entityPhase>("entityPhase");
    c.Field<&EntityPhaseEvent::blockRootEvents>("blockRootEvents");
    c.Field<&EntityPhaseEvent::intValue>("intValue");
    c.Field<&EntityPhaseEvent::floatValue>("floatValue");
    c.Field<&EntityPhaseEvent::stringValue>("stringValue");
    c.Field<&EntityPhaseEvent::boolValue>("boolValue");
    c.Field<&EntityPhaseEvent::triggered>("triggered");
}

REGISTER(TEventTriggerEntity, TTriggerEntity)
{
    c.Field<&TEventTriggerEntity::destroyAfterTrigger>("destroyAfterTrigger");
    c.Field<&TEventTriggerEntity::blockRootEvents>("blockRootEvents");
    c.Operation<&TEventTriggerEntity::DOTrigger>("DOTrigger");
}

REGISTER(TEventCommonTriggerEntity, TTriggerEntity)
{
    using T = TEventCommonTriggerEntity;
    c.Field<&T::destroyAfterTrigger>("destroyAfterTrigger");
    c.Field<&T::entityPhaseEvents>("entityPhaseEvents");
    c.Operation<&T::AnyPhaseEvent>("AnyPhaseEvent");
    c.Operation<&T::TryExecutePhaseEvent>("TryExecutePhaseEvent");
    c.Operation<&T::ExecuteBlockRootEvents>("ExecuteBlockRootEvents");
}

void TEventTriggerEntity::OnCreate()
{
    TTriggerEntity::OnCreate();
    // A handler that is set already stays, and the touch then does not reach OnTouched.
    if (!onTriggerEnter2D)
        onTriggerEnter2D = {this, &TEventTriggerEntity::OnTouched};
}

void TEventTriggerEntity::OnTouched(Collider2D* other)
{
    // The collider is tested first, so TryTrigger is not asked for anything but the player.
    if (IsPlayer(other) && TryTrigger())
        DOTrigger(other);
}

void TEventTriggerEntity::DOTrigger(Collider2D*)
{
    // The records may destroy this entity, so the guard is tested before a member is read again.
    const Ref<TEventTriggerEntity> guard(this);
    ActionRunner::RunForPlayer(blockRootEvents, *this);
    if (guard && destroyAfterTrigger)
        ::Destroy(sceneObject());
}

// Searches in list order and skips null entries. Of two entries for OnTriggerEnter2D, the second
// is never found.
EntityPhaseEvent* TEventCommonTriggerEntity::Find(TEntityPhase phase) const
{
    for (const Ref<EntityPhaseEvent>& event : entityPhaseEvents)
        if (event && event->entityPhase == phase)
            return event;
    return nullptr;
}

// The result tells whether the phase has an entry, not what its records did. Nothing here marks
// the entry as used, so each call runs the records again.
bool TEventCommonTriggerEntity::TryExecutePhaseEvent(TEntityPhase phase)
{
    const Ref<EntityPhaseEvent> event = Find(phase);
    if (event)
        ExecuteBlockRootEvents(event->blockRootEvents);
    return event.get() != nullptr;
}

void TEventCommonTriggerEntity::ExecuteBlockRootEvents(const TActionEvents& events)
{
    ActionRunner::Run(events, *this);
}

void TEventCommonTriggerEntity::OnCreate()
{
    using Phase = TEntityPhase;
    TTriggerEntity::OnCreate();
    // The phase is captured by value, as the callback outlives this call. Unlike in
    // TEventTriggerEntity, the assignments below replace a handler that was set before; phases
    // without an entry keep theirs.
    const auto run = [this](Phase phase)
    { return Action<>(this, [this, phase] { TryExecutePhaseEvent(phase); }); };
    // Enter and exit callbacks have the same type, so one maker serves both. Contacts with
    // anything but the player run nothing.
    const auto runForPlayer = [this](Phase phase)
    {
        return decltype(onCollisionEnter2D)(this,
                                            [this, phase](const Contact2D& contact)
                                            {
                                                if (IsPlayer(contact.collider))
                                                    TryExecutePhaseEvent(phase);
                                            });
    };
    if (AnyPhaseEvent(Phase::OnFixedUpdateBegin))
        onFixedUpdateBegin = run(Phase::OnFixedUpdateBegin);
    if (AnyPhaseEvent(Phase::OnCallbackFromLua))
        onCallbackFromLua = run(Phase::OnCallbackFromLua);
    if (AnyPhaseEvent(Phase::OnAnimationClipEvent))
        onAnimationClipEvent = run(Phase::OnAnimationClipEvent);
    if (AnyPhaseEvent(Phase::OnCollisionEnter2D))
        onCollisionEnter2D = runForPlayer(Phase::OnCollisionEnter2D);
    if (AnyPhaseEvent(Phase::OnCollisionExit2D))
        onCollisionExit2D = runForPlayer(Phase::OnCollisionExit2D);
    if (AnyPhaseEvent(Phase::OnTriggerEnter2D))
        onTriggerEnter2D = {this, &TEventCommonTriggerEntity::OnTouched};
    if (AnyPhaseEvent(Phase::OnUpdateDistanceFromPlayer))
        onUpdateDistanceFromPlayer = {this, &TEventCommonTriggerEntity::OnNear};
}

// Connected only when OnTriggerEnter2D has an entry, and the one place here that reads
// destroyAfterTrigger: the other phases run their records and leave the entity standing.
void TEventCommonTriggerEntity::OnTouched(Collider2D* other)
{
    if (!IsPlayer(other))
        return;
    const Ref<TEventCommonTriggerEntity> guard(this);
    TryExecutePhaseEvent(TEntityPhase::OnTriggerEnter2D);
    if (guard && destroyAfterTrigger)
        ::Destroy(sceneObject());
}

void TEventCommonTriggerEntity::OnNear(float distance)
{
    const Ref<EntityPhaseEvent> event = Find(TEntityPhase::OnUpdateDistanceFromPlayer);
    // The flag is the entity's own, not the entry's field of the same name. It is exchanged last,
    // so steps that are too far away do not use it up: with a floatValue of 3, a distance of 5
    // does nothing, 2.5 runs the records, and later steps run nothing.
    if (event && event->floatValue >= distance && !std::exchange(triggered, true))
        ExecuteBlockRootEvents(event->blockRootEvents);
}
