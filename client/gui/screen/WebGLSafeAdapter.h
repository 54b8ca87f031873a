#pragma once

#include "engine/device/Screen.h"
#include "engine/objects/Component.h"

/// What the mini-program build knows of its screen's safe area.
class WebGLSafeAdapter : public Component
{
    REGISTERED(WebGLSafeAdapter)

public:
    static bool isScreenAdapt;

    Vector2 referenceResolution{1280, 720};
    Rect referenceSafeArea;

    bool IsSafeAdapter(ScreenOrientation) const { return true; }
};
