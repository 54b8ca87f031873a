#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"
#include "engine/rendering/camera/CameraHooks.h"

/// Gives the camera's image an ambient light of its own, and sets whether shadows are drawn from then on.
class CameraGIParameter : public Component, public CameraHook
{
    REGISTERED(CameraGIParameter)

public:
    Color ambientLightColor = c_white;
    bool shadowsEnabled = false;

    void BeforeRender() override;
    void AfterRender() override;
};
