#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"
#include "engine/objects/State.h"
#include "engine/rendering/camera/CameraHooks.h"

/// On the interface's camera: keeps the scene's fog and rim light off the interface.
class XGUICamera : public Component, public CameraHook
{
    REGISTERED(XGUICamera)

public:
    static inline State<Color> GlobalRimColor = c_clear; ///< of the interface

    void BeforeRender() override;
    void AfterRender() override;

private:
    Color lastGlobalRimColor;
    bool m_RevertFogState = false;
};
