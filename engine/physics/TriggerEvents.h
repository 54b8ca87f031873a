#pragma once

#include "engine/physics/Collider.h"

/// For components that want to hear who enters and leaves the triggers of their object, and which triggers
/// their object enters and leaves. Name it in the class's registration: c.Interface<TriggerEvents>().
class TriggerEvents
{
public:
    REGISTERED_VALUE(TriggerEvents)

    virtual ~TriggerEvents() = default;
    virtual void OnTriggerEnter(Collider& /*other*/) {}
    virtual void OnTriggerExit(Collider& /*other*/) {}
};
