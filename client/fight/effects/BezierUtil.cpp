/*
 * Computes points on Bezier curves from control points given as positions or transforms, either
 * one point or a whole list. Transforms are first turned into their present positions, and the
 * calculation itself is left to AutoJumpLinks. No state is kept between calls, so a moving
 * transform counts with its place at the call.
 */
#include "client/fight/effects/BezierUtil.h"

#include "client/scene/jumps/AutoJumpLinks.h"
#include "engine/objects/Register.h"

using namespace VIrad::Fight::Util;

REGISTER(BezierUtil)
{
    using B = BezierUtil;
    using P = const B::Points&;
    using T = const B::Transforms&;
    using I = std::int32_t;
    c.Operation<Overload<float, P>(&B::Bezier)>("Bezier");
    c.Operation<Overload<float, T>(&B::Bezier)>("Bezier");
    c.Operation<Overload<float, float, P>(&B::Bezier)>("Bezier");
    c.Operation<Overload<P, I>(&B::Bezier)>("Bezier");
    c.Operation<Overload<T, I>(&B::Bezier)>("Bezier");
    // Into a list of the script's as well.
    c.Operation<[](P points, I totalNum, B::Points& corners)
                { return corners = B::Bezier(points, totalNum); }>("Bezier");
    c.Operation<[](T transforms, I totalNum, B::Points& corners)
                { return corners = B::Bezier(transforms, totalNum); }>("Bezier");
}

static BezierUtil::Points Places(const BezierUtil::Transforms& transforms)
{
    BezierUtil::Points places;
    // Null transforms are left out, which changes the curve: four with one null give a curve with
    // three control points.
    for (const Ref<Transform>& transform : transforms)
        if (transform)
            places.push_back(transform->position());
    return places;
}

Vector3 BezierUtil::Bezier(float t, const Points& points)
{
    return AutoJumpLinks::Bezier(t, points);
}

Vector3 BezierUtil::Bezier(float t, const Transforms& transforms)
{
    return Bezier(t, Places(transforms));
}

Vector3 BezierUtil::Bezier(float curTime, float totalTime, const Points& points)
{
    // Written as a negation so that a total that is not a number also becomes 1, like 0 and
    // negative ones.
    if (!(totalTime > 0))
        totalTime = 1;
    // A time past the end stays at the end: 3 of 2 gives 1, while 0.5 of 2 gives 0.25.
    return Bezier(std::min(curTime, totalTime) / totalTime, points);
}

BezierUtil::Points BezierUtil::Bezier(const Points& points, std::int32_t totalNum)
{
    return AutoJumpLinks::Bezier(points, static_cast<float>(totalNum));
}

BezierUtil::Points BezierUtil::Bezier(const Transforms& transforms, std::int32_t totalNum)
{
    return Bezier(Places(transforms), totalNum);
}
