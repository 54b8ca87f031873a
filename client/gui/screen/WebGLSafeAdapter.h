#pragma once

#include "engine/device/Screen.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

/// What the mini-program build knows of its screen's safe area.
class WebGLSafeAdapter : public Component
{
    REGISTERED(WebGLSafeAdapter)

public:
    static inline State<bool> isScreenAdapt = false;

    Vector2 referenceResolution{1280, 720};
    Rect referenceSafeArea;

    bool IsSafeAdapter(ScreenOrientation) const { return true; }
};
