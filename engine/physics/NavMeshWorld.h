#pragma once

// Include it only in the .cpp files of this folder: it includes Detour.

#include "engine/physics/NavMeshData.h"
#include "engine/physics/OffMeshLink.h"

#include <DetourNavMesh.h>
#include <DetourNavMeshQuery.h>
#include <DetourNode.h>

/// Navigation mesh of all open scenes, with the links between its parts.
namespace NavMeshWorld
{
/// Maximum number of polygons in a search.
constexpr int c_maxNodes = 65535;

/// `owner` identifies the mesh for `Remove`.
void Add(const void* owner, const NavMeshData& mesh);
void Remove(const void* owner);

/// Adds a link, or updates it to the current positions.
void SetLink(const OffMeshLink& link);
void RemoveLink(const OffMeshLink& link);
/// Removes the links that are destroyed at the end of the frame.
void DropDestroyedLinks();

/// Updates the mesh and returns the query object. Null without any mesh.
dtNavMeshQuery* Query();

struct Point
{
    dtPolyRef polygon = 0; ///< 0 for none
    Vector3 position{0};
};

/// Distance for the nearest point: direct, or vertical where there is ground, as for a standing
/// character.
enum class By
{
    Distance,
    Height
};
/// Nearest point of the mesh in a box around the given one, of the polygons that `accepts` allows.
Point Nearest(const dtNavMeshQuery& query, Vector3 to, Vector3 reach, By by, const dtQueryFilter& filter,
              const std::function<bool(dtPolyRef, Vector3)>& accepts);
/// Nearest point for the ends of paths and links.
Point Ground(const dtNavMeshQuery& query, Vector3 to, const dtQueryFilter& filter,
             Vector2 tolerance = {0.5f, 1});
} // namespace NavMeshWorld
