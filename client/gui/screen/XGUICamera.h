#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"
#include "engine/objects/State.h"
#include "engine/rendering/camera/CameraHooks.h"

/// Disables the scene's fog and rim light for the camera of the user interface.
class XGUICamera : public Component, public CameraHook
{
    REGISTERED(XGUICamera)

public:
    static inline State<Color> GlobalRimColor = c_clear; ///< rim light of the user interface

    void BeforeRender() override;
    void AfterRender() override;
};
