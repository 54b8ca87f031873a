#include "client/launch/UpdateUtility.h"

#include <chrono>

std::string UpdateUtility::GetTimeTicks()
{
    using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return std::to_string(std::chrono::duration_cast<Ticks>(now).count());
}
