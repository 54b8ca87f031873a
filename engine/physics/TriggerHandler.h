#pragma once

#include "engine/physics/Collider.h"

/// Interface of components that are notified when objects enter and leave the triggers of their object, and
/// when their object enters and leaves triggers.
class TriggerHandler
{
public:
    virtual ~TriggerHandler() = default;
    virtual void OnTriggerEnter(Collider& /*other*/) {}
    virtual void OnTriggerExit(Collider& /*other*/) {}
};
