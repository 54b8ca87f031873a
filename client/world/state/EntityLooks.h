#pragma once

#include "engine/objects/Type.h"

#include <array>

namespace RirUdero
{

/// What the scripts ask of an entity's looks, and its avatar holds. -1 leaves a thing as it is.
struct EntityLooks
{
    std::int32_t skin = -1;
    std::int32_t material = -1;
    std::int32_t effect = -1;
    std::int32_t effectCulling = -1; ///< from that distance on it has effects of at most that quality
    std::int32_t effectCullingQuality = 2;
    std::int32_t shadow = -1;
    std::int32_t shadowCulling = 1; ///< beyond that distance the shadow is a simple one
    bool isShadowVisible = true;
    std::int32_t culling = -1; ///< row of the quality table that says from which distance on it is hidden
    std::int32_t spring = -1;  ///< any other number stops the spring bones
    std::array<std::int32_t, 3> decorate{-1, -1, -1}; ///< the last distance at which each group is shown
    bool isDecorateChanged = false;
    std::int32_t mountMaterial = -1;
    std::int32_t mountFur = -1;
    std::int32_t fur = -1;
    std::int32_t hair = -1;
    /// Row of the quality table: beyond that distance it moves in larger steps.
    std::int32_t animatorCulling = -1;
};

} // namespace RirUdero
