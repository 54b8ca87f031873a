#pragma once

#include "engine/objects/Type.h"

#include <array>

namespace RirUdero
{

/// Quality settings of an entity's body, from the scripts. -1 leaves a setting as it is.
struct EntityLooks
{
    std::int32_t skin = -1;
    std::int32_t material = -1;
    std::int32_t effect = -1;
    std::int32_t effectCulling = -1; ///< distance band from which on `effectCullingQuality` holds
    std::int32_t effectCullingQuality = 2;
    std::int32_t shadow = -1;
    std::int32_t shadowCulling = 1; ///< distance band beyond which the shadow is simple
    bool isShadowVisible = true;
    std::int32_t culling = -1; ///< row of the quality table: distance band from which on the body is hidden
    std::int32_t spring = -1;  ///< values other than -1 stop the spring bones
    std::array<std::int32_t, 3> decorate{-1, -1, -1}; ///< last distance band in which each group is shown
    bool isDecorateChanged = false;
    std::int32_t mountMaterial = -1;
    std::int32_t mountFur = -1;
    std::int32_t fur = -1;
    std::int32_t hair = -1;
    /// Row of the quality table with the distance band beyond which the body is animated in larger steps.
    std::int32_t animatorCulling = -1;
};

} // namespace RirUdero
