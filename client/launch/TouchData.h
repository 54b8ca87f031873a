#pragma once

#include "engine/device/Touch.h"

/// A touch and its moment, for scripts.
struct TouchData
{
    Touch touch;
    std::int64_t timeStamp = 0;

    REGISTERED_VALUE(TouchData)
};
