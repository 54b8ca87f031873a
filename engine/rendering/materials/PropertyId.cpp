/*
 * Turns names into small integer ids that stay the same until the program ends, and back. The
 * constructor looks a name up in one shared table and adds it when it is new. Scripts reach the
 * same table through the conversion functions at the end, which also accept a plain integer.
 */
#include "engine/rendering/materials/PropertyId.h"

#include "engine/objects/ScriptLine.h"
#include "engine/rendering/materials/ShaderTable.h"

#include <deque>

#include <lua.hpp>

namespace
{
struct Names
{
    std::deque<std::string> byId{{}}; ///< never moves its texts
    std::unordered_map<std::string_view, int> ids{{{}, 0}};
};

/// Static ids are made before main runs.
Names& TheNames()
{
    static Names names;
    return names;
}
} // namespace

PropertyId::PropertyId(std::string_view name)
{
    Names& names = TheNames();
    auto at = names.ids.find(name);
    if (at == names.ids.end())
    {
        names.byId.emplace_back(name);
        // The key must view the stored text, not the argument, which may end sooner. The first new
        // name gets id 1, since the empty name holds 0.
        at = names.ids.emplace(names.byId.back(), static_cast<int>(names.byId.size()) - 1).first;
    }
    value = at->second;
}

const std::string& PropertyId::name() const
{
    const Names& names = TheNames();
    // Ids out of range, such as -1, give the empty name.
    return names.byId[value > 0 && value < static_cast<int>(names.byId.size()) ? value : 0];
}

const ScriptOps TypeInfo<PropertyId>::ops{
    [](lua_State* L, const void* value) { lua_pushinteger(L, static_cast<const PropertyId*>(value)->value); },
    [](lua_State* L, int index, void* value)
    {
        auto& id = *static_cast<PropertyId*>(value);
        if (lua_type(L, index) != LUA_TSTRING)
        {
            id = static_cast<int>(lua_tointeger(L, index));
            return;
        }
        std::size_t size = 0;
        const char* text = lua_tolstring(L, index, &size);
        const std::string_view name(text, size);
        // Asked first, because the assignment below adds the name.
        const bool isNew = !TheNames().ids.contains(name);
        id = name;
        if (isNew && !IsShaderName(name))
            ScriptLine::Warn("No shader has a property \"" + id.name() + '"');
    },
    [](lua_State* L, int index) { return lua_type(L, index) == LUA_TSTRING || lua_isinteger(L, index); }};
