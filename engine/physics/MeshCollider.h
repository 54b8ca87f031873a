#pragma once

#include "engine/physics/Collider.h"
#include "engine/rendering/materials/Mesh.h"

namespace collision
{
class Triangles;
}

/// Triangles of a mesh, solid from the front. Colliders of the same mesh share its data for casts.
class MeshCollider : public Collider
{
    REGISTERED(MeshCollider)

public:
    MeshCollider();

    const Ref<Mesh>& mesh() const { return m_mesh; }
    /// Call it again after the mesh itself has changed.
    void setMesh(Ref<Mesh> mesh);
    std::vector<Vector3> Surface() const override;

protected:
    bool Fit(collision::Shape& shape) const override;

private:
    Ref<Mesh> m_mesh;
    mutable std::shared_ptr<const collision::Triangles> m_triangles; ///< made at the first use
};
