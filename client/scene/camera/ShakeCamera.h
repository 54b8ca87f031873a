#pragma once

#include "client/core/CurveMotionData.h"
#include "engine/objects/Action.h"
#include "engine/objects/Transform.h"

/// Shakes its object, mostly a camera: along a direction with waves that change their height, or along a curve.
class ShakeCamera : public Component
{
    REGISTERED(ShakeCamera)

public:
    enum class ShakeOrient : std::int32_t
    {
        horizontal = 1,
        vertical = 2,
        forward = 3,
        curve = 4
    };

    float mPeriod = 2;    ///< half waves in all
    float mOffPeriod = 0; ///< half waves that it begins after
    ShakeOrient mShakeOrient = ShakeOrient::horizontal;
    float mShakeTime = 10; ///< seconds
    float mMaxWave = 5;    ///< at the start
    float mMinWave = 1;    ///< at the end
    bool mIsShake = false;
    Vector3 mDefaultPos{0}; ///< where it began
    Vector3 mShakeDir{0};
    Ref<Transform> mCamerTrans; ///< what is shaken

    Transform* GetTransform();
    /// Not while another one runs. `bRest` ends it at the parent's origin, else it goes back to where it began. The
    /// world's camera ends where its rig has it.
    void ShakeScreen(int stype, float period, float shakeTime, float maxWave, float minWave, float offPeriod,
                     bool breset, Action<> finish, bool bRest);
    /// While another one runs, that gets this time.
    void ShakeScreenByCurve(int curveId, float shakeTime, Action<> finish);
    /// Stays where it is, and tells nobody.
    void StopShaking();
    void OnDisable() override { StopShaking(); }

    void LateUpdate() override;
    void ShakeCameraByDir();
    void ShakeCameraByCuvre();

private:
    void Begin(ShakeOrient kind, Action<> finish);
    /// Where the world camera's rig wants its camera, however the player zooms meanwhile. None outside a rig.
    std::optional<Vector3> PlaceInRig() const;
    /// How much of it is over, from 0 to 1.
    float share() const { return mShakeTime > 0 ? mCurTime / mShakeTime : 1; }
    void Advance();

    float mCurTime = 0;
    bool mbRest = true;
    Action<> OnFinish;
    Ref<CurveMotionData> m_MotionData;
};

ENUMERATION(ShakeCamera::ShakeOrient)
