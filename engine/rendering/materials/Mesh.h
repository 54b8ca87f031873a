#pragma once

#include "engine/objects/Object.h"
#include "engine/rendering/textures/Color32.h"
#include "engine/rendering/textures/GpuResourceSlot.h"

#include <span>

/// Bones that move a vertex, with their weights.
struct BoneWeight
{
    std::array<std::uint16_t, 4> bones{};
    Vector4 weights{1, 0, 0, 0};

    REGISTERED_VALUE(BoneWeight)
};

/// Triangles of one material.
struct SubMesh
{
    std::vector<std::uint32_t> triangles; ///< index buffer, clockwise as seen from the front

    REGISTERED_VALUE(SubMesh)
};

/// Triangle mesh. Lists other than the vertices are empty or have the same length.
class Mesh : public Asset
{
    REGISTERED(Mesh)

public:
    const std::vector<Vector3>& vertices() const { return m_vertices; }
    /// Removes triangles whose vertices no longer exist.
    void setVertices(std::vector<Vector3> vertices);
    const std::vector<Vector3>& normals() const { return m_normals; }
    void setNormals(std::vector<Vector3> normals);
    const std::vector<Vector4>& tangents() const { return m_tangents; }
    void setTangents(std::vector<Vector4> tangents);
    const std::vector<Color>& colors() const { return m_colors; }
    void setColors(std::vector<Color> colors);
    const std::vector<Vector2>& uv() const { return m_uv; }
    void setUv(std::vector<Vector2> uv);
    const std::vector<Vector2>& uv2() const { return m_uv2; } ///< for lightmaps
    void setUv2(std::vector<Vector2> uv);

    /// Indices of all submeshes; setting them leaves one submesh.
    std::vector<std::uint32_t> triangles() const;
    void setTriangles(std::vector<std::uint32_t> triangles);
    int subMeshCount() const { return static_cast<int>(m_subMeshes.size()); }
    void setSubMeshCount(int count);
    const std::vector<std::uint32_t>& GetTriangles(int subMesh) const;
    void SetTriangles(std::vector<std::uint32_t> triangles, int subMesh);

    const std::vector<BoneWeight>& boneWeights() const { return m_boneWeights; }
    void setBoneWeights(std::vector<BoneWeight> weights);
    /// Matrices from mesh space to each bone's space, for the pose in which the mesh was made.
    const std::vector<Matrix4>& bindPoses() const { return m_bindPoses; }
    void setBindPoses(std::vector<Matrix4> poses);

    /// Recalculated whenever triangles are set; a value set by hand stays until then.
    const Bounds& bounds() const { return m_bounds; }
    void setBounds(const Bounds& bounds) { m_bounds = bounds; }
    void RecalculateBounds();
    void RecalculateNormals();
    void Clear();
    /// Independent copy.
    Ref<Mesh> Copy() const;

    /// Counts changes, so that the device knows when to upload the mesh again.
    std::uint32_t revision() const { return m_revision; }

    mutable GpuResourceSlot device;

    void OnAfterRead() override;

private:
    friend class SkinnedMeshRenderer;

    std::vector<Vector3> m_vertices;
    std::vector<Vector3> m_normals;
    std::vector<Vector4> m_tangents;
    std::vector<Color> m_colors;
    std::vector<Vector2> m_uv;
    std::vector<Vector2> m_uv2;
    std::vector<SubMesh> m_subMeshes{SubMesh()};
    std::vector<BoneWeight> m_boneWeights;
    std::vector<Matrix4> m_bindPoses;
    Bounds m_bounds;
    std::uint32_t m_revision = 0;
};
