#include "engine/lua/Sockets.h"

#include "engine/lua/Classes.h"
#include "engine/lua/FileLimits.h"
#include "engine/lua/Libraries.h"
#include "engine/lua/LoopGuard.h"

#include <algorithm>
#include <chrono>

extern "C" int luaopen_socket_core(lua_State* L);

namespace
{
constexpr const char* c_kinds[] = {"tcp{master}", "tcp{client}", "tcp{server}", "udp{connected}",
                                   "udp{unconnected}"};

/// Calls the library's function, below its arguments on the stack, and counts how long it waits. Leaves the results.
int CallAndCount(lua_State* L, int arguments)
{
    const int below = lua_gettop(L) - arguments - 1;
    const auto start = std::chrono::steady_clock::now();
    lua_call(L, arguments, LUA_MULTRET);
    LoopGuard::CountWaiting(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    return lua_gettop(L) - below;
}

/// For functions whose time is out of our hands, but never long.
int Wait(lua_State* L)
{
    LoopGuard::WaitingTime(L);
    lua_pushvalue(L, lua_upvalueindex(1));
    lua_insert(L, 1);
    return CallAndCount(L, lua_gettop(L) - 1);
}

int Sleep(lua_State* L)
{
    luaL_argcheck(L, luaL_checknumber(L, 1) <= LoopGuard::WaitingTime(L), 1, "too long for a frame");
    return Wait(L);
}

/// Replaces the list at the index by one of sockets alone: the library believes whatever tells it a descriptor.
void KeepSockets(lua_State* L, int index)
{
    if (lua_isnil(L, index))
        return;
    luaL_checktype(L, index, LUA_TTABLE);
    lua_newtable(L);
    for (lua_Integer i = 1; lua_geti(L, index, i) != LUA_TNIL; ++i)
    {
        const bool isSocket =
            std::ranges::any_of(c_kinds, [&](const char* kind) { return luaL_testudata(L, -1, kind); });
        luaL_argcheck(L, isSocket, index, "sockets expected");
        lua_rawseti(L, -2, i);
    }
    lua_pop(L, 1);
    lua_replace(L, index);
}

/// select(receivers, senders, timeout): without one it would wait for ever.
int Select(lua_State* L)
{
    const double left = LoopGuard::WaitingTime(L), wanted = luaL_optnumber(L, 3, -1);
    lua_settop(L, 2);
    KeepSockets(L, 1);
    KeepSockets(L, 2);
    lua_pushnumber(L, wanted >= 0 ? std::min(wanted, left) : left);
    return Wait(L);
}

/// Methods that wait for as long as the socket's timeout says. The functions that set and get it are in the upvalues after
/// the library's own.
int WaitForSocket(lua_State* L)
{
    const double left = LoopGuard::WaitingTime(L);
    const auto setTotal = [&](double seconds)
    {
        lua_pushvalue(L, lua_upvalueindex(2));
        lua_pushvalue(L, 1);
        lua_pushnumber(L, seconds);
        lua_pushliteral(L, "t");
        lua_call(L, 3, 0);
    };
    const int arguments = lua_gettop(L);
    luaL_checkstack(L, arguments + 8, nullptr);
    lua_pushvalue(L, lua_upvalueindex(3));
    lua_pushvalue(L, 1);
    lua_call(L, 1, 2);
    const double total = lua_tonumber(L, -1);
    lua_pop(L, 2);
    setTotal(total >= 0 ? std::min(total, left) : left);
    lua_pushvalue(L, lua_upvalueindex(1));
    for (int i = 1; i <= arguments; ++i)
        lua_pushvalue(L, i);
    const int results = CallAndCount(L, arguments);
    luaL_checkstack(L, 8, nullptr);
    setTotal(total);
    return results;
}

/// To close a socket may wait as well, until all is sent.
int SetOption(lua_State* L)
{
    luaL_argcheck(L, std::string_view(luaL_checkstring(L, 2)) != "linger", 2, "not for scripts");
    return lua::CallReplaced(L);
}

/// Machines are often called after their owners.
int TellNoName(lua_State* L)
{
    lua_pushliteral(L, "localhost");
    return 1;
}

/// The library's own has no limit of time.
constexpr const char* c_connect = R"(
local core = ...
local makers = { inet = core.tcp4, inet6 = core.tcp6 }
local any = core.tcp
function core.connect(address, port, localAddress, localPort, family)
    local socket, problem = (makers[family] or any)()
    local isFine = socket
    if isFine and localAddress then
        isFine, problem = socket:bind(localAddress, localPort or 0)
    end
    if isFine then
        isFine, problem = socket:connect(address, port)
    end
    if isFine then
        return socket
    end
    if socket then
        socket:close()
    end
    return nil, problem
end)";

/// Like `lua::Replace`, for a method that waits.
void LimitWaiting(lua_State* L, const char* name)
{
    if (lua_getfield(L, -1, name) == LUA_TNIL)
        return lua_pop(L, 1);
    lua_getfield(L, -2, "settimeout");
    lua_getfield(L, -3, "gettimeout");
    lua_pushcclosure(L, &WaitForSocket, 3);
    lua_setfield(L, -2, name);
}

void Remove(lua_State* L, const char* name)
{
    lua_pushnil(L);
    lua_setfield(L, -2, name);
}
} // namespace

int lua::OpenSockets(lua_State* L)
{
    luaopen_socket_core(L);
    const int core = lua_gettop(L);
    for (const char* kind : c_kinds)
    {
        luaL_getmetatable(L, kind);
        CloseMetatable(L);
        lua_getfield(L, -1, "__index");
        Remove(L, "setfd"); // it would take any file or connection of the program
        Replace(L, "setoption", &SetOption);
        for (const char* method : {"accept", "connect", "receive", "receivefrom", "send", "sendto"})
            LimitWaiting(L, method);
        Replace(L, "setpeername", &Wait); // asks for the address of a name
        for (const char* method : {"connect", "bind", "accept", "setpeername", "setsockname", "sendto"})
            Replace(L, method, &CallWithinShare);
        lua_settop(L, core);
    }
    Remove(L, "__unload");
    Replace(L, "sleep", &Sleep);
    Replace(L, "select", &Select);
    luaL_loadstring(L, c_connect);
    lua_pushvalue(L, core);
    lua_call(L, 1, 0);
    lua_getfield(L, core, "dns");
    for (const char* name : {"toip", "tohostname", "getaddrinfo", "getnameinfo"})
        Replace(L, name, &Wait);
    lua_pushcfunction(L, &TellNoName);
    lua_setfield(L, -2, "gethostname");
    lua_settop(L, core);
    for (const char* maker : {"tcp", "tcp4", "tcp6", "udp", "udp4", "udp6", "connect"})
        Replace(L, maker, &CallWithinShare);
    return 1;
}
