#pragma once

#include "engine/physics/Collider.h"

/// Interface of components that are notified when objects enter and leave the triggers of their object, and
/// when their object enters and leaves triggers. The first one on an object is also notified of who stands there
/// already.
class TriggerHandler
{
public:
    TriggerHandler() { ++s_made; }
    virtual ~TriggerHandler() = default;
    /// Number of handlers that were ever made.
    static std::uint32_t made() { return s_made; }

    virtual void OnTriggerEnter(Collider& /*other*/) {}
    virtual void OnTriggerExit(Collider& /*other*/) {}

private:
    inline static std::uint32_t s_made = 0;
};
