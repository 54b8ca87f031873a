/*
 * Links 3D colliders to the collision world: enabling enters them, disabling takes them out, and a
 * move only marks the shape as out of date. Reading the bounds refreshes that shape on demand.
 * Helpers here build the triangles of a box and bring local triangles into world space.
 */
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
    auto& self = const_cast<Collider&>(*this);
    if (!isActiveAndEnabled()) // it hears of no move before its object first is active
        self.Reshape();
    collision::World::Refresh(self);
    return Bounds::FromMinMax(collision::FromBullet(m_shape->min), collision::FromBullet(m_shape->max));
}

RigidBody* Collider::attachedRigidBody() const
{
    return sceneObject() ? sceneObject()->GetComponentInParent<RigidBody>() : nullptr;
}

void Collider::setTrigger(bool trigger)
{
    m_isTrigger = trigger;
    // The world's lists hold enabled colliders, so a disabled one just keeps the flag.
    if (isActiveAndEnabled())
        collision::World::Sort(*this);
}

std::vector<Vector3> Collider::SurfaceOfBox(Vector3 center, Vector3 size) const
{
    std::vector<Vector3> corners;
    for (int axis = 0; axis < 3; ++axis)
        for (float side : {-0.5f, 0.5f})
            for (auto [a, b] : {std::pair(-1, -1), {-1, 1}, {1, 1}, {-1, -1}, {1, 1}, {1, -1}})
            {
                // Axis 0, side 0.5 and the pair (-1, -1) give the corner (0.5, 0.5, -0.5). The
                // factor side mirrors one coordinate between opposite faces, so that both have the
                // same winding as seen from outside.
                Vector3 corner;
                corner[axis] = side;
                corner[(axis + 1) % 3] = side * -a;
                corner[(axis + 2) % 3] = b * 0.5f;
                corners.push_back(center + corner * size);
            }
    return ToWorld(std::move(corners));
}

std::vector<Vector3> Collider::ToWorld(std::vector<Vector3> corners) const
{
    const Matrix4& place = transform()->localToWorld();
    for (Vector3& corner : corners)
        corner = Vector3(place * Vector4(corner, 1));
    // A negative determinant means that the object is mirrored, which flips each triangle;
    // swapping two of its corners turns it back.
    if (glm::determinant(place) < 0)
        for (std::size_t i = 0; i + 2 < corners.size(); i += 3)
            std::swap(corners[i], corners[i + 1]);
    return corners;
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
