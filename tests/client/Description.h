#pragma once

#include "engine/lua/LuaState.h"
#include "engine/objects/SceneObject.h"

/// What scripts can read of an object, in one line each, so that two of them can be compared.
namespace Description
{
/// Reads `names` of `it`. References count as what they lead to, not as which one it is.
constexpr const char* c_read = R"lua(
    local lines = {}
    local function shown(value)
        local kind = type(value)
        if kind == "string" then return (value:gsub("%-?%d+", "")) end
        if kind == "number" then return string.format("%.4g", value) end
        if kind == "function" then return "function" end
        if kind ~= "table" and kind ~= "userdata" then return tostring(value) end
        local isNamed, name = pcall(function() return value.name end)
        if isNamed and type(name) == "string" then return "(" .. name:gsub("%-?%d+", "") .. ")" end
        return (tostring(value):gsub("0x%x+", ""))
    end
    for _, name in ipairs(names) do
        local isRead, value = pcall(function() return it[name] end)
        lines[#lines + 1] = name .. "=" .. (isRead and shown(value) or "error")
    end
    return table.concat(lines, "\n"))lua";

inline std::string Of(Counted& thing)
{
    // Which one it is, since when, and how long it is kept.
    static const std::set<std::string_view> c_own{"id",           "instanceId",   "entityId", "effectId",
                                                  "siblingIndex", "stime",        "time",     "particleCount",
                                                  "destroyTime",  "isDontDestroy"};
    std::string names, text;
    for (const Class* kind = &thing.classRecord(); kind; kind = kind->base())
        for (const Property& property : kind->properties())
            if ((property.marks & Marks::Read) && !property.isStatic && !c_own.contains(property.name))
                names += "'" + std::string(property.name) + "',";
    LuaState::Set("it", Ref(&thing));
    LuaState::Run("names = {" + names + "}", "=description");
    return std::string(thing.classRecord().name()) + "\n" +
           LuaState::Run(c_read, "=description").at(0).As<std::string>() + "\n";
}
} // namespace Description
