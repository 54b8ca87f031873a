#pragma once

#include "client/core/CurveMotionData.h"

/// Positions on a curve motion, for code that moves objects itself: the world camera and its shakes.
class CurveMotionUlitity
{
public:
    REGISTERED_VALUE(CurveMotionUlitity)

    /// Creates a record with the curves of a library entry; null, with an error in the log, without one.
    static Ref<CurveMotionData> GetSportData(std::int32_t curveId);
    /// Position relative to the straight line.
    static Vector3 GetMotionPos(const CurveMotionData& data, float progress);
    /// Position on the path of the three position curves, as seen from the start towards the target.
    static Vector3 GetMotionPos3DCurve(const CurveMotionData& data, float progress);
};
