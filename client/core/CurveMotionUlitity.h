#pragma once

#include "client/core/CurveMotionData.h"

/// Places along a curve motion, for those who move things themselves: the world camera and its shakes.
class CurveMotionUlitity
{
public:
    REGISTERED_VALUE(CurveMotionUlitity)

    /// A new record with the curves of the library's entry; none, and an error in the log, without one.
    static Ref<CurveMotionData> GetSportData(std::int32_t curveId);
    /// Along the straight line, and aside and above it.
    static Vector3 GetMotionPos(const CurveMotionData& data, float progress);
    /// Along the path that the three position curves draw, as seen from the start towards the target.
    static Vector3 GetMotionPos3DCurve(const CurveMotionData& data, float progress);
};
