#pragma once

#include "client/world/movement/Mover.h"

namespace RirUdero
{

/// Base of the two movers that follow the stick.
class StickMover : public Mover
{
public:
    using Mover::Mover;

    Vector3 direction{0}; ///< in world space

    bool turnsInSteps() const override { return true; }
    bool keepsPath() const override { return true; }

    /// Returns whether the entity follows the stick now: jumps are steered, and paths go on while the stick is at rest.
    static bool IsHeard(EntityMovement& movement, float h, float v, bool isInput);

protected:
    /// Begins or ends the movement. Returns whether there is a step to take.
    bool Steer();
};

} // namespace RirUdero
