#pragma once

#include "engine/rendering/camera/Camera.h"

/// Keeps a camera's picture at a fixed ratio of width to height, whatever the screen has.
class CameraAspect : public Component
{
    REGISTERED(CameraAspect)

public:
    float width = 1280, height = 720;
    Ref<Camera> targetCamera; ///< the one on its own object unless set

    void SetAspect(float w, float h);

protected:
    void OnCreate() override;
};
