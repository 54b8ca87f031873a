/*
 * Advances an angle each frame and places obj relative to Point by the cosine and sine of that
 * angle. Update picks the direction and the radii from motiontype_m, and Move applies the result.
 * The static functions that compute the coordinates are offered to scripts as well.
 */
#include "client/gui/motion/XRotationMove.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER_ENUM(XRotationMove::motiontype)
{
    c.Value("None", XRotationMove::motiontype::None);
    c.Value("HalfEllipse", XRotationMove::motiontype::HalfEllipse);
    c.Value("Ellipse", XRotationMove::motiontype::Ellipse);
    c.Value("Circle", XRotationMove::motiontype::Circle);
}

REGISTER(XRotationMove, Component)
{
    c.Field<&XRotationMove::obj>("obj");
    c.Field<&XRotationMove::Point>("Point");
    c.Field<&XRotationMove::angle>("angle");
    c.Field<&XRotationMove::speed>("speed");
    c.Field<&XRotationMove::Circular_R>("Circular_R");
    c.Field<&XRotationMove::Ellipse_a>("Ellipse_a");
    c.Field<&XRotationMove::Ellipse_b>("Ellipse_b");
    c.Field<&XRotationMove::motiontype_m>("motiontype_m");
    c.Operation<&XRotationMove::Move>("Move");
    // Scripts call them on the component.
    using Move = XRotationMove;
    c.Operation<[](Move&, float a, float angle) { return Ellipse_X(a, angle); }>("Ellipse_X");
    c.Operation<[](Move&, float b, float angle) { return Ellipse_Y(b, angle); }>("Ellipse_Y");
    c.Operation<[](Move&, float r, float a, float angle) { return Circular_X(r, a, angle); }>("Circular_X");
    c.Operation<[](Move&, float r, float b, float angle) { return Circular_Y(r, b, angle); }>("Circular_Y");
}

void XRotationMove::Update()
{
    if (motiontype_m == motiontype::None)
        return;
    // Phase multiplies the angle by 57.29578 and the result is used as radians, so half a turn is
    // pi / 57.29578, about 0.0548. The limit of 0.0535 gives 3.065 radians, about 176 degrees, so
    // the way back starts just short of the far end.
    constexpr double c_halfTurn = 0.0535;
    // Between the two limits isturn keeps its value, so the object goes on in its direction. At
    // the default speed of 0.05 one way takes about 1.07 seconds. The speed must be positive here,
    // as a negative one would carry the angle away from the limits.
    if (motiontype_m == motiontype::HalfEllipse && (angle >= c_halfTurn || angle <= 0))
        isturn = angle > 0;
    const bool goesBack = motiontype_m == motiontype::HalfEllipse && isturn;
    angle += static_cast<float>(Clock::deltaTime()) * (goesBack ? -speed : speed);
    if (motiontype_m == motiontype::Circle)
        Move(Ellipse_X(Circular_R, angle), Ellipse_Y(Circular_R, angle));
    else
        Move(Ellipse_X(Ellipse_a, angle), Ellipse_Y(Ellipse_b, angle));
}

void XRotationMove::Move(float x, float y)
{
    if (!obj || !Point)
        return;
    // The centre is read and applied as a local position, so the path runs round Point only if
    // both objects share the same parent space.
    const Vector3 middle = Point->transform()->localPosition();
    obj->transform()->setLocalPosition({middle.x + x, middle.y + y, 0});
}

// Destroying the component takes the moved object with it.
void XRotationMove::OnDestroy()
{
    motiontype_m = motiontype::None;
    Destroy(obj);
}
