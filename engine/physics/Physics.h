#pragma once

#include "engine/physics/RaycastHit.h"

#include <span>

/// Ray, sphere and box casts against the colliders of all scenes at their current positions, with triggers,
/// without disabled ones. Without a mask all layers count. The length may be infinite; a direction of length
/// 0 hits nothing. A ray does not hit what it starts on or in, except that one straight down hits the mesh
/// that it starts on. A sphere or box hits at distance 0 what it touches at the start and moves towards.
class Physics
{
public:
    REGISTERED_VALUE(Physics)

    /// Finds the nearest hit. `hit` is unchanged when there is none.
    static bool Raycast(Vector3 origin, Vector3 direction, RaycastHit& hit, float length = INFINITY,
                        int mask = -1);
    static bool Raycast(const Ray& ray, RaycastHit& hit, float length = INFINITY, int mask = -1)
    {
        return Raycast(ray.origin, ray.direction, hit, length, mask);
    }
    static bool SphereCast(Vector3 origin, float radius, Vector3 direction, RaycastHit& hit,
                           float length = INFINITY, int mask = -1);
    static bool BoxCast(Vector3 center, Vector3 halfSize, Vector3 direction, RaycastHit& hit,
                        Quaternion rotation = c_identity, float length = INFINITY, int mask = -1);

    /// Finds all hits, one for each collider, sorted by distance.
    static std::vector<RaycastHit> RaycastAll(Vector3 origin, Vector3 direction, float length = INFINITY,
                                              int mask = -1);
    static std::vector<RaycastHit> SphereCastAll(Vector3 origin, float radius, Vector3 direction,
                                                 float length = INFINITY, int mask = -1);
    static std::vector<RaycastHit> BoxCastAll(Vector3 center, Vector3 halfSize, Vector3 direction,
                                              Quaternion rotation = c_identity, float length = INFINITY,
                                              int mask = -1);

    /// Writes the nearest hits to the caller's array, without allocating. Returns their number.
    static int RaycastInto(std::span<RaycastHit> room, Vector3 origin, Vector3 direction,
                           float length = INFINITY, int mask = -1);
    static int SphereCastInto(std::span<RaycastHit> room, Vector3 origin, float radius, Vector3 direction,
                              float length = INFINITY, int mask = -1);
    static int BoxCastInto(std::span<RaycastHit> room, Vector3 center, Vector3 halfSize, Vector3 direction,
                           Quaternion rotation = c_identity, float length = INFINITY, int mask = -1);
};
