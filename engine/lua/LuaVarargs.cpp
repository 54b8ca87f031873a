#include "engine/lua/LuaVarargs.h"

#include "engine/io/Text.h"
#include "engine/lua/Convert.h"
#include "engine/lua/Protected.h"
#include "engine/objects/Object.h"

const ScriptOps TypeInfo<LuaVarargs>::ops{[](lua_State* L, const void*) { lua_pushnil(L); },
                                          [](lua_State* L, int index, void* value)
                                          {
                                              auto& values = static_cast<LuaVarargs*>(value)->values;
                                              for (int top = lua_gettop(L); index <= top; ++index)
                                                  values.push_back(LuaValue::At(L, index));
                                          },
                                          [](lua_State*, int) { return true; }};

static std::string TextAt(lua_State* L, int index)
{
    if (lua_isinteger(L, index))
        return ToText(TextArg(static_cast<std::int64_t>(lua_tointeger(L, index))));
    if (lua_type(L, index) == LUA_TNUMBER)
        return ToText(TextArg(lua_tonumber(L, index)));
    if (lua_isboolean(L, index))
        return ToText(TextArg(lua_toboolean(L, index) != 0));
    if (auto* proxy = lua::At<lua::ObjectProxy>(L, index, lua::Holds::Object))
    {
        auto* object = dynamic_cast<Object*>(proxy->handle->object);
        return object ? object->name() : std::string(proxy->kind->name());
    }
    std::size_t length = 0;
    const char* text = lua_tolstring(L, index, &length);
    if (!text)
        return std::string(luaL_typename(L, index));
    return {text, length};
}

std::string ToText(const LuaValue& value)
{
    std::string text;
    if (!value.isNil())
        lua::Protected(
            [&](lua_State* L)
            {
                value.Push(L);
                text = TextAt(L, 1);
            });
    return text;
}
