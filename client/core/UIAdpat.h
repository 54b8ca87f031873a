#pragma once

#include "engine/objects/Math.h"
#include "engine/objects/State.h"

/// Fit of the user interface to the screen, for the scripts' screens.
struct UIAdpat
{
    REGISTERED_VALUE(UIAdpat)

    static float AdpTargetScale() { return 1; } ///< factor on the size of widgets
    static bool IsCanAdpScale() { return false; }

    // Only for scripts:
    static inline State<Vector3> AnchorMin = Vector3(0);
    static inline State<Vector3> AnchorMax = Vector3(0);

    // Margins that keep panels clear of a notch, in units of a screen of 1280 x 720.
    static inline State<Vector2> offsetMin = Vector2(0);
    static inline State<Vector2> offsetMax = Vector2(0);
    // Safe area as the phone reports it, in pixels.
    static inline State<float> safeInsetLeft = 0;
    static inline State<float> safeInsetRight = 0;
};
