#include "engine/lua/LoopGuard.h"

#include "engine/lua/Guarded.h"

#include <csignal>
#include <ctime>

#include <lua.hpp>
#include <unistd.h>

namespace
{
constexpr int c_betweenLooks = 100'000; ///< instructions

timer_t s_timer;
bool s_hasTimer = false;
double s_patience = 0, s_proof = 0;
volatile std::sig_atomic_t s_frame = 0, s_slowFrame = -1;
double s_seenSince = -1;
const void* s_ended = nullptr;       ///< the function that the program has called
std::string s_problem;               ///< why it was ended, and where
lua_State* s_firstResumer = nullptr; ///< where that function runs, while a coroutine does

double ComputedSeconds()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

const void* Outermost(lua_State* L)
{
    if (s_firstResumer)
        L = s_firstResumer;
    lua_Debug call{}, next{};
    for (int level = 0; lua_getstack(L, level, &next); ++level)
        call = next;
    lua_getinfo(L, "f", &call);
    const void* function = lua_topointer(L, -1);
    lua_pop(L, 1);
    return function;
}

void OnCount(lua_State* L, lua_Debug*)
{
    if (s_slowFrame != s_frame || (s_ended && s_ended != Outermost(L)))
    {
        s_slowFrame = -1; // the next one has its own time
        return lua_sethook(L, nullptr, 0, 0);
    }
    if (s_seenSince < 0)
        s_seenSince = ComputedSeconds();
    if (ComputedSeconds() < s_seenSince + s_proof)
        return;
    // A loop that catches the error meets it again right behind.
    if (!s_ended)
    {
        lua::PushWhere(L);
        s_problem = lua_tostring(L, -1) + std::string("This script never comes to an end");
    }
    s_ended = Outermost(L);
    lua_sethook(L, &OnCount, LUA_MASKCOUNT, 1);
    lua_pushlstring(L, s_problem.data(), s_problem.size());
    lua_error(L);
}

/// On the main thread, between any two of its instructions.
void OnPatienceEnd(int)
{
    if (!LuaState::isOpen())
        return;
    if (s_slowFrame != s_frame)
    {
        s_slowFrame = s_frame;
        s_seenSince = -1;
        s_ended = nullptr;
    }
    // Again each time: another coroutine may run by now.
    lua_sethook(LuaState::running(), &OnCount, LUA_MASKCOUNT, s_ended ? 1 : c_betweenLooks);
}
} // namespace

LoopGuard::LoopGuard(double patience, double proof)
{
    s_patience = patience;
    s_proof = proof;
    struct sigaction action = {};
    action.sa_handler = &OnPatienceEnd;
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
    s_frame = s_frame + 1;
    const double seconds = std::floor(s_patience);
    const timespec patience{.tv_sec = static_cast<time_t>(seconds),
                            .tv_nsec = static_cast<long>((s_patience - seconds) * 1e9)};
    const itimerspec time{.it_interval = patience, .it_value = patience};
    if (s_hasTimer)
        timer_settime(s_timer, 0, &time, nullptr);
}

bool LoopGuard::Look(lua_State* L)
{
    if (s_slowFrame == s_frame)
        OnCount(L, nullptr);
    return s_slowFrame == s_frame;
}

LoopGuard::Resumed::Resumed(lua_State* resumer) : m_resumer(resumer), m_isFirst(!s_firstResumer)
{
    if (m_isFirst)
        s_firstResumer = resumer;
}

LoopGuard::Resumed::~Resumed()
{
    // It may have been ended there, and go on with the next coroutine.
    if (s_slowFrame == s_frame && s_ended && s_ended == Outermost(m_resumer))
        lua_sethook(m_resumer, &OnCount, LUA_MASKCOUNT, 1);
    if (m_isFirst)
        s_firstResumer = nullptr;
}
