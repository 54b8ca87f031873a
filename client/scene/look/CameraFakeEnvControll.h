#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/camera/CameraHooks.h"

/// Keeps the world's tint out of its camera's picture.
class CameraFakeEnvControll : public Component, public CameraHook
{
    REGISTERED(CameraFakeEnvControll)

public:
    void BeforeRender() override;
    void AfterRender() override;
};
