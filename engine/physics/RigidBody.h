#pragma once

#include "engine/objects/Component.h"

/// Marks what moves: its colliders enter triggers, and whoever hits one of them can tell that it has a body.
/// Nothing in 3D moves by forces.
class RigidBody : public Component
{
    REGISTERED(RigidBody)

protected:
    void OnEnable() override;
};
