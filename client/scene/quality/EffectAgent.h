#pragma once

#include "engine/objects/Type.h"

/// Shows as much of the effect object that it sits on as a quality level allows. The fights have the component.
class EffectAgent
{
public:
    REGISTERED_VALUE(EffectAgent)

    static constexpr const char* c_component = "VIrad::Fight::ETQualityAgent";

    virtual ~EffectAgent() = default;

    /// The kind of entity that the effect belongs to; -1 shows all.
    virtual void SetOwner(std::int32_t entityType) = 0;
    /// Stories may show more particles.
    virtual void MarkAsStory() = 0;
    /// Unless forced, only when the level has changed.
    virtual void ShowByQuality(std::int32_t level, bool force) = 0;
};

/// A character whose effects follow its own quality.
class EffectOwner
{
public:
    REGISTERED_VALUE(EffectOwner)

    struct Look
    {
        std::int32_t boneEffectQuality; ///< 0 is not set
        std::int32_t entityType;
        bool isUI; ///< stands in the interface
    };

    virtual ~EffectOwner() = default;
    virtual Look effectLook() const = 0;
};
