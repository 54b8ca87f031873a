/*
 * Rotates its object about the z axis in one of two ways. In Code mode Update calls PlayEffct each
 * frame, which alternates between swinging and pausing. In Curve mode an endless tween does the
 * work, started by Play. Both are started automatically only with autoPlay.
 */
#include "client/gui/motion/XFlickerTween.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/tweening/Tweens.h"

using namespace XGUI;

REGISTER_ENUM(XFlickerTween::DealType)
{
    c.Value("Code", XFlickerTween::DealType::Code);
    c.Value("Curve", XFlickerTween::DealType::Curve);
}

REGISTER_ENUM(XFlickerTween::MoveStatu)
{
    c.Value("Runing", XFlickerTween::MoveStatu::Runing);
    c.Value("Wait", XFlickerTween::MoveStatu::Wait);
}

REGISTER(XFlickerTween, Component)
{
    c.Field<&XFlickerTween::animCurve>("animCurve");
    c.Field<&XFlickerTween::m_Angle>("m_Angle");
    c.Field<&XFlickerTween::m_SpaceTime>("m_SpaceTime");
    c.Field<&XFlickerTween::m_WaitTime>("m_WaitTime");
    c.Field<&XFlickerTween::m_Speed>("m_Speed");
    c.Field<&XFlickerTween::m_DealType>("m_DealType");
    c.Field<&XFlickerTween::autoPlay>("autoPlay");
    c.Field<&XFlickerTween::m_MoveStatu>("m_MoveStatu", Marks::ReadWrite);
    c.Operation<&XFlickerTween::Play>("Play");
    c.Operation<&XFlickerTween::PlayEffct>("PlayEffct");
    c.Operation<&XFlickerTween::ResetRota>("ResetRota");
    c.Operation<&XFlickerTween::Reset>("Reset");
}

void XFlickerTween::OnEnable()
{
    if (m_DealType == DealType::Curve && autoPlay)
        Play();
}

void XFlickerTween::OnDisable()
{
    // Asked before the kill, which would make the answer useless.
    const bool swings = m_swing && m_swing->running();
    Tweens::Kill(transform(), TweenedProperty::Rotation);
    if (!swings)
        return;
    // Otherwise the next swing would be shorter by the way that it has come.
    Vector3 angles = transform()->eulerAngles();
    angles.z = m_start;
    transform()->setEulerAngles(angles);
}

void XFlickerTween::Update()
{
    if (m_DealType == DealType::Code && autoPlay)
        PlayEffct();
}

void XFlickerTween::Play()
{
    // While a swing is running the current angle is somewhere on its way, so the earlier start
    // angle is kept.
    if (!m_swing || !m_swing->running())
        m_start = transform()->eulerAngles().z;
    m_swing = Tweens::Angle(*transform(), 2, m_Angle, m_SpaceTime);
    m_swing->curve = animCurve;
    m_swing->loops = -1;
}

void XFlickerTween::PlayEffct()
{
    const bool swings = m_MoveStatu == MoveStatu::Runing;
    // Each phase has its own timer, and this one belongs to the current phase.
    float& passed = swings ? t_Spacetime : t_WaitTime;
    if (passed >= (swings ? m_SpaceTime : m_WaitTime))
    {
        passed = 0;
        m_MoveStatu = swings ? MoveStatu::Wait : MoveStatu::Runing;
        // The frame that changes the phase leaves the rotation as it is.
        return;
    }
    float angle = 0;
    // An angle of 0 would make the divisor of fmod 0 and the result not a number.
    if (swings && m_Angle != 0)
    {
        // Full periods are subtracted first, since the product would exceed the precision of a float after hours.
        double way = std::fmod(Clock::gameTime() * m_Speed, 4.0 * m_Angle);
        // With m_Angle 25 a period is 100 degrees, or 0.2 seconds at speed 500. A way of 60 folds
        // back to 40 and gives 15 degrees. The way follows the game clock and not the phase timer,
        // so objects with equal settings swing in step.
        angle = PingPong(static_cast<float>(way), 2 * m_Angle) - m_Angle;
    }
    // During a pause the angle is 0, so the object rests upright.
    transform()->setEulerAngles({0, 0, angle});
    passed += static_cast<float>(Clock::deltaTime());
}

void XFlickerTween::ResetRota()
{
    transform()->setLocalEulerAngles(c_zero);
}

void XFlickerTween::Reset(bool replay)
{
    Tweens::Kill(transform(), TweenedProperty::Rotation);
    // Turns back over 0.2 seconds instead of jumping, and a replay waits until that is done.
    Tweens::Angle(*transform(), 2, 0, 0.2f)->onComplete = [self = Ref(this), replay]
    {
        // The component may be destroyed before the tween ends.
        if (!self)
            return;
        // Also ends an animation that was started since.
        Tweens::Kill(self->transform(), TweenedProperty::Rotation);
        if (replay)
            self->Play();
    };
}
