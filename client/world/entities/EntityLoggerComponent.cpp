/*
 * Copies the developers' log levels and the skill area switch from this component into the tables
 * of the Lua scripts. Changing a field does not reach the scripts by itself: RefreshLua has to be
 * called afterwards. RefreshFilterLua works apart from the fields and writes its list straight to
 * the logger's table.
 */
#include "client/world/entities/EntityLoggerComponent.h"

#include "engine/lua/LuaState.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

REGISTER_ENUM(EntityLoggerComponent::LoggerLevel)
{
    using Level = EntityLoggerComponent::LoggerLevel;
    c.Value("None", Level::None);
    c.Value("Normal", Level::Normal);
    c.Value("Deep", Level::Deep);
}

REGISTER(EntityLoggerComponent, Component)
{
    using L = EntityLoggerComponent;
    c.Field<&L::fightGizom>("fightGizom");
    c.Field<&L::fightBroascatLevel>("fightBroascatLevel");
    c.Field<&L::buffBroascatLevel>("buffBroascatLevel");
    c.Field<&L::entityFSMLevel>("entityFSMLevel");
    c.Field<&L::entityESKillLevel>("entityESKillLevel");
    c.Field<&L::entityNormalLevel>("entityNormalLevel");
    c.Field<&L::behaviourLevel>("behaviourLevel");
    c.Operation<&L::RefreshLua>("RefreshLua");
    c.Operation<&L::RefreshFilterLua>("RefreshFilterLua");
}

void EntityLoggerComponent::RefreshLua()
{
    if (!LuaState::isOpen())
        return;
    // The keys equal the field names and the levels are written as integers, so Deep arrives as 2.
    // If this table is missing, the fight table below is still served.
    if (LuaTable logger = LuaState::Get<LuaTable>("GEntityLogger"))
        for (const auto& [name, level] : {std::pair("fightBroascatLevel", fightBroascatLevel),
                                          {"buffBroascatLevel", buffBroascatLevel},
                                          {"entityFSMLevel", entityFSMLevel},
                                          {"entityESKillLevel", entityESKillLevel},
                                          {"entityNormalLevel", entityNormalLevel},
                                          {"behaviourLevel", behaviourLevel}})
            logger.Set(name, static_cast<std::int32_t>(level));
    if (LuaTable fight = LuaState::Get<LuaTable>("GFightDefine"))
        fight.Set("debug_skill_area_draw", fightGizom);
}

void EntityLoggerComponent::RefreshFilterLua(const std::vector<std::int32_t>& filter)
{
    // A closed Lua state yields an empty table, so one check covers both cases.
    LuaTable logger = LuaState::isOpen() ? LuaState::Get<LuaTable>("GEntityLogger") : LuaTable();
    if (!logger)
        return;
    if (filter.empty())
        return logger.Set("filterIds", LuaValue());
    // The ids become keys, so 7, 9, 7 gives two entries that are true, and a script can test an id
    // with one lookup.
    LuaTable ids = LuaTable::New();
    for (const std::int32_t id : filter)
        ids.Set(id, true);
    logger.Set("filterIds", ids);
}
