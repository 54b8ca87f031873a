#include "engine/lua/Syntax.h"

#include "engine/io/Utf8.h"

#include <memory>

#include <lua.hpp>

std::string SyntaxError(std::string_view source, const std::string& name)
{
    source = Utf8::WithoutMark(source);
    std::unique_ptr<lua_State, decltype(&lua_close)> state(luaL_newstate(), &lua_close);
    std::string chunk = "=" + name;
    if (luaL_loadbufferx(state.get(), source.data(), source.size(), chunk.c_str(), "t") == LUA_OK)
        return {};
    return lua_tostring(state.get(), -1);
}
