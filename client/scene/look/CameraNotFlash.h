#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/camera/CameraHooks.h"

/// Keeps the flash of hits and lightning out of the camera's image.
class CameraNotFlash : public Component, public CameraHook
{
    REGISTERED(CameraNotFlash)

public:
    void BeforeRender() override;
    void AfterRender() override;
};
