#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"
#include "engine/rendering/camera/CameraHooks.h"

/// Keeps the flash of hits and lightning out of its camera's picture.
class CameraNotFlash : public Component, public CameraHook
{
    REGISTERED(CameraNotFlash)

public:
    void BeforeRender() override;
    void AfterRender() override;

private:
    Color m_rim; ///< of the world, while the camera draws
};
