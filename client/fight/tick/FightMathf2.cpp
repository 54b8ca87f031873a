/*
 * Geometry on a plane in double precision, together with its registration for the scripts.
 * Functions that return a `Point` make a new one and leave their arguments alone, while those that
 * take a plain `CPoint&` write their result into the caller's point. Polar and vector angles are
 * in degrees and are converted around the standard functions, which work in radians.
 */
#include "client/fight/tick/FightMathf2.h"

#include "engine/objects/Register.h"

#include <numbers>

using namespace VIrad::Fight;

REGISTER(CPoint, Counted)
{
    c.Constructor<double, double>();
    c.Field<&CPoint::x>("x");
    c.Field<&CPoint::y>("y");
}

REGISTER(FightMathf2)
{
    using M = FightMathf2;
    using P = const CPoint&;
    using R = InOut<Ref<CPoint>>; // the same point comes back, changed
    c.Operation<&M::RotateCoordinate>("RotateCoordinate");
    c.Operation<&M::RotateAndMoveCoordinate>("RotateAndMoveCoordinate");
    c.Operation<[](R p1, R p2, float n) { M::RotateLine(*p1.value, *p2.value, n); }>("RotateLine");
    c.Operation<[](R p1, R p2, float n, P nDot) { M::RotateMoveLine(*p1.value, *p2.value, n, nDot); }>(
        "RotateMoveLine");
    c.Operation<&M::computeVectorAngle>("computeVectorAngle");
    c.Operation<&M::RadianToAngle>("RadianToAngle");
    c.Operation<&M::AngleToRadian>("AngleToRadian");
    c.Operation<&M::inRect>("inRect");
    c.Operation<&M::Distance>("Distance");
    c.Operation<[](double r, double angle, R p) { M::PolarCoordinateToXY(r, angle, *p.value); }>(
        "PolarCoordinateToXY");
    c.Operation<&M::XYToPolarCoordinate>("XYToPolarCoordinate");
    // Both share one name for the scripts; the number of points tells them apart.
    c.Operation<Overload<P, P>(&M::changeAbsolute2Relative)>("changeAbsolute2Relative");
    c.Operation<Overload<P, P, P>(&M::changeAbsolute2Relative)>("changeAbsolute2Relative");
}

FightMathf2::Point FightMathf2::RotateCoordinate(const CPoint& p, float n)
{
    const double s = std::sin(double(n)), c = std::cos(double(n));
    return New<CPoint>(p.x * s + p.y * c, p.x * c + p.y * s);
}

FightMathf2::Point FightMathf2::RotateAndMoveCoordinate(const CPoint& p, float n, const CPoint& nDot)
{
    // `nDot` is subtracted first and not added again, so the result is relative to it.
    return RotateCoordinate(*New<CPoint>(p.x - nDot.x, p.y - nDot.y), n);
}

// Changes the point in place, so everyone who holds a reference to it sees the new values.
static void Set(CPoint& p, const CPoint& to)
{
    p.x = to.x;
    p.y = to.y;
}

void FightMathf2::RotateLine(CPoint& p1, CPoint& p2, float n)
{
    // The new point is complete before `p1` is overwritten; this matters because each new
    // coordinate needs both old ones.
    Set(p1, *RotateCoordinate(p1, n));
    Set(p2, *RotateCoordinate(p2, n));
}

void FightMathf2::RotateMoveLine(CPoint& p1, CPoint& p2, float n, const CPoint& nDot)
{
    Set(p1, *RotateAndMoveCoordinate(p1, n, nDot));
    Set(p2, *RotateAndMoveCoordinate(p2, n, nDot));
}

// The angle has no sign and lies between 0 and 180: (3, 0) and (0, 2) give 90 in either order. A
// vector of length 0 gives 0; if it is the second, the first has already been scaled to length 1.
double FightMathf2::computeVectorAngle(CPoint& first, CPoint& second)
{
    for (CPoint* vector : {&first, &second})
    {
        const double length = std::hypot(vector->x, vector->y);
        if (length == 0)
            return 0;
        vector->x /= length;
        vector->y /= length;
    }
    // Rounding can push the product of two parallel vectors slightly above 1, for which `acos`
    // would give NaN.
    return RadianToAngle(std::acos(std::clamp(first.x * second.x + first.y * second.y, -1.0, 1.0)));
}

double FightMathf2::RadianToAngle(double radian)
{
    return radian * 180 / std::numbers::pi;
}

double FightMathf2::AngleToRadian(double angle)
{
    return angle * std::numbers::pi / 180;
}

bool FightMathf2::inRect(double minx, double miny, double maxx, double maxy, const CPoint& p)
{
    // The edges belong to the rectangle. The bounds must be in order: with `minx` above `maxx` no
    // point is inside.
    return p.x >= minx && p.x <= maxx && p.y >= miny && p.y <= maxy;
}

double FightMathf2::Distance(const CPoint& from, const CPoint& to)
{
    return std::hypot(to.x - from.x, to.y - from.y);
}

void FightMathf2::PolarCoordinateToXY(double r, double angle, CPoint& p)
{
    p.x = std::cos(AngleToRadian(angle)) * r;
    p.y = std::sin(AngleToRadian(angle)) * r;
}

void FightMathf2::XYToPolarCoordinate(const CPoint& p, double& r, double& angle)
{
    r = std::hypot(p.x, p.y);
    // `atan2` looks at both signs, so the quadrant is kept: (-1, -1) gives -135, not 45.
    angle = RadianToAngle(std::atan2(p.y, p.x));
}

FightMathf2::Point FightMathf2::changeAbsolute2Relative(const CPoint& originPoint, const CPoint& changePoint)
{
    return New<CPoint>(changePoint.x - originPoint.x, changePoint.y - originPoint.y);
}

FightMathf2::Point FightMathf2::changeAbsolute2Relative(const CPoint& originPoint,
                                                        const CPoint& directionPoint,
                                                        const CPoint& changePoint)
{
    const double a = Distance(directionPoint, changePoint), b = Distance(changePoint, originPoint),
                 c = Distance(directionPoint, originPoint);
    // With the direction point on the origin there is no axis to measure along, and the divisor
    // below would be 0; the plain difference is returned instead.
    if (c == 0)
        return changeAbsolute2Relative(originPoint, changePoint);
    const double x = b == 0 ? 0 : a * (b * b + c * c - a * a) / (2 * b * c);
    // Rounding may leave a tiny negative number, which the root must not get.
    return New<CPoint>(x, std::sqrt(std::max(a * a - x * x, 0.0)));
}

REGISTER(MathTool)
{
    using M = MathTool;
    // Degrees times this give radians, so 90 becomes about 1.5708.
    c.Constant("piDivide180", std::numbers::pi / 180);
    c.Operation<&M::IsFacingRight>("IsFacingRight");
    c.Operation<&M::FacingRight>("FacingRight");
    c.Operation<&M::FacingLeft>("FacingLeft");
    c.Operation<&M::GetVector2>("GetVector2");
    // Height is ignored: from (1, 5, 2) to (4, 0, 6) the direction is (3, 4) and the distance 5.
    c.Operation<&M::GetDistance>("GetDistance");
    c.Operation<&M::GetDirection>("GetDirection");
}
