#pragma once

#include "client/core/MotionCurves.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"
#include "engine/physics/Collider.h"
#include "engine/physics/OffMeshLink.h"

namespace RirUdero
{
class GMEntity;

/// Jump gate: notifies the player's entity when a jump begins here, and holds the path of the flight.
class AutoJumpPoint : public Component
{
    REGISTERED(AutoJumpPoint)

public:
    enum class CurveType : std::int32_t
    {
        Normal = 0,
        D3 = 1 ///< path of world positions
    };

    static inline State<std::unordered_map<std::int32_t, Ref<AutoJumpPoint>>> JumpPoints; ///< by config code

    Ref<OffMeshLink> nvOffLink;
    std::int32_t m_ConfigCode = 0;
    bool m_IsUseCurve = false;
    Vector3 m_StartPos{0};
    Vector3 m_TargetPos{0};
    CurveType m_CurveType = CurveType::Normal;
    bool m_IsRecordCurve = false;
    std::int32_t m_CurveId = -1; ///< index in the library; -1 for the gate's own curves
    MotionCurves curves;
    Vector3 mirror{1};
    bool drawGizmos = true;
    Ref<Collider> m_collider;

    std::int32_t configCode() const { return m_ConfigCode; }
    void setConfigCode(std::int32_t code);
    void SetSportData(std::int32_t curveId);
    /// Returns the position at a time from 0 to 1.
    Vector3 CurveMove(float time) const;
    Vector3 GetMotionPos(float v) const;
    Vector3 GetMotionPos3DCurve(float v) const;
    void Resert();
    void DetectionInAABB(GMEntity* entity);

protected:
    void OnCreate() override;
    void OnEnable() override;
    void Update() override;
    void OnDestroy() override;

private:
    /// Returns false when the gate was not registered under its code.
    bool Unlist() const;
    void Draw() const;

    std::vector<std::int32_t> m_inside; ///< ids of the entities within the bounds
};

} // namespace RirUdero

ENUMERATION(RirUdero::AutoJumpPoint::CurveType)
