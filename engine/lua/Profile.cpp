#include "engine/lua/Profile.h"

#include "engine/lua/LoopGuard.h"
#include "engine/lua/Protected.h"

#include <chrono>

#include <lua.hpp>

namespace
{
constexpr int c_betweenLooks = 100;                                                 ///< instructions
constexpr std::chrono::duration<double> c_usualTime = std::chrono::microseconds(1); ///< that they take

std::map<std::string, double> s_seconds;
std::uint64_t s_call = 0; ///< at the last look
std::chrono::steady_clock::time_point s_lastLook;

void OnCount(lua_State* L, lua_Debug* at)
{
    LoopGuard::Look(L);
    if (!Profile::isOn())
        return lua_sethook(L, nullptr, 0, 0);
    lua_getinfo(L, "S", at);
    // A slow function of the program counts for the script that has called it; what the program did between two calls of
    // scripts does not count.
    const auto now = std::chrono::steady_clock::now();
    const bool isSameCall = std::exchange(s_call, lua::ScriptCall::number()) == lua::ScriptCall::number();
    const std::chrono::duration<double> time = isSameCall ? now - s_lastLook : c_usualTime;
    s_seconds[std::string(at->short_src) + ":" + std::to_string(at->linedefined)] += time.count();
    s_lastLook = std::chrono::steady_clock::now();
}
} // namespace

void Profile::SetHook(lua_State* L)
{
    if (lua_gethook(L) != &OnCount) // else its count would start over
        lua_sethook(L, &OnCount, LUA_MASKCOUNT, c_betweenLooks);
}

void Profile::Start()
{
    s_isOn = true;
    s_seconds.clear();
    s_call = 0;
    lua_State* L = LuaState::running();
    SetHook(L);
    lua_rawgeti(L, LUA_REGISTRYINDEX, LUA_RIDX_MAINTHREAD);
    SetHook(lua_tothread(L, -1));
    lua_pop(L, 1);
}

std::map<std::string, double> Profile::Stop()
{
    s_isOn = false;
    return std::exchange(s_seconds, {});
}
