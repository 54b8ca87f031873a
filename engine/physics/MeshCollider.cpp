#include "engine/physics/MeshCollider.h"

#include "engine/objects/Register.h"
#include "engine/objects/Transform.h"
#include "engine/physics/MeshShape.h"

REGISTER(MeshCollider, Collider) {}

MeshCollider::MeshCollider() : Collider(std::make_unique<collision::MeshShape>()) {}

void MeshCollider::SetTriangles(std::span<const Vector3> vertices, std::span<const std::uint32_t> indices)
{
    m_triangles = std::make_shared<collision::Triangles>(vertices, indices);
    Reshape();
}

bool MeshCollider::Fit(collision::Shape& shape) const
{
    return static_cast<collision::MeshShape&>(shape).Set(m_triangles, transform()->localToWorld());
}
