#pragma once

#include "client/fight/effects/BezierUtil.h"
#include "engine/objects/Action.h"
#include "engine/objects/Curve.h"

namespace VIrad::Fight
{

/// Moves an entity by itself for a while: how it takes a blow, or falls. The entity steps it in each frame.
class BaseMotion : public Counted
{
    REGISTERED(BaseMotion)

public:
    explicit BaseMotion(Transform* target) : mTransform(target) {}

    bool mEnable = false;

    virtual void Update(float /*deltaTime*/, float /*time*/) {}
    virtual void Stop() { mEnable = false; }
    /// Stops it for good.
    void Clean();
    /// Height to which the entity comes down while this motion has it in the air.
    virtual std::optional<float> landing() const { return std::nullopt; }

    /// Returns the landing height of whichever motion has the entity in the air.
    std::function<std::optional<float>()> findLanding;

protected:
    /// Height at which the entity stands, or stood before it was thrown.
    float GroundHeight() const;
    /// By how much the ground rises between two places; 0 where there is none, and at edges and walls.
    static float Rise(Vector3 from, Vector3 to);
    /// Ignores places that cannot be.
    void MoveTo(Vector3 place) const;

    Ref<Transform> mTransform;
};

/// Pushed back.
class BeatBackMotion : public BaseMotion
{
    REGISTERED(BeatBackMotion)

public:
    using BaseMotion::BaseMotion;

    Vector3 dir{0};
    float delayTime = 0; ///< until then
    float speedX = 0;
    float accerateX = 0;

    void BeatBack(Vector3 dirc, const Curve& speedCurve, float delayTimec, float speedc);
    void BeatBack(Vector3 dirc, float delayTimec, float speedc, float accelerationX);
    void Update(float deltaTime, float time) override;

private:
    Curve backSpeedCurve; ///< the speed by the seconds since the start, if it has keys
    double mstartTime = 0;
};

/// Parameters of a blow into the air, set by scripts.
struct CfgBlowyInfo : Counted
{
    REGISTERED(CfgBlowyInfo)

public:
    std::int32_t id = 0;
    std::int32_t fllowAttack = 0; ///< stays up until `FallNow`
    std::int32_t hitPlayer = 0;
    float floatTime = 0;
    float upSpeed = 0;
    std::int32_t angle = 0;
    float downSpeed = 0;
    float gravity = 0;
    std::int32_t canRecover = 0; ///< 1 lets another blow restart the motion
    float maxHeight = 0;
};

/// Knocked up: it rises, stays, is held there by further blows, and falls.
class BeatFlyMotion : public BaseMotion
{
    REGISTERED(BeatFlyMotion)

public:
    using BaseMotion::BaseMotion;

    float mStayTime = 0;
    float mHitTime = 1;
    float mMaxHeight = 0;
    float mCurrentHeight = 0;
    bool isHit = false;
    bool isDown = false;

    void BeatFly(float upSpeed, float upAcceleration, float downSpeed, float downAccerate, float stayTime,
                 std::int32_t canRecover, float maxHeight);
    void SetData(const CfgBlowyInfo* bInfo, Action<> onfinish, Action<> onFallDown, Action<> onHitFun,
                 Action<> onStayFun);
    void SettData(const CfgBlowyInfo& bInfo);
    void SetHitTime(float time);
    void FallNow();
    void Update(float deltaTime, float time) override;
    void Stop() override;
    std::optional<float> landing() const override
    {
        return mEnable ? std::optional(mDefaultHeight) : std::nullopt;
    }

private:
    bool IsBusy() const { return mEnable && mCanBeRecover != 1; }
    /// False while it moves.
    bool Hangs(float deltaTime);
    void HangOn();

    float mDefaultHeight = 0; ///< of the ground
    Vector3 m_last{0};        ///< place after the last step
    float mUpAccerate = 0, mDownSpeed = 0, mDownAccerate = 0;
    float mCurrentSpeed = 0, mLastSpeed = 0;
    float mTotalStatyTime = 0, mTotalHitTime = 0;
    float flagtime = 0; ///< held by blows
    bool bDir = true;   ///< rises
    std::int32_t mCanBeRecover = 1;
    Action<> OnFinish, OnDownFun, OnHitFun, OnStatyFun;
};

/// A body sinks into the ground.
class BuryDecayMotion : public BaseMotion
{
    REGISTERED(BuryDecayMotion)

public:
    using BaseMotion::BaseMotion;

    float buryTime = 3;

    void Bury();
    void Update(float deltaTime, float time) override;

private:
    Vector3 targetPos{0};
    double marktime = 0;
};

/// Thrown at an angle; it lands and slides on.
class HitFlyMotion : public BaseMotion
{
    REGISTERED(HitFlyMotion)

public:
    using BaseMotion::BaseMotion;

    void BeatThrow(Vector3 dirc, float speedc, float angle, float grav, Action<> actio);
    void Update(float deltaTime, float time) override;
    void Stop() override;
    std::optional<float> landing() const override
    {
        return mEnable && !bhit ? std::optional(oriY) : std::nullopt;
    }

private:
    void Finish();

    Vector3 dirction{0};
    float speedX = 0, speedY = 0;
    float gravity = 9.8f;
    float oriY = 0;
    bool bhit = false;
    Action<> moveFinish;
};

/// Turns in its place.
class RotateFloat : public BaseMotion
{
    REGISTERED(RotateFloat)

public:
    using BaseMotion::BaseMotion;

    Vector3 axis{0, 1, 0};
    float speedRate = 100;
    float radiusFloat = 2;
    float offsetY = 1;
    float smooth = 0.1f;

    void Play();
    /// Floats up and down; scripts call it.
    void UpdateUpDown();
    void Update(float deltaTime, float time) override;

private:
    double mTime = 0;
    float oldY = 0;
};

/// Thrown to a place, by its weight or along a curve.
class DropMotion : public BaseMotion
{
    REGISTERED(DropMotion)

public:
    using BaseMotion::BaseMotion;

    float gravity = 9.8f;
    float hSpeed = 10;
    float hAcceleration = 2;

    void Throw(float x, float y, float z, float speed, float hAc, float upSped, float upAc, Action<> onDone);
    void ThrowBezier(Vector3 higPos, Vector3 endPos, float totalTme, float speed, float hAcc,
                     Action<> onDone);
    void Update(float deltaTime, float time) override;
    void Stop() override;

private:
    void Fall(float deltaTime);
    void FlyAlong(float deltaTime);

    float vSpeed = 0, vAcceleration = 0;
    float totalTime = 0, runTime = 0;
    Vector3 dirction{0};
    Vector3 destinationP{0};
    float dy = 0;                 ///< its height now
    std::vector<Vector3> corners; ///< control points of the curve; empty when it falls
    Action<> luaOnDone;
};

/// The types of attacks' animations, as scripts and tables write them.
struct CEAttAniType
{
    REGISTERED_VALUE(CEAttAniType)
};

} // namespace VIrad::Fight
