#pragma once

// Only the .cpp files of this folder include this: it brings Detour along.

#include "engine/physics/NavMeshData.h"
#include "engine/physics/OffMeshLink.h"

#include <DetourNavMesh.h>
#include <DetourNavMeshQuery.h>
#include <DetourNode.h>

/// The navigation meshes of all open scenes in one, with the links over it.
namespace NavMeshWorld
{
/// The most polygons that Detour can search at a time.
constexpr int c_maxNodes = 65535;

/// The owner is whoever will remove it.
void Add(const void* owner, const NavMeshData& mesh);
void Remove(const void* owner);

/// Takes the link as it stands now.
void SetLink(const OffMeshLink& link);
void RemoveLink(const OffMeshLink& link);
/// Removes those that only wait for the end of the frame.
void DropDestroyedLinks();

/// Up to date with all of them. None without any mesh.
dtNavMeshQuery* Query();

struct Point
{
    dtPolyRef polygon = 0; ///< 0 when there is none
    Vector3 position{0};
};

/// How a polygon's nearest point is meant: by the straight distance, or straight below and above where there is
/// any, as for someone who stands there.
enum class By
{
    Distance,
    Height
};
/// The nearest point of the mesh in a box around the given one that `accepts` finds near enough.
Point Nearest(const dtNavMeshQuery& query, Vector3 to, Vector3 reach, By by, const dtQueryFilter& filter,
              const std::function<bool(dtPolyRef, Vector3)>& accepts);
/// The same for the ends of paths and links.
Point Ground(const dtNavMeshQuery& query, Vector3 to, const dtQueryFilter& filter,
             Vector2 tolerance = {0.5f, 1});
} // namespace NavMeshWorld
