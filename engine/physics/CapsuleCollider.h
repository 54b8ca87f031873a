#pragma once

#include "engine/physics/RoundCollider.h"

/// A capsule along its object's y axis.
class CapsuleCollider : public RoundCollider
{
    REGISTERED(CapsuleCollider)

protected:
    bool Fit(collision::Shape& shape) const override;
};
