/*
 * Turns drags into tweened rotations of the target, in one of two modes chosen by isHeadRotate.
 * For the body, each drag adds a turn about the vertical axis, and Limit corrects the angle while
 * the tween runs. For the head, headRotate gathers the pitch and yaw wanted so far, and each drag
 * starts a tween to it. Both modes share time, speed and ease, so SetHeadRotate has to be called
 * after isHeadRotate has changed.
 */
#include "client/scene/stages/XTouchRotTarget.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XTouchRotTarget, Component)
{
    c.Field<&XTouchRotTarget::target>("target");
    c.Field<&XTouchRotTarget::time>("time");
    c.Field<&XTouchRotTarget::speed>("speed");
    c.Field<&XTouchRotTarget::ease>("ease");
    c.Field<&XTouchRotTarget::isHeadRotate>("isHeadRotate");
    c.Field<&XTouchRotTarget::boundleft>("boundleft");
    c.Field<&XTouchRotTarget::boundright>("boundright");
    c.Field<&XTouchRotTarget::UpBound>("UpBound");
    c.Field<&XTouchRotTarget::DownBound>("DownBound");
    c.Field<&XTouchRotTarget::limitRotate>("limitRotate");
    c.Field<&XTouchRotTarget::limitRight>("limitRight");
    c.Field<&XTouchRotTarget::limitLeft>("limitLeft");
    c.Operation<&XTouchRotTarget::OnDrag>("OnDrag");
    c.Operation<&XTouchRotTarget::StopRotation>("StopRotation");
    c.Operation<&XTouchRotTarget::SetHeadRotate>("SetHeadRotate");
}

void XTouchRotTarget::OnDrag(PointerEvent& event)
{
    if (!target)
        return;
    if (isHeadRotate)
        TurnHead(event.delta);
    else
        TurnBody(event.delta.x);
}

void XTouchRotTarget::TurnBody(float way)
{
    // Rotations add up when the finger moves on before the last one has ended.
    Ref<Tween> turn = Tweens::LocalRotation(*target, {0, -way * speed, 0}, time, RotateMode::AddLocal);
    turn->ease = ease;
    turn->onUpdate = {this, &XTouchRotTarget::Limit};
}

void XTouchRotTarget::Limit()
{
    if (!limitRotate || !target)
        return;
    // The angle runs from 0 to 360, so a turn to the right appears as 360 minus its size. With
    // limitRight 30, a turn of -40 reads as 320; 360 - 320 = 40 exceeds 30, so the angle is set to
    // 330.
    const float angle = target->localEulerAngles().y;
    if (angle > 0 && angle < 180 && angle > limitLeft)
        target->setLocalEulerAngles({0, limitLeft, 0});
    else if (angle > 180 && limitRight > 0 && 360 - angle > limitRight)
        target->setLocalEulerAngles({0, 360 - limitRight, 0});
}

void XTouchRotTarget::TurnHead(Vector2 way)
{
    // Takes off a full turn, so that yaw doesn't grow without end: 370 becomes 10, the same
    // direction.
    if (std::abs(headRotate.y) > 360)
        headRotate.y -= std::copysign(360.0f, headRotate.y);
    const Vector3 headAngles = headRotate + Vector3(way.y, way.x, 0) * time;
    constexpr float c_frame = 1 / 30.0f; // the same rotation for few long frames as for many short ones
    headRotate = Slerp(headRotate, headAngles, speed * c_frame);
    headRotate.x = std::max(std::min(headRotate.x, UpBound), DownBound);
    Tweens::LocalRotation(*target, headRotate, time)->ease = ease;
}

void XTouchRotTarget::StopRotation()
{
    if (!target)
        return;
    // A tween still running would turn the target away from the front again.
    Tweens::Kill(target, TweenedProperty::Rotation);
    target->setLocalRotation(c_identity);
}

void XTouchRotTarget::SetHeadRotate(float up, float down, float times, float headSpeed)
{
    if (isHeadRotate)
    {
        // Saved only once, since a second call for the head would otherwise store the head's
        // settings as those of the body.
        if (!m_forBody)
            m_forBody = {ease, speed, time};
        UpBound = up;
        DownBound = down;
        time = times;
        speed = headSpeed;
        ease = Ease::Unset;
        headRotate = c_zero;
    }
    else if (m_forBody)
    {
        ease = m_forBody->ease;
        speed = m_forBody->speed;
        time = m_forBody->time;
        m_forBody.reset();
    }
}
