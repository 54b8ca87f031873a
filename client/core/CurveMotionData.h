#pragma once

#include "client/core/MotionCurves.h"

/// Path along curves from one point to another, for a progress from 0 to 1.
class CurveMotionData : public Counted
{
    REGISTERED(CurveMotionData)

public:
    Vector3 startPos{0};
    Vector3 targetPos{0};
    bool useCurveScale = false; ///< stored, but not used
    MotionCurves curves;
    Vector3 mirror{1}; ///< -1 mirrors an axis
};
