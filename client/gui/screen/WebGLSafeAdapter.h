#pragma once

#include "engine/device/Screen.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

/// Safe area of the screen in the mini-program build.
class WebGLSafeAdapter : public Component
{
    REGISTERED(WebGLSafeAdapter)

public:
    static inline State<bool> isScreenAdapt = false;

    Vector2 referenceResolution{1280, 720};
    Rect referenceSafeArea;

    bool IsSafeAdapter(ScreenOrientation) const { return true; }
};
