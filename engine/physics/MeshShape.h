#pragma once

#include "engine/physics/Shape.h"

#include <optional>
#include <span>

namespace collision
{
/// Triangles of a mesh in a tree for casts, shared by all its colliders.
class Triangles
{
public:
    /// Leaves out triangles without an area, or with invalid indices.
    Triangles(std::span<const Vector3> vertices, std::span<const std::uint32_t> indices);
    Triangles(const Triangles&) = delete;

    bool empty() const { return m_indices.empty(); }
    btBvhTriangleMeshShape& tree() const { return *m_tree; }
    const btVector3& min() const { return m_min; }
    const btVector3& max() const { return m_max; }

private:
    std::vector<Vector3> m_vertices;
    std::vector<std::uint32_t> m_indices;
    btTriangleIndexVertexArray m_view;
    mutable std::optional<btBvhTriangleMeshShape> m_tree;
    btVector3 m_min{BT_LARGE_FLOAT, BT_LARGE_FLOAT, BT_LARGE_FLOAT};
    btVector3 m_max = -m_min;
};

/// Mesh with any position, rotation and scale, mirrored too. Its triangles are solid from the front.
class MeshShape final : public Shape
{
public:
    /// False when no triangle has an area.
    bool Set(std::shared_ptr<const Triangles> triangles, const Matrix4& toWorld);

    bool Hit(const Sweep& sweep, Touch& nearest) const override;
    bool Overlap(const btConvexShape& other, const btTransform& place, Touch& deepest) const override;
    bool Overlaps(const Shape& other) const override;

private:
    bool HitByRay(const Sweep& ray, Touch& nearest) const;
    /// Always false for meshes that are not closed.
    bool Contains(const btVector3& point) const;

    std::shared_ptr<const Triangles> m_triangles;
    btTransform m_toWorld, m_toLocal; ///< with scale, so only valid for points
    bool m_mirrored = false;
};
} // namespace collision
