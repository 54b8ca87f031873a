#pragma once

#include "engine/objects/Curve.h"
#include "engine/objects/Math.h"
#include "engine/objects/Object.h"

/// A way along curves from one point towards another, over a progress from 0 to 1. An empty curve is none.
class CurveMotionData : public Counted
{
    REGISTERED(CurveMotionData)

public:
    Vector3 startPos{0};
    Vector3 targetPos{0};
    bool useCurveScale = false; ///< stored only
    Curve curveForward, curveRight, curveUp;
    Curve curveScaleX, curveScaleY, curveScaleZ;
    Curve curve3DPosX, curve3DPosY, curve3DPosZ;
    Vector3 mirror{1}; ///< -1 mirrors an axis
};
