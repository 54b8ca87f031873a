#pragma once

#include "engine/rendering/camera/CameraHooks.h"
#include "engine/rendering/light/Environment.h"

/// Gives the camera's image an ambient light of its own, and sets whether shadows are drawn from then on.
class CameraGIParameter : public Component, public CameraHook
{
    REGISTERED(CameraGIParameter)

public:
    Color ambientLightColor = c_white;
    bool shadowsEnabled = false;

    void BeforeRender() override;
    void AfterRender() override;

private:
    // Values of the scene, stored while the camera draws
    AmbientMode m_mode = AmbientMode::Skybox;
    Color m_light;
};
