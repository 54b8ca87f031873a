#pragma once

#include "engine/objects/Component.h"

/// Marks a moving object: its colliders enter triggers, and hits on them report the body.
/// There are no forces in 3D.
class RigidBody : public Component
{
    REGISTERED(RigidBody)

protected:
    void OnEnable() override;
};
