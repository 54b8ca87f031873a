#pragma once

#include "engine/objects/State.h"
#include "engine/physics/RaycastHit.h"

/// Searches for the world's ground, walls and water. The queries of the world and of fights use it.
struct WorldGround
{
    // Masks of one layer each
    static int floor();
    static int wall();
    static int water();

    /// Height above a point at which the search for its ground starts; scripts may change it.
    static inline State<float> floorHeightOffset = 4;
    struct Look
    {
        Vector3 from;
        float length;
    };
    /// Returns the start and length of a search that begins `offset` above a point. A height of 0 or less mostly means
    /// an unknown one: the search then begins high above everything and ends at the same height, unless it is a short
    /// one.
    static Look LookFrom(Vector3 point, float length, float offset = floorHeightOffset);

    // Return the first hit straight below, within that length.
    static std::optional<RaycastHit> Below(Vector3 from, float length, int mask = floor());
    static std::optional<RaycastHit> SphereBelow(Vector3 from, float radius, float length,
                                                 int mask = floor());
    /// Uses a cube with edges of twice that length.
    static std::optional<RaycastHit> BoxBelow(Vector3 from, float halfSize, float length, int mask = floor());

    /// Returns the height of a point above the water, negative below; nothing without water.
    static std::optional<float> HeightAboveWater(Vector3 point);
};
