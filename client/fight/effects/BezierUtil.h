#pragma once

#include "engine/objects/Transform.h"

namespace VIrad::Fight::Util
{

/// Curves towards points.
struct BezierUtil
{
    REGISTERED_VALUE(BezierUtil)

    using Points = std::vector<Vector3>;
    using Transforms = std::vector<Ref<Transform>>;

    /// Point at the fraction `t` of the curve. There must be at least one control point.
    static Vector3 Bezier(float t, const Points& points);
    static Vector3 Bezier(float t, const Transforms& transforms);
    static Vector3 Bezier(float curTime, float totalTime, const Points& points);
    /// Samples the curve, without its start. Rounding may add one point behind the end.
    static Points Bezier(const Points& points, std::int32_t totalNum);
    static Points Bezier(const Transforms& transforms, std::int32_t totalNum);
};

} // namespace VIrad::Fight::Util
