#pragma once

#include "engine/physics/Collider.h"

/// For components that want to hear who enters and leaves the triggers of their object, and which triggers
/// their object enters and leaves.
class TriggerHandler
{
public:
    virtual ~TriggerHandler() = default;
    virtual void OnTriggerEnter(Collider& /*other*/) {}
    virtual void OnTriggerExit(Collider& /*other*/) {}
};
