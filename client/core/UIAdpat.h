#pragma once

#include "engine/objects/Math.h"

/// How the interface fits the device's screen. Screens of the scripts read it.
struct UIAdpat
{
    REGISTERED_VALUE(UIAdpat)

    static float AdpTargetScale() { return 1; } ///< widgets multiply it into their sizes
    static bool IsCanAdpScale() { return false; }

    // For scripts alone.
    static Vector3 AnchorMin;
    static Vector3 AnchorMax;

    // Keep a panel clear of a notch; in units of a screen of 1280 x 720.
    static Vector2 offsetMin;
    static Vector2 offsetMax;
    // As the device told them, in pixels.
    static float safeInsetLeft;
    static float safeInsetRight;

    /// As at program start.
    static void Reset();
};
