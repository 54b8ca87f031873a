#pragma once

#include "engine/objects/State.h"
#include "engine/physics/RaycastHit.h"

/// How the world's ground, walls and water are found. The queries of the world and of fights stand on this.
struct WorldGround
{
    // Masks of one layer each.
    static int floor();
    static int wall();
    static int water();

    /// So far above a point a look for its ground begins; scripts may change it.
    static inline State<float> floorHeightOffset = 4;
    struct Look
    {
        Vector3 from;
        float length;
    };
    /// From so far above a point down. At a height of 0 or less, which mostly means an unknown one, it begins high above
    /// everything and ends where it would have ended; a short one could not, and stays near the point.
    static Look LookFrom(Vector3 point, float length, float offset = floorHeightOffset);

    // The first thing straight below, none within that length.
    static std::optional<RaycastHit> Below(Vector3 from, float length, int mask = floor());
    static std::optional<RaycastHit> SphereBelow(Vector3 from, float radius, float length,
                                                 int mask = floor());
    /// For a cube of so many units to each side.
    static std::optional<RaycastHit> BoxBelow(Vector3 from, float halfSize, float length, int mask = floor());

    /// How far a point is above the water, negative below; none where there is no water.
    static std::optional<float> HeightAboveWater(Vector3 point);
};
