#pragma once

#include "engine/objects/Transform.h"

/// Follows the camera's rotation about the vertical axis.
class FollowCamRotate : public Component
{
    REGISTERED(FollowCamRotate)

public:
    float offsetY = 0;     ///< degrees
    Ref<Transform> target; ///< the main camera by default

protected:
    void Update() override;
};
