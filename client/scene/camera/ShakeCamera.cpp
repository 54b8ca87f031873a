/*
 * Shakes a transform by writing its local position for a set time, then puts it to rest and raises
 * a callback. Both starting methods store their values and call Begin; from then on LateUpdate
 * picks the direction or the curve by mShakeOrient, and either way ends in Advance, which counts
 * the time. The offset is added to a resting place and not to the last shaken position, so it
 * doesn't pile up.
 */
#include "client/scene/camera/ShakeCamera.h"

#include "client/core/CurveMotionUlitity.h"
#include "client/core/LateOrder.h"
#include "client/scene/camera/MMOCamera.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

#include <numbers>

REGISTER_ENUM(ShakeCamera::ShakeOrient)
{
    c.Value("horizontal", ShakeCamera::ShakeOrient::horizontal);
    c.Value("vertical", ShakeCamera::ShakeOrient::vertical);
    c.Value("forward", ShakeCamera::ShakeOrient::forward);
    c.Value("curve", ShakeCamera::ShakeOrient::curve);
}

REGISTER(ShakeCamera, Component)
{
    using T = ShakeCamera;
    c.ExecutionOrder(LateOrder::c_onCamera);
    c.Field<&T::mPeriod>("mPeriod");
    c.Field<&T::mOffPeriod>("mOffPeriod");
    c.Field<&T::mShakeOrient>("mShakeOrient");
    c.Field<&T::mShakeTime>("mShakeTime");
    c.Field<&T::mMaxWave>("mMaxWave");
    c.Field<&T::mMinWave>("mMinWave");
    c.Field<&T::mIsShake>("mIsShake");
    c.Field<&T::mDefaultPos>("mDefaultPos");
    c.Field<&T::mShakeDir>("mShakeDir");
    c.Field<&T::mCamerTrans>("mCamerTrans");
    c.Field<&T::mbRest>("mbRest");
    c.Operation<&T::GetTransform>("GetTransform");
    c.Operation<&T::ShakeScreen>("ShakeScreen");
    c.Operation<&T::ShakeScreenByCurve>("ShakeScreenByCurve");
    c.Operation<&T::StopShaking>("StopShaking");
    c.Operation<&T::OnDisable>("OnDisable");
    c.Operation<&T::LateUpdate>("LateUpdate");
    c.Operation<&T::ShakeCameraByDir>("ShakeCameraByDir");
    c.Operation<&T::ShakeCameraByCuvre>("ShakeCameraByCuvre");
}

Transform* ShakeCamera::GetTransform()
{
    if (!mCamerTrans)
        mCamerTrans = transform();
    return mCamerTrans;
}

void ShakeCamera::ShakeScreen(int stype, float period, float shakeTime, float maxWave, float minWave,
                              float offPeriod, bool /*breset*/, Action<> finish, bool bRest)
{
    // GetTransform also fills mCamerTrans, which Begin and the directions below use without
    // another check.
    if (mIsShake || !GetTransform())
        return;
    mPeriod = period;
    mOffPeriod = offPeriod;
    mShakeTime = shakeTime;
    mMaxWave = maxWave;
    mMinWave = minWave;
    mbRest = bRest;
    Begin(ShakeOrient(stype), std::move(finish));
    // Begin has just set mShakeOrient, so these branches must follow it. The directions are in
    // world space and are taken once, so a camera that turns during the shake doesn't turn them.
    if (mShakeOrient == ShakeOrient::horizontal)
        mShakeDir = Normalized(glm::cross(c_up, mCamerTrans->forward()));
    else if (mShakeOrient == ShakeOrient::vertical)
        mShakeDir = c_up;
    else if (mShakeOrient == ShakeOrient::forward)
        mShakeDir = mCamerTrans->forward();
}

void ShakeCamera::ShakeScreenByCurve(int curveId, float shakeTime, Action<> finish)
{
    // Set before the check so that it reaches a running shake, whose elapsed time stays: one that
    // is 2 seconds in and gets 1 second ends in its next update.
    mShakeTime = shakeTime;
    if (mIsShake || !GetTransform())
        return;
    m_MotionData = CurveMotionUlitity::GetSportData(curveId);
    Begin(ShakeOrient::curve, std::move(finish));
}

void ShakeCamera::Begin(ShakeOrient kind, Action<> finish)
{
    mShakeOrient = kind;
    OnFinish = std::move(finish);
    mDefaultPos = mCamerTrans->localPosition();
    // mCurTime isn't reset here; a new shake relies on StopShaking having left it at 0.
    mIsShake = true;
}

std::optional<Vector3> ShakeCamera::PlaceInRig() const
{
    const auto* rig = mCamerTrans->sceneObject()->GetComponentInParent<MMOCamera>();
    return rig ? rig->PlaceOfCamera(*mCamerTrans) : std::nullopt;
}

void ShakeCamera::StopShaking()
{
    OnFinish = nullptr;
    mIsShake = false;
    mCurTime = 0;
}

void ShakeCamera::LateUpdate()
{
    if (!mIsShake)
        return;
    if (mShakeOrient == ShakeOrient::curve)
        ShakeCameraByCuvre();
    else
        ShakeCameraByDir();
}

void ShakeCamera::ShakeCameraByDir()
{
    Transform* shaken = GetTransform();
    if (!shaken)
        return;
    // With mPeriod 2, mOffPeriod 0 and waves from 5 to 1, a share of 0.25 gives a sine of 1 and a
    // height of 4, and a share of 0.75 gives -1 and 2: one whole wave that gets lower.
    const float wave = std::sin((share() * mPeriod + mOffPeriod) * std::numbers::pi_v<float>);
    Vector3 offset = mShakeDir * wave * glm::mix(mMaxWave, mMinWave, share());
    Vector3 place = PlaceInRig().value_or(mDefaultPos);
    // Local positions are in the parent's space, so a world direction has to be turned into it
    // first. The vertical shake skips that and moves along the parent's y axis.
    if (mShakeOrient == ShakeOrient::vertical) // others may move it along the ground meanwhile
        place = {shaken->localPosition().x, place.y, shaken->localPosition().z};
    else if (const Transform* parent = shaken->parent()) // which may be turned
        offset = parent->InverseTransformDirection(offset);
    shaken->setLocalPosition(place + offset);
    Advance();
}

void ShakeCamera::ShakeCameraByCuvre()
{
    Transform* shaken = GetTransform();
    if (!shaken)
        return;
    // Without curve data nothing moves, but the time still runs, so the callback is raised all the
    // same.
    if (m_MotionData)
        shaken->setLocalPosition(PlaceInRig().value_or(mDefaultPos) +
                                 CurveMotionUlitity::GetMotionPos3DCurve(*m_MotionData, share()));
    Advance();
}

void ShakeCamera::Advance()
{
    mCurTime += static_cast<float>(Clock::deltaTime());
    if (mCurTime <= mShakeTime)
        return;
    mCamerTrans->setLocalPosition(PlaceInRig().value_or(mbRest ? c_zero : mDefaultPos));
    // StopShaking clears OnFinish, so the callback is taken out first. It is raised last, when
    // mIsShake is false again, so that it can start the next shake itself.
    Action<> finish = std::exchange(OnFinish, {});
    StopShaking();
    finish.Raise();
}
