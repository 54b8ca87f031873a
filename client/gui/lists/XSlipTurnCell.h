#pragma once

#include "engine/objects/SceneObject.h"

/// Keeps its object upright at its place on a wheel.
class XSlipTurnCell : public Component
{
    REGISTERED(XSlipTurnCell)

public:
    float radius = 0;
    float initAngles = 0; ///< its place on the wheel, in degrees
    Vector3 _CenterPos{0};
    Ref<Transform> _Turn; ///< the wheel

protected:
    void LateUpdate() override;
};
