#pragma once

#include "engine/objects/Component.h"

namespace RirUdero
{

/// Switches for developers. The scripts read them from their own tables.
class EntityLoggerComponent : public Component
{
    REGISTERED(EntityLoggerComponent)

public:
    enum class LoggerLevel : std::int32_t
    {
        None = 0,
        Normal = 1,
        Deep = 2
    };

    bool fightGizom = false; ///< draws the areas of skills
    LoggerLevel fightBroascatLevel = LoggerLevel::None;
    LoggerLevel buffBroascatLevel = LoggerLevel::None;
    LoggerLevel entityFSMLevel = LoggerLevel::None;
    LoggerLevel entityESKillLevel = LoggerLevel::None;
    LoggerLevel entityNormalLevel = LoggerLevel::None;
    LoggerLevel behaviourLevel = LoggerLevel::None;

    void RefreshLua();
    /// Restricts the scripts' log to these entities; an empty list removes the restriction.
    void RefreshFilterLua(const std::vector<std::int32_t>& filter);
};

} // namespace RirUdero

ENUMERATION(RirUdero::EntityLoggerComponent::LoggerLevel)
