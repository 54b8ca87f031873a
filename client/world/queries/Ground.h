#pragma once

#include "engine/physics/RaycastHit.h"

namespace RirUdero
{

/// Ground queries for characters, which start a little above their feet. Near ground is preferred to ground high above,
/// also where the land lies at or below height 0.
struct Ground
{
    // Layer masks, without missing layers
    static int Of(std::int32_t layer);
    static int floor();
    static int floorAndWater();
    static int all(); ///< includes walls

    static std::optional<RaycastHit> Below(Vector3 feet, int mask = floor());
    /// Returns the height of the floor or the water, whichever is higher.
    static std::optional<float> HeightBelow(Vector3 feet);
};

} // namespace RirUdero
