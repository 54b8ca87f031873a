#pragma once

#include "engine/physics/CharacterController.h"

/// A collider that a character touched during a move.
struct ControllerColliderHit
{
    Ref<CharacterController> controller;
    Ref<Collider> collider;
    Vector3 point{0};
    Vector3 normal{0};
    Vector3 moveDirection{0};

    REGISTERED_VALUE(ControllerColliderHit)
};

/// For components beside a character mover that want to hear what it touches, once for each collider and move.
class ControllerHitHandler
{
public:
    virtual ~ControllerHitHandler() = default;
    virtual void OnControllerColliderHit(const ControllerColliderHit& hit) = 0;
};
