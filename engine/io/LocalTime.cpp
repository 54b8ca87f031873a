#include "engine/io/LocalTime.h"

#include <atomic>

std::tm LocalTime(std::time_t time)
{
    static std::atomic<std::time_t> s_lastLook = -1;
    const std::time_t now = std::time(nullptr);
    if (s_lastLook.exchange(now) != now)
        tzset(); // reads the system's setting again
    std::tm local{};
    localtime_r(&time, &local);
    return local;
}
