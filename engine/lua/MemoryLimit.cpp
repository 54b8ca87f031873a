#include "engine/lua/MemoryLimit.h"

#include "engine/io/Threads.h"
#include "engine/lua/LuaState.h"

#include <atomic>
#include <fstream>
#include <new>

#include <lua.hpp>
#include <sys/resource.h>
#include <unistd.h>

using lua::MemoryLimit;

namespace
{
constexpr rlim_t c_limit = rlim_t(3) << 30; ///< bytes; the demo needs a third of it
constexpr rlim_t c_room = c_limit / 8;      ///< free again before the shortage is over

std::atomic<bool> s_isReserveOpen = false;
bool s_hasRefused = false; ///< since the last frame

void SetLimit(bool isReserveOpen)
{
    s_isReserveOpen = isReserveOpen;
    rlimit limit{};
    getrlimit(RLIMIT_DATA, &limit);
    limit.rlim_cur = isReserveOpen ? limit.rlim_max : std::min(c_limit, limit.rlim_max);
    setrlimit(RLIMIT_DATA, &limit);
}

/// Bytes that count for the limit.
rlim_t Used()
{
    rlim_t pages = 0;
    std::ifstream use("/proc/self/statm");
    for (int column = 0; column < 6; ++column)
        use >> pages;
    return pages * static_cast<rlim_t>(sysconf(_SC_PAGESIZE));
}

/// In the words that scripts know from their own memory.
struct NotEnough : std::bad_alloc
{
    const char* what() const noexcept override { return "not enough memory"; }
};

bool IsInOperation()
{
    lua_Debug call;
    lua_State* L = MainThread::IsCurrent() && LuaState::isOpen() ? LuaState::running() : nullptr;
    return L && lua_getstack(L, 0, &call);
}
} // namespace

bool MemoryLimit::s_isShort = false;

void MemoryLimit::Set()
{
#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__) // they map far more than they use
    SetLimit(false);
    std::set_new_handler(
        []
        {
            const bool isScripts = IsInOperation();
            if (isScripts)
                s_isShort = s_hasRefused = true;
            if (isScripts || s_isReserveOpen.exchange(true))
                throw NotEnough();
            SetLimit(true);
        });
#endif
}

void MemoryLimit::Tick()
{
    if (std::exchange(s_hasRefused, false))
        LuaState::Collect(); // much of it may be garbage by now
    if (!s_isShort && !s_isReserveOpen)
        return;
    s_isShort = Used() + c_room > c_limit;
    SetLimit(s_isShort);
}

bool MemoryLimit::Close()
{
    if (!s_isReserveOpen)
        return false;
    SetLimit(false);
    return true;
}

void MemoryLimit::Open()
{
    SetLimit(true);
}
