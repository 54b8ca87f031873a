/*
 * On enabling, hands its object to the collision world's `SetMobileBelow`.
 */
#include "engine/physics/RigidBody.h"

#include "engine/objects/Register.h"
#include "engine/physics/World.h"

REGISTER(RigidBody, Component) {}

void RigidBody::OnEnable()
{
    collision::World::SetMobileBelow(*sceneObject());
}
