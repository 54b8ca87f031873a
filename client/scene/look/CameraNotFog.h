#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/camera/CameraHooks.h"

/// Keeps the scene's fog out of the camera's image.
class CameraNotFog : public Component, public CameraHook
{
    REGISTERED(CameraNotFog)

public:
    void BeforeRender() override;
    void AfterRender() override;
};
