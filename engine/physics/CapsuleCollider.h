#pragma once

#include "engine/physics/RoundCollider.h"

/// Capsule along the y axis of its object.
class CapsuleCollider : public RoundCollider
{
    REGISTERED(CapsuleCollider)

protected:
    bool Fit(collision::Shape& shape) const override;
};
