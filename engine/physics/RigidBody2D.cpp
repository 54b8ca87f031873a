/*
 * Registers the motion settings and ties the body's presence in the 2D world to the enabled state.
 * The settings are plain fields, so a change calls nothing here.
 */
#include "engine/physics/RigidBody2D.h"

#include "engine/objects/Register.h"
#include "engine/physics/World2D.h"

REGISTER(RigidBody2D, Component)
{
    c.Field<&RigidBody2D::velocity>("velocity");
    c.Field<&RigidBody2D::angularVelocity>("angularVelocity");
    c.Field<&RigidBody2D::simulated>("simulated");
    c.Field<&RigidBody2D::gravityScale>("gravityScale");
    c.Field<&RigidBody2D::drag>("drag");
    c.Field<&RigidBody2D::freezeRotation>("freezeRotation");
}

void RigidBody2D::OnEnable()
{
    World2D::Enter(*this);
}

void RigidBody2D::OnDisable()
{
    World2D::Leave(*this);
}
