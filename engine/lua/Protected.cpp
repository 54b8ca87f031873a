#include "engine/lua/Protected.h"

#include "engine/lua/Convert.h"
#include "engine/lua/Guarded.h"

#include <exception>

namespace lua
{

namespace
{
struct Act
{
    void (*run)(lua_State*, void*);
    void* context;
    std::exception_ptr problem; ///< an exception of the program, which is no script error
};

int Run(lua_State* L)
{
    Act& act = *static_cast<Act*>(lua_touserdata(L, 1));
    lua_settop(L, 0);
    try
    {
        act.run(L, act.context);
    }
    catch (const std::exception&)
    {
        act.problem = std::current_exception();
    }
    return 0;
}

int AddTrace(lua_State* L)
{
    luaL_traceback(L, L, PushMessage(L, 1), 1);
    return 1;
}

// Last line of a script that got no memory: the error itself names none.
lua_Debug s_hungry{};
std::uint64_t s_hungryCall = 0;
} // namespace

const char* PushMessage(lua_State* L, int index)
{
    constexpr std::size_t c_long = 200;
    const char* text = luaL_tolstring(L, index, nullptr);
    if (!lua_istable(L, index) || !std::string_view(text).starts_with("table: "))
        return text;
    std::string fields;
    for (lua_pushnil(L); lua_next(L, index); lua_pop(L, 1))
        if (lua_type(L, -2) == LUA_TSTRING && fields.size() < c_long)
        {
            fields.append(fields.empty() ? "{" : ", ").append(lua_tostring(L, -2)).append(" = ");
            fields += luaL_tolstring(L, -1, nullptr);
            lua_pop(L, 1);
        }
    return fields.empty() ? text : lua_pushfstring(L, "%s}", fields.c_str());
}

std::string ErrorText(lua_State* L, int status)
{
    if (lua_type(L, -1) != LUA_TSTRING)
        return "Unknown script error";
    std::size_t length = 0;
    const char* text = lua_tolstring(L, -1, &length);
    std::string message(text, length);
    if (status == LUA_ERRMEM && s_hungryCall == ScriptCall::number())
        message =
            std::string(s_hungry.short_src) + ":" + std::to_string(s_hungry.currentline) + ": " + message;
    return message;
}

void RunProtected(void (*run)(lua_State*, void*), void* context)
{
    lua_State* L = LuaState::running();
    if (!L)
        throw LuaError("The script state is not open");
    if (!lua_checkstack(L, 3))
        throw LuaError("The script stack is full");
    const CallInProgress call; // whatever is done there may run scripts
    const ScriptCall script;
    Act act{run, context, nullptr};
    const int handler = lua_gettop(L) + 1;
    lua_pushcfunction(L, &AddTrace);
    lua_pushcfunction(L, &Run);
    lua_pushlightuserdata(L, &act);
    int status;
    {
        const LuaState::Running running(L);
        status = lua_pcall(L, 1, 0, handler);
    }
    if (status != LUA_OK) [[unlikely]]
    {
        const std::string message = ErrorText(L, status);
        lua_settop(L, handler - 1);
        throw LuaError(message);
    }
    lua_settop(L, handler - 1);
    if (act.problem) [[unlikely]]
        std::rethrow_exception(act.problem);
}

void NoteLackOfMemory()
{
    lua_Debug at{};
    if (!FindLine(LuaState::running(), at))
        return;
    s_hungry = at;
    s_hungryCall = ScriptCall::number();
}

namespace
{
struct Reading
{
    const Type& type;
    void* to;
};

int ReadFirst(lua_State* L)
{
    auto* reading = static_cast<Reading*>(lua_touserdata(L, 2));
    Read(L, 1, reading->type, reading->to);
    return 0;
}
} // namespace

bool TryRead(lua_State* L, int index, const Type& type, void* to)
{
    if (ConversionRank(L, index, type) < 0)
        return false;
    if (type.kind < Kind::Enum) // cannot fail any more
    {
        Read(L, index, type, to);
        return true;
    }
    index = lua_absindex(L, index);
    Reading reading{type, to};
    lua_pushcfunction(L, &ReadFirst);
    lua_pushvalue(L, index);
    lua_pushlightuserdata(L, &reading);
    bool read = lua_pcall(L, 2, 0, 0) == LUA_OK;
    if (!read)
        lua_pop(L, 1);
    return read;
}

} // namespace lua
