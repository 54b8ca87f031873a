#include "engine/lua/LoopGuard.h"

#include "engine/lua/Guarded.h"
#include "engine/lua/Profile.h"
#include "engine/lua/Protected.h"

#include <ctime>

#include <lua.hpp>
#include <unistd.h>

namespace
{
constexpr double c_maxWaiting = 5; ///< seconds
constexpr double c_leastShare = 1.0 / 1000;
/// Share of the time that is left when scripts fail so in frame after frame.
constexpr double c_repeated = 1.0 / 20;

/// Leaves the script past the handlers of `xpcall`, which could go on for ever themselves. Lua takes any exception for an
/// error, with the message on top of the stack.
struct ScriptEnd
{
};

timer_t s_timer;
bool s_hasTimer = false;
double s_patience = 0, s_proof = 0;
double s_share = 1;   ///< of both, for now
int s_slowFrames = 0; ///< in a row, each with a script that was ended

std::uint64_t s_watched = 0; ///< the call of a script that goes on in a frame that takes too long
double s_watchedSince = 0;
std::uint64_t s_ended = 0; ///< the last one that was ended in this frame; 0 for none
std::string s_problem;     ///< why, and where

double s_waited = 0; ///< seconds of this frame

double ComputedSeconds()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

timespec ToTime(double seconds)
{
    const double whole = std::floor(seconds);
    return {.tv_sec = static_cast<time_t>(whole), .tv_nsec = static_cast<long>((seconds - whole) * 1e9)};
}

/// The first look at the clock comes after so many seconds.
void StartTimer(double first)
{
    const itimerspec time{.it_interval = ToTime(s_proof * s_share / 8), .it_value = ToTime(first)};
    if (s_hasTimer)
        timer_settime(s_timer, 0, &time, nullptr);
}

void OnHook(lua_State* L, lua_Debug*)
{
    LoopGuard::Look(L);
    lua_sethook(L, nullptr, 0, 0);
    Profile::Join(L);
}

/// Before the next instruction, and before each function that the library calls by itself.
void SetHook(lua_State* L)
{
    lua_sethook(L, &OnHook, LUA_MASKCOUNT | LUA_MASKCALL, 1);
}
} // namespace

/// On the main thread, between any two of its instructions.
void LoopGuard::OnTime(int)
{
    if (!lua::ScriptCall::number())
        return;
    s_isDue = 1;
    SetHook(LuaState::running());
}

LoopGuard::LoopGuard(double patience, double proof)
{
    s_patience = patience;
    s_proof = proof;
    s_ended = 0;
    struct sigaction action = {};
    action.sa_handler = &OnTime;
    action.sa_flags = SA_RESTART;
    sigaction(SIGALRM, &action, nullptr);
    sigevent event = {};
    event.sigev_notify = SIGEV_THREAD_ID;
    event.sigev_signo = SIGALRM;
    event._sigev_un._tid = gettid();
    s_hasTimer = timer_create(CLOCK_THREAD_CPUTIME_ID, &event, &s_timer) == 0;
}

LoopGuard::~LoopGuard()
{
    if (std::exchange(s_hasTimer, false))
        timer_delete(s_timer);
}

void LoopGuard::Restart()
{
    // The first one may be an accident. A callback that never returns would leave one frame in several seconds.
    s_slowFrames = s_ended ? s_slowFrames + 1 : 0;
    s_share = s_slowFrames > 1 ? c_repeated : 1;
    s_waited = 0;
    s_ended = 0;
    s_isDue = 0;
    StartTimer(s_patience * s_share);
}

bool LoopGuard::isEnding()
{
    return s_ended && s_ended == lua::ScriptCall::number();
}

void LoopGuard::Check(lua_State* L)
{
    if (!isEnding())
    {
        s_isDue = 0;
        if (std::exchange(s_watched, lua::ScriptCall::number()) != lua::ScriptCall::number())
            s_watchedSince = ComputedSeconds();
        if (ComputedSeconds() < s_watchedSince + s_proof * s_share)
            return;
        lua::PushError(L, "This script never comes to an end");
        luaL_traceback(L, L, lua_tostring(L, -1), 0);
        s_problem = lua_tostring(L, -1);
        s_ended = s_watched;
        // Hundreds of them in one frame must not take seconds each.
        s_share = std::max(s_share / 2, c_leastShare);
        StartTimer(s_proof * s_share / 8);
    }
    // A script that catches the error meets it again right behind.
    s_isDue = 1;
    SetHook(L);
    lua_pushlstring(L, s_problem.data(), s_problem.size());
    throw ScriptEnd();
}

double LoopGuard::WaitingTime(lua_State* L)
{
    if (s_waited >= c_maxWaiting)
        luaL_error(L, "Scripts cannot wait for more than %d seconds in one frame",
                   static_cast<int>(c_maxWaiting));
    return c_maxWaiting - s_waited;
}

void LoopGuard::CountWaiting(double seconds)
{
    if (s_hasTimer)
        s_waited += seconds;
}
