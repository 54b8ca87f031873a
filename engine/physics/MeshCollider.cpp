/*
 * Fits the triangles of a mesh to a collider's transform: setMesh drops the set in use and calls
 * Reshape, and Fit fetches one when it has none, from a cache that colliders of the same mesh
 * share.
 */
#include "engine/physics/MeshCollider.h"

#include "engine/objects/Register.h"
#include "engine/objects/Transform.h"
#include "engine/physics/MeshShape.h"

REGISTER(MeshCollider, Collider)
{
    c.Property<&MeshCollider::mesh, &MeshCollider::setMesh>("mesh", Marks::All);
}

namespace
{
struct Sorted
{
    std::uint32_t revision;
    // Weak, so the cache keeps no set alive: it goes with the last collider or shape that holds
    // it.
    std::weak_ptr<const collision::Triangles> triangles;
};

std::shared_ptr<const collision::Triangles> TrianglesOf(const Mesh& mesh)
{
    static std::unordered_map<int, Sorted> s_sorted; // by the mesh's id
    auto known = s_sorted.find(mesh.id());
    if (known != s_sorted.end() && known->second.revision == mesh.revision())
        if (auto triangles = known->second.triangles.lock())
            return triangles;
    std::erase_if(s_sorted, [](const auto& one) { return one.second.triangles.expired(); });
    auto triangles = std::make_shared<collision::Triangles>(mesh.vertices(), mesh.triangles());
    // A new revision replaces the entry here, while colliders that still hold the old set keep it
    // until their next setMesh.
    s_sorted[mesh.id()] = {mesh.revision(), triangles};
    return triangles;
}
} // namespace

MeshCollider::MeshCollider() : Collider(std::make_unique<collision::MeshShape>()) {}

void MeshCollider::setMesh(Ref<Mesh> mesh)
{
    m_mesh = std::move(mesh);
    m_triangles = nullptr;
    Reshape();
}

std::vector<Vector3> MeshCollider::Surface() const
{
    std::vector<Vector3> corners;
    if (m_mesh)
        for (std::uint32_t corner : m_mesh->triangles())
            corners.push_back(m_mesh->vertices()[corner]);
    return ToWorld(std::move(corners));
}

bool MeshCollider::Fit(collision::Shape& shape) const
{
    if (!m_triangles && m_mesh)
        m_triangles = TrianglesOf(*m_mesh);
    return static_cast<collision::MeshShape&>(shape).Set(m_triangles, transform()->localToWorld());
}
