#pragma once

#include "engine/rendering/camera/Camera.h"

/// Shakes a camera a little each time it is enabled.
class XStoryShakeCamera : public Component
{
    REGISTERED(XStoryShakeCamera)

public:
    float shakeLevel = 3;
    float setShakeTime = 0.5f; ///< seconds
    float shakeFps = 45;       ///< new places a second
    Ref<Camera> selfCamera;

protected:
    void OnEnable() override;
    void Update() override;
    void OnDisable() override { EndShake(); }

private:
    void EndShake();

    bool isshakeCamera = false;
    float shakeTime = 0; ///< left
    float frameTime = 0; ///< since the last new place
    Vector3 orignalPos{0};
};
