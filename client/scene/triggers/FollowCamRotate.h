#pragma once

#include "engine/objects/Transform.h"

/// Turns with the camera, about the upright axis alone.
class FollowCamRotate : public Component
{
    REGISTERED(FollowCamRotate)

public:
    float offsetY = 0;     ///< degrees
    Ref<Transform> target; ///< the main camera unless set

protected:
    void Update() override;
};
