/*
 * Moves a transform frame by frame for blows, throws, burial and turning. A start method such as
 * BeatBack or Throw stores the parameters and sets mEnable; Update then computes the next place
 * and hands it to MoveTo, until the motion ends itself or Stop is called. Update does not ask for
 * mEnable before it begins, so the caller must step only the motions that are on. Several motions
 * can share one transform, and findLanding tells a new one where the ground is while another holds
 * the body in the air. Callbacks at the end are raised after mEnable is off, so they may start the
 * motion again.
 */
#include "client/fight/effects/BaseMotion.h"

#include "client/fight/tick/FightCallUtil.h"
#include "client/fight/tick/SceneUtil.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/physics/CapsuleCollider.h"

using namespace VIrad::Fight;
using namespace VIrad::Fight::Util;

// Short enough to be over after one frame, yet not 0. A stay of 0 would skip the branch of Hangs
// that turns a rise which ends below the maximum height into a fall.
static constexpr float c_instant = 0.0001f;

REGISTER(BaseMotion, Counted)
{
    c.Field<&BaseMotion::mEnable>("mEnable");
    c.Operation<&BaseMotion::Update>("Update");
    c.Operation<&BaseMotion::Stop>("Stop");
    c.Operation<&BaseMotion::Clean>("Clean");
}

void BaseMotion::Clean()
{
    // Stop comes first, since it may still have to put the body on the ground through mTransform.
    Stop();
    mTransform = nullptr;
}

void BaseMotion::MoveTo(Vector3 place) const
{
    if (mTransform && IsFinite(place))
        mTransform->setPosition(place);
}

// Needs a transform. A body that hangs at 4 over ground at 1 gives 1 while its motion reports a
// landing, and 4 when none does.
float BaseMotion::GroundHeight() const
{
    const std::optional<float> known = findLanding ? findLanding() : landing();
    return known.value_or(mTransform->position().y);
}

float BaseMotion::Rise(Vector3 from, Vector3 to)
{
    using Scene::SceneUtil;
    // Both places are probed from the same height, from.y, so that the two results can be
    // compared. A result of 0 counts as no ground.
    const float before = SceneUtil::GetTerrainHeight(from.x, from.y, from.z, false);
    const float after = SceneUtil::GetTerrainHeight(to.x, from.y, to.z, false);
    const float rise = before != 0 && after != 0 ? after - before : 0;
    // Ground steeper than 45 degrees is taken for a wall or an edge. Over a step of 0.1, a rise of
    // 0.08 is followed and one of 2 gives 0.
    return std::abs(rise) <= std::hypot(to.x - from.x, to.z - from.z) ? rise : 0;
}

// Knock-back along the ground

REGISTER(BeatBackMotion, BaseMotion)
{
    using M = BeatBackMotion;
    using F = float;
    c.Field<&M::dir>("dir");
    c.Field<&M::delayTime>("delayTime");
    c.Field<&M::speedX>("speedX");
    c.Field<&M::accerateX>("accerateX");
    c.Operation<[](M& m, Vector3 dirc, const Curve& curve, F delay, F speed, std::int32_t)
                { m.BeatBack(dirc, curve, delay, speed); }>("BeatBack", {2.0, 1.0, std::int64_t(1)});
    c.Operation<Overload<Vector3, F, F, F>(&M::BeatBack)>("BeatBack", {1.0, 1.0, 0.0});
    c.Operation<[](M& m, F x, F y, F z, F delay, F speed, F acceleration) {
        m.BeatBack({x, y, z}, delay, speed, acceleration);
    }>("BeatBack", {1.0, 1.0, 0.0});
}

void BeatBackMotion::BeatBack(Vector3 dirc, float delayTimec, float speedc, float accelerationX)
{
    backSpeedCurve = {};
    dir = dirc;
    speedX = speedc;
    accerateX = accelerationX;
    mstartTime = FtTime::time;
    // Turned from a duration into the time of the end: a start at 10 with 1 second gives 11.
    delayTime = static_cast<float>(mstartTime) + delayTimec;
    mEnable = true;
}

void BeatBackMotion::BeatBack(Vector3 dirc, const Curve& speedCurve, float delayTimec, float speedc)
{
    // This call clears the curve, so the new one can be stored only after it.
    BeatBack(dirc, delayTimec, speedc, 0);
    backSpeedCurve = speedCurve;
}

void BeatBackMotion::Update(float deltaTime, float time)
{
    if (!mTransform)
        return;
    float speed = speedX;
    // The curve scales speedX and leaves it as it is, whereas the acceleration below changes
    // speedX itself from frame to frame.
    if (backSpeedCurve.length() > 0)
        speed *= backSpeedCurve.Evaluate(time - static_cast<float>(mstartTime));
    else
        speed = speedX += accerateX * deltaTime;
    const Vector3 from = mTransform->position(), to = from + dir * (deltaTime * speed);
    if (IsFinite(to))
        MoveTo(to + c_up * Rise(from, to));
    // Tested after the move, so even a push shorter than a frame moves the body one step.
    if (time >= delayTime)
        Stop();
}

// Knock-up

REGISTER(CfgBlowyInfo, Counted)
{
    using B = CfgBlowyInfo;
    c.Field<&B::id>("id");
    c.Field<&B::fllowAttack>("fllowAttack");
    c.Field<&B::hitPlayer>("hitPlayer");
    c.Field<&B::floatTime>("floatTime");
    c.Field<&B::upSpeed>("upSpeed");
    c.Field<&B::angle>("angle");
    c.Field<&B::downSpeed>("downSpeed");
    c.Field<&B::gravity>("gravity");
    c.Field<&B::canRecover>("canRecover");
    c.Field<&B::maxHeight>("maxHeight");
}

REGISTER(BeatFlyMotion, BaseMotion)
{
    using M = BeatFlyMotion;
    c.Field<&M::mStayTime>("mStayTime");
    c.Field<&M::mHitTime>("mHitTime");
    c.Field<&M::mMaxHeight>("mMaxHeight");
    c.Field<&M::mCurrentHeight>("mCurrentHeight");
    c.Field<&M::isHit>("isHit");
    c.Field<&M::isDown>("isDown");
    c.Operation<&M::BeatFly>("BeatFly", {5.0, -5.0, 5.0, 15.0, 0.0, std::int64_t(1), 4.0});
    c.Operation<&M::FallNow>("FallNow");
    c.Operation<&M::SetHitTime>("SetHitTime", {1.0});
    c.Operation<&M::SettData>("SettData");
    c.Operation<&M::SetData>("SetData", {nullptr, nullptr, nullptr});
}

void BeatFlyMotion::BeatFly(float upSpeed, float upAcceleration, float downSpeed, float downAccerate,
                            float stayTime, std::int32_t canRecover, float maxHeight)
{
    if (!mTransform || IsBusy())
        return;
    // Puts a body that is still in the air back on the ground and resets mCanBeRecover, so the new
    // values and the start place must be read and set after it.
    Stop();
    if (downAccerate < 0)
        Log::Error("downAccerate do not set negative in BeatFly");
    mCanBeRecover = canRecover;
    m_last = mTransform->position();
    mCurrentHeight = m_last.y;
    // Can lie below mCurrentHeight when another motion has the body in the air.
    mDefaultHeight = GroundHeight();
    mUpAccerate = upAcceleration;
    mDownSpeed = downSpeed;
    mDownAccerate = downAccerate;
    mLastSpeed = mCurrentSpeed = upSpeed;
    mStayTime = stayTime == 0 ? c_instant : stayTime;
    // The limit counts from the ground, not from the body: ground at 2 and a maxHeight of 4 give
    // 6.
    mMaxHeight = mDefaultHeight + maxHeight;
    isDown = false;
    mEnable = true;
}

void BeatFlyMotion::SettData(const CfgBlowyInfo& bInfo)
{
    constexpr float c_untilTold = 1000;
    // One gravity serves both ways: 15 slows the rise by 15 and speeds the fall by 15 per second.
    BeatFly(bInfo.upSpeed, -bInfo.gravity, bInfo.downSpeed, bInfo.gravity,
            bInfo.fllowAttack != 0 ? c_untilTold : bInfo.floatTime, bInfo.canRecover, bInfo.maxHeight);
}

void BeatFlyMotion::SetData(const CfgBlowyInfo* bInfo, Action<> onfinish, Action<> onFallDown,
                            Action<> onHitFun, Action<> onStayFun)
{
    // BeatFly would refuse a busy motion too, but the callbacks of the running blow would then be
    // overwritten below.
    if (!bInfo || IsBusy())
        return;
    SettData(*bInfo); // forgets the callbacks of the blow before
    OnFinish = std::move(onfinish);
    OnDownFun = std::move(onFallDown);
    OnHitFun = std::move(onHitFun);
    OnStatyFun = std::move(onStayFun);
}

void BeatFlyMotion::SetHitTime(float time)
{
    isHit = true;
    // Each hit starts its own hold afresh, but flagtime goes on, which limits how long a row of
    // hits can keep the body up.
    mTotalHitTime = 0;
    mHitTime = time;
    OnHitFun.Raise();
}

void BeatFlyMotion::FallNow()
{
    mStayTime = mHitTime = c_instant;
}

/// Calls it for the last time.
static void RaiseOnce(Action<>& callback)
{
    // Emptied before the call, so a callback that the listener sets meanwhile is kept.
    const Action<> call = std::exchange(callback, {});
    call.Raise();
}

void BeatFlyMotion::HangOn()
{
    // The fall begins at mDownSpeed. Both speeds are set, or the next step would average in the
    // speed of the rise.
    mLastSpeed = mCurrentSpeed = -mDownSpeed;
    bDir = false;
}

// Decides whether the body stays at its height in this frame. Being forced down comes first, then
// the hold by a hit, then the normal stay; what is left is rising or falling, for which Update
// moves it.
bool BeatFlyMotion::Hangs(float deltaTime)
{
    constexpr float c_longest = 3; // that blows can hold it
    if (isHit && flagtime < c_longest)
        flagtime += deltaTime;
    else if (isHit)
        isDown = true;
    if (isDown)
    {
        // Repeated in each frame, since a new hit sets mHitTime again and would otherwise hold the
        // body.
        FallNow();
        return false;
    }
    if (isHit && mTotalHitTime < mHitTime)
    {
        mTotalHitTime += deltaTime;
        // A hit uses up the normal stay, so the body falls soon after the hold.
        mStayTime = c_instant;
        HangOn();
        return true;
    }
    isHit = false;
    // With an upSpeed of 5 and an acceleration of -5 the speed reaches 0 after 1 second, 2.5 above
    // the start. The stay begins there, even if the maximum is higher.
    if (mCurrentSpeed > 0 || mTotalStatyTime >= mStayTime)
        return false;
    mTotalStatyTime += deltaTime;
    HangOn();
    RaiseOnce(OnStatyFun);
    return true;
}

void BeatFlyMotion::Update(float deltaTime, float)
{
    if (!mTransform || Hangs(deltaTime))
        return;
    if (!bDir)
        RaiseOnce(OnDownFun);
    if (!mEnable || !mTransform)
        return; // a listener has ended it
    mCurrentSpeed += (bDir ? mUpAccerate : -mDownAccerate) * deltaTime;
    // The mean of the old and new speed is exact for a constant acceleration: from 5 to 4.9 in
    // 0.02 s gives 0.099.
    mCurrentHeight += (mLastSpeed + mCurrentSpeed) * deltaTime * 0.5f;
    if (mCurrentHeight > mMaxHeight)
    {
        mCurrentHeight = mMaxHeight;
        HangOn();
    }
    mLastSpeed = mCurrentSpeed;
    const Vector3 place = mTransform->position();
    // Probed from the ground's height instead of the body's, so the landing height follows the
    // slope beneath it.
    if (place.x != m_last.x || place.z != m_last.z) // a blow also pushes it back
        mDefaultHeight += Rise({m_last.x, mDefaultHeight, m_last.z}, place);
    m_last = place;
    MoveTo({place.x, mCurrentHeight, place.z});
    if (mCurrentHeight >= mDefaultHeight)
        return;
    // Copied because Stop clears it, and raised last so that Stop does not end a blow which the
    // listener starts.
    const Action<> finish = OnFinish;
    Stop();
    finish.Raise(); // may throw it again
}

void BeatFlyMotion::Stop()
{
    OnFinish = nullptr;
    OnDownFun = nullptr;
    mTotalStatyTime = mTotalHitTime = flagtime = 0;
    isHit = false; // a blow may meet one who stands
    bDir = true;
    mCanBeRecover = 1;
    // Only a running motion sets the body down; a repeated Stop leaves its place alone.
    if (!std::exchange(mEnable, false) || !mTransform)
        return;
    mCurrentHeight = mDefaultHeight;
    const Vector3 place = mTransform->position();
    MoveTo({place.x, mDefaultHeight, place.z});
}

// Sinking of a dead body

REGISTER(BuryDecayMotion, BaseMotion)
{
    c.Field<&BuryDecayMotion::buryTime>("buryTime");
    c.Operation<&BuryDecayMotion::Bury>("Bury");
}

void BuryDecayMotion::Bury()
{
    if (!mTransform)
        return;
    marktime = FtTime::time + buryTime;
    const CapsuleCollider* body = mTransform->sceneObject()->GetComponent<CapsuleCollider>();
    // A radius of 0.5 gives a depth of 3; without a capsule it is 2.
    targetPos = mTransform->position() - c_up * (body ? 6 * body->radius() : 2);
    mEnable = true;
}

void BuryDecayMotion::Update(float deltaTime, float time)
{
    constexpr float c_reached = 0.2f;
    if (!mTransform || time >= marktime)
        return Stop();
    const bool isReached = glm::distance(mTransform->position(), targetPos) < c_reached;
    // Each frame covers a share of what is left, so the body slows down and comes close without
    // arriving; hence the snap at c_reached. From a depth of 3, about 1.6 is still left after 3
    // seconds, so there the time ends the motion.
    MoveTo(isReached ? targetPos : Lerp(mTransform->position(), targetPos, deltaTime / 5));
    if (isReached)
        Stop();
}

// Throw on a ballistic curve

REGISTER(HitFlyMotion, BaseMotion)
{
    using M = HitFlyMotion;
    using F = float;
    c.Operation<&M::BeatThrow>("BeatThrow", {1.5, 45.0, 9.8, nullptr});
    c.Operation<[](M& m, F x, F y, F z, F speed, F angle, F grav, Action<> done) {
        m.BeatThrow({x, y, z}, speed, angle, grav, std::move(done));
    }>("BeatThrow", {1.5, 45.0, 9.8, nullptr});
}

void HitFlyMotion::BeatThrow(Vector3 dirc, float speedc, float angle, float grav, Action<> actio)
{
    if (!mTransform)
        return;
    moveFinish = std::move(actio);
    dirction = dirc;
    gravity = grav;
    // A speed of 10 at 30 degrees gives about 8.7 along the ground and 5 upwards.
    speedX = std::cos(glm::radians(angle)) * speedc;
    speedY = std::sin(glm::radians(angle)) * speedc;
    oriY = GroundHeight();
    bhit = false;
    mEnable = true;
}

void HitFlyMotion::Update(float deltaTime, float)
{
    constexpr float c_friction = 0.8f, c_min = 0.1f; // a frame
    if (!mTransform)
        return;
    const Vector3 from = mTransform->position();
    Vector3 place = from;
    if (bhit)
    {
        // Applied per frame, not per second: a slide that starts at 8 ends in the 20th frame,
        // however long the frames are.
        speedX *= c_friction;
        if (speedX < c_min)
            return Finish();
    }
    else
    {
        speedY -= gravity * deltaTime;
        place.y += speedY * deltaTime;
    }
    place += dirction * (deltaTime * speedX);
    if (!IsFinite(place)) // scripts may divide by a time of 0
        return Finish();
    // Uphill it would come down, and lie, below the grass.
    const float rise = Rise({from.x, oriY, from.z}, place);
    // In flight only the landing height follows the ground; the body itself is lifted with it once
    // it slides.
    oriY += rise;
    if (bhit)
        place.y += rise;
    else if (place.y <= oriY)
    {
        place.y = oriY;
        bhit = true;
    }
    MoveTo(place);
}

void HitFlyMotion::Finish()
{
    // Stop clears the callback, so it is copied first. A plain Stop from outside therefore ends
    // the throw without raising it.
    const Action<> finish = moveFinish;
    Stop();
    finish.Raise();
}

void HitFlyMotion::Stop()
{
    moveFinish = nullptr;
    bhit = false;
    mEnable = false;
}

// Rotation

REGISTER(RotateFloat, BaseMotion)
{
    using M = RotateFloat;
    c.Constructor<Transform*>();
    c.Field<&M::axis>("axis");
    c.Field<&M::speedRate>("speedRate");
    c.Field<&M::radiusFloat>("radiusFloat");
    c.Field<&M::offsetY>("offsetY");
    c.Field<&M::smooth>("smooth");
    c.Operation<&M::Play>("Play");
    c.Operation<&M::UpdateUpDown>("UpdateUpDown");
}

void RotateFloat::Play()
{
    if (!mTransform)
        return;
    mTime = Clock::gameTime();
    oldY = mTransform->position().y;
    mEnable = true;
}

void RotateFloat::Update(float deltaTime, float)
{
    if (mTransform)
        mTransform->Rotate(axis * (deltaTime * speedRate));
}

// Works from the height that Play stored. With an offset of 1 and a radius of 2 the body swings
// between 1 below and 3 above it.
void RotateFloat::UpdateUpDown()
{
    if (!mTransform)
        return;
    mTime += Clock::smoothDeltaTime() * smooth;
    const Vector3 place = mTransform->position();
    MoveTo({place.x, offsetY + oldY + std::cos(static_cast<float>(mTime)) * radiusFloat, place.z});
}

// Throw to a position

REGISTER(DropMotion, BaseMotion)
{
    using M = DropMotion;
    c.Constructor<Transform*>();
    c.Field<&M::gravity>("gravity");
    c.Field<&M::hSpeed>("hSpeed");
    c.Field<&M::hAcceleration>("hAcceleration");
    c.Operation<&M::Throw>("Throw", {10.0, 2.0, 10.0, 10.0, nullptr});
    c.Operation<&M::ThrowBezier>("ThrowBezier", {2.0, 10.0, 1.0, nullptr});
}

void DropMotion::Throw(float x, float y, float z, float speed, float hAc, float upSped, float upAc,
                       Action<> onDone)
{
    destinationP = {x, y, z};
    if (!mTransform || !IsFinite(destinationP))
        return;
    // Empty corners make Update choose Fall instead of FlyAlong.
    corners.clear();
    dy = mTransform->position().y;
    // Normalized before the height is removed, so a target above or below shortens the horizontal
    // part: an offset of (3, 4, 0) leaves (0.6, 0, 0).
    dirction = Normalized(destinationP - mTransform->position());
    dirction.y = 0;
    hSpeed = speed;
    hAcceleration = hAc;
    vSpeed = upSped;
    vAcceleration = upAc;
    luaOnDone = std::move(onDone);
    mEnable = true;
}

void DropMotion::ThrowBezier(Vector3 higPos, Vector3 endPos, float totalTme, float speed, float hAcc,
                             Action<> onDone)
{
    if (!mTransform || !IsFinite(higPos) || !IsFinite(endPos))
        return;
    corners = {mTransform->position(), higPos, endPos};
    destinationP = endPos;
    totalTime = totalTme;
    runTime = 0;
    hSpeed = speed;
    hAcceleration = hAcc;
    luaOnDone = std::move(onDone);
    mEnable = true;
}

void DropMotion::Update(float deltaTime, float)
{
    if (!mTransform)
        return;
    hSpeed += hAcceleration * deltaTime;
    if (corners.empty())
        Fall(deltaTime);
    else
        FlyAlong(deltaTime);
}

void DropMotion::Fall(float deltaTime)
{
    vAcceleration -= gravity * deltaTime;
    vSpeed += vAcceleration * deltaTime;
    dy += vSpeed * deltaTime;
    Vector3 place = mTransform->position();
    const Vector3 step = dirction * (hSpeed * deltaTime);
    const float left = std::hypot(destinationP.x - place.x, destinationP.z - place.z);
    // Arrived when the step would reach or pass the target; the negation makes a step that is not
    // a number count as arrived too.
    const bool isThere = !(glm::length(step) < left); // also at an infinite speed
    place = isThere ? destinationP : place + step;
    mTransform->LookAt({place.x, 0, place.z});
    // A height that is not finite counts as landed, or the throw could not end.
    const bool isDown = dy <= destinationP.y || !std::isfinite(dy);
    if (isDown)
    {
        dy = destinationP.y;
        mTransform->setLocalRotation(c_identity);
    }
    MoveTo({place.x, dy, place.z});
    // Ground distance and height finish separately. Whichever is first waits at its target value
    // for the other.
    if (!isThere || !isDown)
        return;
    mEnable = false;
    luaOnDone.Raise();
}

void DropMotion::FlyAlong(float deltaTime)
{
    // Progress along the curve rather than seconds: at a steady hSpeed of 10 it grows by 1 per
    // second, so a totalTime of 2 takes 2 seconds.
    runTime += hSpeed * deltaTime * 0.1f;
    if (runTime >= totalTime)
    {
        mEnable = false;
        mTransform->setLocalRotation(c_identity);
        MoveTo(destinationP);
        return luaOnDone.Raise();
    }
    const Vector3 place = BezierUtil::Bezier(runTime, totalTime, corners);
    // Only this frame is skipped; runTime has moved on, so the flight still ends.
    if (!IsFinite(place))
        return;
    mTransform->LookAt(place);
    MoveTo(place);
}

void DropMotion::Stop()
{
    luaOnDone = nullptr;
    // A throw that is cut short still puts the body at its destination, but without the callback,
    // which is cleared above.
    if (std::exchange(mEnable, false))
        MoveTo(destinationP);
}

REGISTER(CEAttAniType)
{
    for (const char* name :
         {"attack", "skill", "warning", "Passive", "assault", "jump", "flicker", "around", "roll", "move"})
        c.Constant(name, std::string(name));
}
