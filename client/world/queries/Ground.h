#pragma once

#include "engine/physics/RaycastHit.h"

namespace RirUdero
{

/// The ground as those who move on it look for it: from a little above their feet. What is near counts before what is
/// high above, also where the land lies at height 0 or under it.
struct Ground
{
    // Masks of layers, without those that there are not.
    static int Of(std::int32_t layer);
    static int floor();
    static int floorAndWater();
    static int all(); ///< walls too

    static std::optional<RaycastHit> Below(Vector3 feet, int mask = floor());
    /// The floor or the water, whichever is higher.
    static std::optional<float> HeightBelow(Vector3 feet);
};

} // namespace RirUdero
