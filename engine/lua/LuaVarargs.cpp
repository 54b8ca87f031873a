#include "engine/lua/LuaVarargs.h"

#include "engine/io/Text.h"
#include "engine/lua/Convert.h"
#include "engine/objects/Object.h"

const ScriptOps TypeInfo<LuaVarargs>::ops{[](lua_State* L, const void*) { lua_pushnil(L); },
                                          [](lua_State* L, int index, void* value)
                                          {
                                              auto& values = static_cast<LuaVarargs*>(value)->values;
                                              for (int top = lua_gettop(L); index <= top; ++index)
                                                  values.push_back(LuaValue::At(L, index));
                                          },
                                          [](lua_State*, int) { return true; }};

std::string ToText(const LuaValue& value)
{
    if (value.isNil())
        return {};
    lua_State* L = LuaState::running();
    lua::StackGuard guard(L);
    value.Push(L);
    if (lua_isinteger(L, -1))
        return ToText(TextArg(static_cast<std::int64_t>(lua_tointeger(L, -1))));
    if (lua_type(L, -1) == LUA_TNUMBER)
        return ToText(TextArg(lua_tonumber(L, -1)));
    if (lua_isboolean(L, -1))
        return ToText(TextArg(lua_toboolean(L, -1) != 0));
    if (auto* proxy = lua::At<lua::ObjectProxy>(L, -1, lua::Holds::Object))
    {
        auto* object = dynamic_cast<Object*>(proxy->handle->object);
        return object ? object->name() : std::string(proxy->kind->name());
    }
    std::size_t length = 0;
    const char* text = lua_tolstring(L, -1, &length);
    if (!text)
        return std::string(luaL_typename(L, -1));
    return {text, length};
}
