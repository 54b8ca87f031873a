#include "engine/lua/MemoryLimit.h"

#include "engine/io/Threads.h"
#include "engine/lua/LuaState.h"

#include <atomic>
#include <cstdio>
#include <exception>
#include <new>

#include <fcntl.h>
#include <lua.hpp>
#include <sys/resource.h>
#include <unistd.h>

using lua::MemoryLimit;

namespace
{
constexpr rlim_t c_limit = rlim_t(3) << 30; ///< bytes; the demo needs a fifth of it
constexpr rlim_t c_room = c_limit / 8;      ///< with less, the program opens its reserve
constexpr rlim_t c_reserve = c_limit / 3;

bool s_isSet = false;

std::atomic<bool> s_isReserveOpen = false;
bool s_hasRefused = false; ///< since the last frame

void SetLimit(bool isReserveOpen)
{
    s_isReserveOpen = isReserveOpen;
    rlimit limit{};
    getrlimit(RLIMIT_DATA, &limit);
    limit.rlim_cur = std::min(c_limit + (isReserveOpen ? c_reserve : 0), limit.rlim_max);
    setrlimit(RLIMIT_DATA, &limit);
}

/// Bytes that count for the limit.
rlim_t Used()
{
    static const int s_use = open("/proc/self/statm", O_RDONLY | O_CLOEXEC);
    char text[200] = "";
    unsigned long pages = 0;
    if (pread(s_use, text, sizeof text - 1, 0) > 0)
        std::sscanf(text, "%*u %*u %*u %*u %*u %lu", &pages);
    return pages * static_cast<rlim_t>(sysconf(_SC_PAGESIZE));
}

/// In the words that scripts know from their own memory.
struct NotEnough : std::bad_alloc
{
    const char* what() const noexcept override { return "not enough memory"; }
};

/// An operation is not alone on the stack, as a protected call of the program is: below it stands the script.
[[maybe_unused]] bool IsInOperation()
{
    lua_Debug call;
    lua_State* L = MainThread::IsCurrent() && LuaState::isOpen() ? LuaState::running() : nullptr;
    return L && lua_getstack(L, 1, &call);
}
} // namespace

bool MemoryLimit::s_isShort = false;

void MemoryLimit::Set()
{
#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__) // they map far more than they use
    s_isSet = true;
    SetLimit(false);
    std::set_new_handler(
        []
        {
            // What unwinds after an error may need some, and must not fail.
            const bool isScripts = IsInOperation() && !std::uncaught_exceptions();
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
    s_isShort = s_isSet && Used() + c_room > c_limit;
    if (s_isShort != s_isReserveOpen)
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
