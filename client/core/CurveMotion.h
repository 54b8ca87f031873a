#pragma once

#include "client/core/MotionCurves.h"
#include "engine/objects/Action.h"
#include "engine/objects/Transform.h"

/// Moves its object along curves from its position to a point or a moving target.
class CurveMotion : public Component
{
    REGISTERED(CurveMotion)

public:
    enum class UpdateMode : std::int32_t
    {
        Update = 0,
        Simulation = 1 ///< time is set by other code
    };
    enum class CurveType : std::int32_t
    {
        Normal = 0, ///< relative to the straight line between the points
        D3 = 1      ///< along a path of its own
    };

    UpdateMode m_UpdateMode = UpdateMode::Update;
    float m_CurrentTime = 0;
    float m_TotalTime = 0;
    float m_Speed = 0; ///< above 0 it determines the duration
    Vector3 m_StartPos{0};
    Vector3 m_TargetPos{0};
    Ref<Transform> m_Target;
    bool m_IsMotioning = false;
    bool m_EnableRotate = false;
    std::int32_t sportId = 0; ///< stored, but not used
    bool useCurveScale = false;
    bool m_IsBack = false;
    bool m_IsResetPosWhenDisable = false;
    CurveType m_CurveType = CurveType::Normal;
    MotionCurves curves;
    Vector3 mirror{1};
    bool drawGizmos = true;
    // Range of distances in which it may play; both 0 for any distance.
    float minMotionDistance = 0;
    float maxMotionDistance = 0;

    // Called instead of writing the transform.
    Action<Vector3 /*position*/> onPositionSet;
    Action<Vector3 /*angles*/> onRotateSet;

    void SetSportData(std::int32_t curveId);
    void Play();
    /// Clears the curves; a running motion continues.
    void Resert();
    void SimulationUpdate();
    void ReCalcTime();

    Vector3 GetMotionPos(float v) const;
    Vector3 GetMotionPos3DCurve(float v, Vector3& scale) const;
    Vector3 GetRotateByCurve(float v) const;

protected:
    void Update() override;
    void OnDisable() override;

private:
    Vector3 target() const { return m_Target ? m_Target->position() : m_TargetPos; }
    void UpdateInternal(float deltaTime);
};

/// Name of the class on entities.
class GMEntityMotion : public CurveMotion
{
    REGISTERED(GMEntityMotion)
};

ENUMERATION(CurveMotion::UpdateMode)
ENUMERATION(CurveMotion::CurveType)
