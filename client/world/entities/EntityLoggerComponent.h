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
    /// The scripts write of these entities alone; of all for an empty list.
    void RefreshFilterLua(const std::vector<std::int32_t>& filter);
};

} // namespace RirUdero

ENUMERATION(RirUdero::EntityLoggerComponent::LoggerLevel)
