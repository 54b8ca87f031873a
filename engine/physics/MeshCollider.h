#pragma once

#include "engine/physics/Collider.h"
#include "engine/rendering/materials/Mesh.h"

namespace collision
{
class Triangles;
}

/// The triangles of a mesh, solid from their front. Colliders of one mesh share what casts need of it.
class MeshCollider : public Collider
{
    REGISTERED(MeshCollider)

public:
    MeshCollider();

    const Ref<Mesh>& mesh() const { return m_mesh; }
    /// Set it again after the mesh itself has changed.
    void setMesh(Ref<Mesh> mesh);
    std::vector<Vector3> Surface() const override;

protected:
    bool Fit(collision::Shape& shape) const override;

private:
    Ref<Mesh> m_mesh;
    mutable std::shared_ptr<const collision::Triangles> m_triangles; ///< made when first needed
};
