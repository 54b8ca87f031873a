#pragma once

#include "client/core/QualityManager.h"
#include "engine/objects/State.h"

/// Numbers that the scripts give for each quality level. What a number means belongs to its id.
class GlobalQualitySetting
{
public:
    REGISTERED_VALUE(GlobalQualitySetting)

    struct Quality
    {
        std::int32_t slow = 0, low = 0, mid = 0, high = 0, shigh = 0;

        REGISTERED_VALUE(Quality)
    };

    static inline State<std::unordered_map<std::int32_t, Quality>> s_QualityMap;

    /// A known id keeps its numbers; that is an error.
    static void AddQuality(std::int32_t id, std::int32_t slow, std::int32_t low, std::int32_t mid,
                           std::int32_t high, std::int32_t shigh);
    static void SetQualityValue(std::int32_t id, std::int32_t slow, std::int32_t low, std::int32_t mid,
                                std::int32_t high, std::int32_t shigh);
    /// -1 for an unknown id, and where there is no number for the level.
    static std::int32_t GetQuality(std::int32_t id, QualityManager::QualityLevel level);
    static std::int32_t GetQuality(std::int32_t id) { return GetQuality(id, QualityManager::currentLevel()); }
};
