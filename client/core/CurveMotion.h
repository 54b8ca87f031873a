#pragma once

#include "client/core/MotionCurves.h"
#include "engine/objects/Action.h"
#include "engine/objects/Transform.h"

/// Moves its object along curves from where it stands towards a point or a moving target.
class CurveMotion : public Component
{
    REGISTERED(CurveMotion)

public:
    enum class UpdateMode : std::int32_t
    {
        Update = 0,
        Simulation = 1 ///< someone else sets the time
    };
    enum class CurveType : std::int32_t
    {
        Normal = 0, ///< along the line between the points, and aside and above it
        D3 = 1      ///< along a path of its own
    };

    UpdateMode m_UpdateMode = UpdateMode::Update;
    float m_CurrentTime = 0;
    float m_TotalTime = 0;
    float m_Speed = 0; ///< above 0 it gives the time
    Vector3 m_StartPos{0};
    Vector3 m_TargetPos{0};
    Ref<Transform> m_Target;
    bool m_IsMotioning = false;
    bool m_EnableRotate = false;
    std::int32_t sportId = 0; ///< stored only
    bool useCurveScale = false;
    bool m_IsBack = false;
    bool m_IsResetPosWhenDisable = false;
    CurveType m_CurveType = CurveType::Normal;
    MotionCurves curves;
    Vector3 mirror{1};
    bool drawGizmos = true;
    // Between these distances it may be played; both 0 for any.
    float minMotionDistance = 0;
    float maxMotionDistance = 0;

    // In place of the transform.
    Action<Vector3> onPositionSet;
    Action<Vector3> onRotateSet;

    void SetSportData(std::int32_t curveId);
    void Play();
    /// Forgets the curves; what runs goes on.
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

/// Its other name, on entities.
class GMEntityMotion : public CurveMotion
{
    REGISTERED(GMEntityMotion)
};

ENUMERATION(CurveMotion::UpdateMode)
ENUMERATION(CurveMotion::CurveType)
