/*
 * Keeps the settings of 2D colliders and reports their changes to World2D. A changed offset or
 * outline goes through Reshape, which sets a flag of its own besides marking the collider, while a
 * move, a new parent or the trigger switch only marks it.
 */
#include "engine/physics/Collider2D.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/physics/RigidBody2D.h"
#include "engine/physics/World2D.h"

REGISTER(Collider2D, Component)
{
    c.Property<&Collider2D::isTrigger, &Collider2D::setTrigger>("isTrigger", Marks::All);
    c.Property<&Collider2D::offset, &Collider2D::setOffset>("offset", Marks::All);
    c.Field<&Collider2D::friction>("friction");
    c.Field<&Collider2D::bounciness>("bounciness");
    c.Field<&Collider2D::usedByEffector>("usedByEffector");
    c.Property<&Collider2D::attachedRigidBody>("attachedRigidBody");
}

// Marks the collider even when the flag keeps its value, unlike setOffset.
void Collider2D::setTrigger(bool trigger)
{
    m_isTrigger = trigger;
    World2D::MarkStale(*this);
}

void Collider2D::setOffset(Vector2 offset)
{
    // The runner writes the same values in every step.
    if (std::exchange(m_offset, offset) != offset)
        Reshape();
}

RigidBody2D* Collider2D::attachedRigidBody() const
{
    return sceneObject() ? sceneObject()->GetComponentInParent<RigidBody2D>() : nullptr;
}

void Collider2D::Reshape()
{
    // Tells a new outline from a mere move, which leaves this flag alone.
    m_reshaped = true;
    World2D::MarkStale(*this);
}

void Collider2D::OnEnable()
{
    World2D::Enter(*this);
}

void Collider2D::OnDisable()
{
    World2D::Leave(*this);
}

void Collider2D::OnMoved()
{
    World2D::MarkStale(*this);
}

void Collider2D::OnParentChanged()
{
    World2D::MarkStale(*this);
}
