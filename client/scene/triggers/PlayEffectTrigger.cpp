#include "client/scene/triggers/PlayEffectTrigger.h"

#include "engine/objects/Register.h"

REGISTER(PlayEffectTrigger, Trigger)
{
    c.Field<&PlayEffectTrigger::assetName>("assetName");
}

void PlayEffectTrigger::Execute(TriggerMode mode, Collider* other)
{
    Trigger::Execute(mode, other);
    bolTween = true;
}

void PlayEffectTrigger::Update()
{
    if (std::exchange(bolTween, false))
        Dead();
}
