#pragma once

#include "engine/physics/NavMeshData.h"

#include <span>

class SceneObject;

/// Dimensions of the characters for whom a navigation mesh is built, as for the character controller.
struct NavMeshSettings
{
    float radius = 0.5f; ///< minimum distance from walls and edges
    float height = 2;
    float slope = 45; ///< maximum, in degrees
    float step = 0.3f;
    float cellSize = 0.25f; ///< smaller cells follow the ground more closely, but take longer

    REGISTERED_VALUE(NavMeshSettings)
};

/// Builds navigation meshes from triangles with an area type. Steep ones, and those of
/// area -1, are obstacles.
class NavMeshBuilder
{
public:
    void AddTriangles(std::span<const Vector3> corners, std::span<const std::uint32_t> triangles,
                      int area = 0);

    /// Adds the surfaces on and below the object.
    void Add(const SceneObject& object);

    /// Throws the reason when the settings or the ground allow no mesh.
    Ref<NavMeshData> Build(const NavMeshSettings& settings = {}) const;

private:
    std::vector<Vector3> m_corners;
    std::vector<int> m_triangles;
    std::vector<std::uint8_t> m_areas; ///< of the triangles, as Recast counts them
};
