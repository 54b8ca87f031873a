#include "engine/lua/LoopGuard.h"

#include "engine/lua/Guarded.h"
#include "engine/lua/Profile.h"
#include "engine/lua/Protected.h"
#include "engine/objects/ScriptLine.h"

#include <ctime>

#include <lua.hpp>
#include <unistd.h>

namespace
{
constexpr double c_maxWaiting = 5; ///< seconds
constexpr double c_whole = 0.9;    ///< share of the waiting time that counts as all of it
constexpr double c_leastShare = 1.0 / 1000;
/// Share of the time that is left when scripts hold up frame after frame.
constexpr double c_repeated = 1.0 / 20;
/// Share of the patience. Frames that scripts hold up for longer use up a reserve, and each better one gives back so much: a
/// game that loads on a slow phone needs several long ones, which must not go on for ever.
constexpr double c_bearable = 0.5;
constexpr double c_reserve = 2; ///< in frames as long as one can be

/// Leaves the script past the handlers of `xpcall`, which could go on for ever themselves. Lua takes any exception for an
/// error, with the message on top of the stack.
struct ScriptEnd
{
};

timer_t s_timer;
bool s_hasTimer = false;
double s_patience = 0, s_proof = 0;
double s_share = 1;   ///< of both, for now
double s_reserve = 0; ///< seconds

double s_frameStart = 0;
std::uint64_t s_watched = 0; ///< the call of a script that goes on in a frame that takes long
double s_watchedSince = 0, s_lastLook = 0;
double s_computed = 0;     ///< seconds of this frame, in such calls
std::uint64_t s_ended = 0; ///< the last one that was ended in this frame; 0 for none
std::string s_problem;     ///< why, and where

double s_waited = 0; ///< seconds of this frame
double s_mostWaiting = c_maxWaiting;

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
    s_reserve = INFINITY; // all that there can be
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
    const double longest = s_patience + s_proof, used = std::min(s_computed + s_waited, longest);
    const double bearable = s_patience * c_bearable;
    const bool isBearable = !s_ended && used < bearable && s_waited < s_mostWaiting * c_whole;
    s_reserve = std::clamp(s_reserve + (isBearable ? bearable : -used), 0.0, c_reserve * longest);
    s_share = std::clamp(s_reserve / longest, c_repeated, 1.0);
    s_mostWaiting = c_maxWaiting * s_share * s_share; // soon too short to be seen
    s_computed = s_waited = 0;
    s_ended = 0;
    s_isDue = 0;
    s_frameStart = ComputedSeconds();
    StartTimer(s_patience * c_repeated);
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
        const double now = ComputedSeconds();
        if (std::exchange(s_watched, lua::ScriptCall::number()) == lua::ScriptCall::number())
            s_computed += now - s_lastLook;
        else
            s_watchedSince = now;
        s_lastLook = now;
        if (now < std::max(s_watchedSince, s_frameStart + s_patience * s_share) + s_proof * s_share)
            return;
        lua::PushError(L, s_share == 1
                              ? "This script never comes to an end"
                              : "This script never comes to an end, or too late: scripts have held up the "
                                "game before and have less time now");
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
    if (s_waited >= s_mostWaiting)
        luaL_error(L, "Scripts cannot wait for more than %d seconds in one frame, and less after such frames",
                   static_cast<int>(c_maxWaiting));
    return s_mostWaiting - s_waited;
}

void LoopGuard::CountWaiting(double seconds)
{
    if (!s_hasTimer)
        return;
    s_waited += seconds;
    if (s_mostWaiting < c_maxWaiting && s_waited > s_mostWaiting * c_whole)
        ScriptLine::Warn("Scripts have held up frame after frame, so this may not wait for long any more");
}
