#pragma once

#include "engine/physics/RaycastHit.h"

#include <span>

/// Casts against the colliders of all scenes, as they stand at the call. Triggers are hit too; switched-off
/// colliders are not. Without a mask all layers count. The length may be infinite; a direction of no length
/// hits nothing. A ray does not hit what it starts on or in, except that one straight down finds the mesh that
/// it starts on. A sphere or box hits at distance 0 what it touches at the start and presses against.
class Physics
{
public:
    REGISTERED_VALUE(Physics)

    /// The nearest hit. `hit` stays as it is when there is none.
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

    /// All hits, the nearest first, one for each collider.
    static std::vector<RaycastHit> RaycastAll(Vector3 origin, Vector3 direction, float length = INFINITY,
                                              int mask = -1);
    static std::vector<RaycastHit> SphereCastAll(Vector3 origin, float radius, Vector3 direction,
                                                 float length = INFINITY, int mask = -1);
    static std::vector<RaycastHit> BoxCastAll(Vector3 center, Vector3 halfSize, Vector3 direction,
                                              Quaternion rotation = c_identity, float length = INFINITY,
                                              int mask = -1);

    /// The same into the caller's room, without allocating; gives their number. The nearest fill it.
    static int RaycastInto(std::span<RaycastHit> room, Vector3 origin, Vector3 direction,
                           float length = INFINITY, int mask = -1);
    static int SphereCastInto(std::span<RaycastHit> room, Vector3 origin, float radius, Vector3 direction,
                              float length = INFINITY, int mask = -1);
    static int BoxCastInto(std::span<RaycastHit> room, Vector3 center, Vector3 halfSize, Vector3 direction,
                           Quaternion rotation = c_identity, float length = INFINITY, int mask = -1);
};
