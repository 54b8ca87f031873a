#pragma once

#include "engine/objects/Math.h"
#include "engine/objects/State.h"

/// How the interface fits the device's screen. Screens of the scripts read it.
struct UIAdpat
{
    REGISTERED_VALUE(UIAdpat)

    static float AdpTargetScale() { return 1; } ///< widgets multiply it into their sizes
    static bool IsCanAdpScale() { return false; }

    // For scripts alone.
    static inline State<Vector3> AnchorMin = Vector3(0);
    static inline State<Vector3> AnchorMax = Vector3(0);

    // Keep a panel clear of a notch; in units of a screen of 1280 x 720.
    static inline State<Vector2> offsetMin = Vector2(0);
    static inline State<Vector2> offsetMax = Vector2(0);
    // As the device told them, in pixels.
    static inline State<float> safeInsetLeft = 0;
    static inline State<float> safeInsetRight = 0;
};
