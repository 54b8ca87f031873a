#pragma once

#include "client/minigame/TTriggerEntity.h"

namespace TinyGame
{

/// Runs its records once, when the player touches it.
class TEventTriggerEntity : public TTriggerEntity
{
    REGISTERED(TEventTriggerEntity)

public:
    bool destroyAfterTrigger = true;
    TActionEvents blockRootEvents;

    void DOTrigger(Collider2D* other);

protected:
    void OnCreate() override;

private:
    void OnTouched(Collider2D* other);
};

/// Moments in the life of a trigger.
enum class TEntityPhase : std::int32_t
{
    None = 0,
    OnCollisionEnter2D = 1,
    OnCollisionExit2D = 2,
    OnTriggerEnter2D = 3,
    OnUpdateDistanceFromPlayer = 4,
    OnFixedUpdateBegin = 5,
    OnCallbackFromLua = 6,
    OnAnimationClipEvent = 7
};

/// Actions of one phase.
class EntityPhaseEvent : public Counted
{
    REGISTERED(EntityPhaseEvent)

public:
    TEntityPhase entityPhase = TEntityPhase::None;
    TActionEvents blockRootEvents;
    float floatValue = 0; ///< how near the player must come
    // Stored for the level data.
    std::int32_t intValue = 0;
    std::string stringValue;
    bool boolValue = false;
    bool triggered = false;
};

/// Runs records of its own in each of its moments.
class TEventCommonTriggerEntity : public TTriggerEntity
{
    REGISTERED(TEventCommonTriggerEntity)

public:
    bool destroyAfterTrigger = true;
    std::vector<Ref<EntityPhaseEvent>> entityPhaseEvents; ///< the first of each moment counts

    bool AnyPhaseEvent(TEntityPhase phase) const { return Find(phase) != nullptr; }
    bool TryExecutePhaseEvent(TEntityPhase phase);
    void ExecuteBlockRootEvents(const TActionEvents& events);

protected:
    void OnCreate() override;

private:
    EntityPhaseEvent* Find(TEntityPhase phase) const;
    void OnNear(float distance);
    void OnTouched(Collider2D* other);
};

} // namespace TinyGame

ENUMERATION(TinyGame::TEntityPhase)
