/*
 * Fits a capsule that turns with its object, passing the transform's rotation to FitCapsule.
 */
#include "engine/physics/CapsuleCollider.h"

#include "engine/objects/Register.h"
#include "engine/objects/Transform.h"

REGISTER(CapsuleCollider, RoundCollider) {}

bool CapsuleCollider::Fit(collision::Shape& shape) const
{
    return FitCapsule(shape, transform()->rotation());
}
