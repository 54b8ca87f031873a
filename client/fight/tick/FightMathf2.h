#pragma once

#include "engine/objects/Transform.h"

namespace VIrad::Fight
{

/// A point of the plane, in double precision.
struct CPoint : Counted
{
    REGISTERED(CPoint)

public:
    CPoint(double x_ = 0, double y_ = 0) : x(x_), y(y_) {}

    double x, y;
};

/// Plane geometry for fights' areas. `n` is in radians, `angle` in degrees.
struct FightMathf2
{
    REGISTERED_VALUE(FightMathf2)

    using Point = Ref<CPoint>;

    static Point RotateCoordinate(const CPoint& p, float n);
    static Point RotateAndMoveCoordinate(const CPoint& p, float n, const CPoint& nDot);
    static void RotateLine(CPoint& p1, CPoint& p2, float n);
    static void RotateMoveLine(CPoint& p1, CPoint& p2, float n, const CPoint& nDot);
    /// Makes both of length 1.
    static double computeVectorAngle(CPoint& first, CPoint& second);
    static double RadianToAngle(double radian);
    static double AngleToRadian(double angle);
    static bool inRect(double minx, double miny, double maxx, double maxy, const CPoint& p);
    static double Distance(const CPoint& from, const CPoint& to);
    static void PolarCoordinateToXY(double r, double angle, CPoint& p);
    static void XYToPolarCoordinate(const CPoint& p, double& r, double& angle);
    static Point changeAbsolute2Relative(const CPoint& originPoint, const CPoint& changePoint);
    static Point changeAbsolute2Relative(const CPoint& originPoint, const CPoint& directionPoint,
                                         const CPoint& changePoint);
};

} // namespace VIrad::Fight

/// Helpers for characters that only face left or right, and for distances on the ground.
struct MathTool
{
    REGISTERED_VALUE(MathTool)

    static bool IsFacingRight(const Transform& t) { return !(t.localEulerAngles().y > 0); }
    static void FacingRight(Transform& t) { t.setLocalEulerAngles({0, 0, 0}); }
    static void FacingLeft(Transform& t) { t.setLocalEulerAngles({0, 180, 0}); }
    static Vector2 GetVector2(Vector3 a) { return {a.x, a.z}; }
    static float GetDistance(const Transform& a, const Transform& b)
    {
        return glm::length(GetDirection(a, b));
    }
    static Vector2 GetDirection(const Transform& a, const Transform& b)
    {
        return GetVector2(b.position() - a.position());
    }
};
