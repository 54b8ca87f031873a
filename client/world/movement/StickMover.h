#pragma once

#include "client/world/movement/Mover.h"

namespace RirUdero
{

/// What the two ways have in common that follow the stick.
class StickMover : public Mover
{
public:
    using Mover::Mover;

    Vector3 direction{0}; ///< in the world

    bool keepsPath() const override { return true; }

    /// Whether it follows the stick now: a jump is steered, and a path goes on while nobody touches the stick.
    static bool IsHeard(EntityMovement& movement, float h, float v, bool isInput);

protected:
    /// Turns the entity, and begins or ends its move. Whether there is a step to take.
    bool Steer(float deltaTime, bool leans);
};

} // namespace RirUdero
