#pragma once

#include "engine/physics/NavMeshData.h"

#include <span>

class SceneObject;

/// For whom a navigation mesh is made. The measures are those of a character mover.
struct NavMeshSettings
{
    float radius = 0.5f; ///< how far it keeps from walls and edges
    float height = 2;
    float slope = 45; ///< degrees
    float step = 0.3f;
    float cellSize = 0.25f; ///< the finer, the closer it follows the ground, and the longer it takes

    REGISTERED_VALUE(NavMeshSettings)
};

/// Makes navigation meshes from triangles, each of which belongs to an area. Those that are too steep, or of
/// area -1, are obstacles.
class NavMeshBuilder
{
public:
    void AddTriangles(std::span<const Vector3> corners, std::span<const std::uint32_t> triangles,
                      int area = 0);

    /// What the surfaces on and below the object take in.
    void Add(const SceneObject& object);

    /// Throws a reason when the settings or the ground allow none.
    Ref<NavMeshData> Build(const NavMeshSettings& settings = {}) const;

private:
    std::vector<Vector3> m_corners;
    std::vector<int> m_triangles;
    std::vector<std::uint8_t> m_areas; ///< of the triangles, as Recast counts them
};
