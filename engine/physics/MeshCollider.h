#pragma once

#include "engine/physics/Collider.h"

#include <span>

namespace collision
{
class Triangles;
}

class MeshCollider : public Collider
{
    REGISTERED(MeshCollider)

public:
    MeshCollider();

    void SetTriangles(std::span<const Vector3> vertices, std::span<const std::uint32_t> indices);

protected:
    bool Fit(collision::Shape& shape) const override;

private:
    std::shared_ptr<const collision::Triangles> m_triangles;
};
