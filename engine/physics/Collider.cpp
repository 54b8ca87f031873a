#include "engine/physics/Collider.h"

#include "engine/objects/Register.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/World.h"

REGISTER(Collider, Component)
{
    c.Property<&Collider::isTrigger, &Collider::setTrigger>("isTrigger", Marks::All);
    c.Property<&Collider::bounds>("bounds");
    c.Property<&Collider::attachedRigidBody>("attachedRigidBody");
}

Collider::Collider(std::unique_ptr<collision::Shape> shape) : m_shape(std::move(shape)) {}

Collider::~Collider() = default;

Bounds Collider::bounds() const
{
    if (!transform())
        return {};
    collision::World::Refresh(const_cast<Collider&>(*this));
    return Bounds::FromMinMax(collision::FromBullet(m_shape->min), collision::FromBullet(m_shape->max));
}

RigidBody* Collider::attachedRigidBody() const
{
    return sceneObject() ? sceneObject()->GetComponentInParent<RigidBody>() : nullptr;
}

void Collider::OnEnable()
{
    if (attachedRigidBody() || sceneObject()->GetComponentInParent<CharacterController>())
        collision::World::SetMobile(*this);
    collision::World::Enter(*this);
}

void Collider::OnDisable()
{
    collision::World::Leave(*this);
}

void Collider::Reshape()
{
    collision::World::Reshape(*this);
}
