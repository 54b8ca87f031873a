#pragma once

#include "engine/objects/Math.h"

enum class TouchPhase : std::uint8_t
{
    Began,
    Moved,
    Stationary,
    Ended, ///< stays in the list for one frame
    Cancelled
};

ENUMERATION(TouchPhase)

/// Finger on the screen.
struct Touch
{
    int fingerId = 0; ///< from 0; constant while the finger is down
    Vector2 position{0};
    TouchPhase phase = TouchPhase::Began;

    bool isOver() const { return phase >= TouchPhase::Ended; } ///< this is its last frame

    REGISTERED_VALUE(Touch)
};
