#pragma once

#include "engine/physics/CharacterController.h"

/// Collider that a character touched during a move.
struct ControllerColliderHit
{
    Ref<CharacterController> controller;
    Ref<Collider> collider;
    Vector3 point{0};
    Vector3 normal{0};
    Vector3 moveDirection{0};

    REGISTERED_VALUE(ControllerColliderHit)
};

/// For components that are notified of colliders that the character touches, once for each in a move.
class ControllerHitHandler
{
public:
    virtual ~ControllerHitHandler() = default;
    virtual void OnControllerColliderHit(const ControllerColliderHit& hit) = 0;
};
