#pragma once

#include "engine/objects/Clock.h"
#include "engine/objects/Math.h"

/// Moves a value towards its target by a fraction per second. Returns true at the target, where small differences are
/// ignored.
inline bool Approach(float& value, float target, float speed)
{
    constexpr float c_near = 1e-3f;
    const float next = Lerp(value, target, static_cast<float>(Clock::deltaTime()) * speed);
    const bool isStuck = next == value && speed > 0 && Clock::deltaTime() > 0;
    value = isStuck || std::abs(target - next) < c_near ? target : next;
    return value == target;
}
