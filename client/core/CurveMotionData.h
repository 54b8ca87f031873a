#pragma once

#include "client/core/MotionCurves.h"

/// A way along curves from one point towards another, over a progress from 0 to 1.
class CurveMotionData : public Counted
{
    REGISTERED(CurveMotionData)

public:
    Vector3 startPos{0};
    Vector3 targetPos{0};
    bool useCurveScale = false; ///< stored only
    MotionCurves curves;
    Vector3 mirror{1}; ///< -1 mirrors an axis
};
