#pragma once

#include "engine/objects/SceneObject.h"

/// Keeps its object upright at its position on a wheel.
class XSlipTurnCell : public Component
{
    REGISTERED(XSlipTurnCell)

public:
    float radius = 0;
    float initAngles = 0; ///< position on the wheel, in degrees
    Vector3 _CenterPos{0};
    Ref<Transform> _Turn; ///< wheel

protected:
    void LateUpdate() override;
};
