#pragma once

#include <ctime>

/// The local time; a change of the time zone shows within a second. Any thread.
std::tm LocalTime(std::time_t time);
