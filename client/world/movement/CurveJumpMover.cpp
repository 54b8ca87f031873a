// Jumps along the curve of a gate, in steps of animation.

#include "client/core/XLogger.h"
#include "client/world/movement/AutoJumpPoint.h"
#include "client/world/movement/Mover.h"
#include "engine/objects/Clock.h"
#include "engine/objects/RegisterPart.h"

using namespace RirUdero;

REGISTER(CurveJumpVo)
{
    using V = CurveJumpVo;
    c.Alias("RirUdero::GMEntity::CurveJumpVo");
    c.Field<&V::totalTime>("totalTime");
    c.Field<&V::shiftGlideTime>("shiftGlideTime");
    c.Field<&V::dropTime>("dropTime");
    c.Field<&V::attachTime>("attachTime");
    c.Field<&V::animStep>("animStep");
    c.Field<&V::animStepTime>("animStepTime");
    c.Field<&V::isSync>("isSync");
    c.Field<&V::currentTime>("currentTime");
    c.Field<&V::configId>("configId");
}

EXTEND(GMEntity)
{
    using M = EntityMovement;
    c.Static<&M::onCurveAnimaStepChange>("onCurveAnimaStepChange");
    Through<&GMEntity::movement> movement(c);
    movement.Operation<&M::Move_CurveJump>("Move_CurveJump");
    movement.Operation<&M::Curve_StateChange>("Curve_StateChange");
}

namespace
{
class CurveJumpMover final : public MoverFor<MoveMode::CURVEJUMP_MOVE>
{
public:
    using MoverFor::MoverFor;

    void Begin(const CurveJumpVo& jump, AutoJumpPoint* gate);
    void Enter(JumpState state);
    void Step(float deltaTime) override;
    void End() override;
    bool isJumping() const override { return m_isJumping; }
    bool turnsInSteps() const override { return false; }

private:
    Vector3 PlaceAt(float time) const;
    void LookAtTime(double now);
    void Report(std::int32_t extend);

    CurveJumpVo m_vo;
    Ref<AutoJumpPoint> m_gate;
    JumpState m_state = JumpState::None;
    double m_entered = 0; ///< that state, in real time
    bool m_isJumping = false;
    float m_time = 0; ///< on the curve
};

/// Each step that the jump reaches needs its times.
bool CanBe(const CurveJumpVo& jump)
{
    const std::size_t steps = jump.animStepTime.size() + 1;
    const auto areFinite = [](std::span<const float> times)
    { return std::ranges::all_of(times, [](float time) { return std::isfinite(time); }); };
    return areFinite(std::array{jump.totalTime, jump.attachTime, jump.currentTime}) &&
           areFinite(jump.animStepTime) && areFinite(jump.shiftGlideTime) && areFinite(jump.dropTime) &&
           jump.animStep >= 1 && static_cast<std::size_t>(jump.animStep) <= steps &&
           jump.shiftGlideTime.size() >= steps && jump.dropTime.size() >= steps;
}
} // namespace

void EntityMovement::Move_CurveJump(const CurveJumpVo& curveJumpVo)
{
    Ref<AutoJumpPoint> gate = m_gate;
    if (curveJumpVo.isSync)
    {
        const auto known = AutoJumpPoint::JumpPoints.find(curveJumpVo.configId);
        gate = known == AutoJumpPoint::JumpPoints.end() ? nullptr : known->second;
    }
    const bool isPath = gate && gate->m_CurveType == AutoJumpPoint::CurveType::D3;
    if (!gate || !gate->curves.Lead(isPath) || !CanBe(curveJumpVo))
        return XLogger::ERROR_Format(
            "GMEntity.Move_CurveJump: no gate {0}, or its curve or times are missing", curveJumpVo.configId);
    Move_Stop();
    if (!m_entity.isInUse())
        return;
    if (CurveJumpMover& jump = Order<CurveJumpMover>(); IsAtWork(jump))
        jump.Begin(curveJumpVo, gate);
}

void EntityMovement::Curve_StateChange(JumpState state)
{
    if (CurveJumpMover* jump = At<CurveJumpMover>())
        jump->Enter(state);
}

void CurveJumpMover::Begin(const CurveJumpVo& jump, AutoJumpPoint* gate)
{
    m_vo = jump;
    m_gate = gate;
    m_time = m_vo.isSync ? std::max(m_vo.currentTime, 0.0f) : 0;
    const auto index = static_cast<std::size_t>(m_vo.animStep - 1);
    const float start = m_vo.shiftGlideTime[index], glide = start + m_vo.dropTime[index];
    if (!m_vo.isSync || m_time <= start)
        return Enter(JumpState::StartJump);
    if (m_time <= glide)
        return Enter(JumpState::Glide);
    m_isJumping = true;
    Enter(JumpState::Fall);
}

void CurveJumpMover::Enter(JumpState state)
{
    if (state == JumpState::None)
        return movement.End();
    m_state = state;
    m_entered = Clock::unscaledTime();
    EntityMovement::onJumpStateChange.Raise(entity.entityId(), std::int32_t(state), -1);
    if (!isAtWork() || m_state != state || state != JumpState::StartJump)
        return;
    m_isJumping = true;
    EntityMovement::onJumpEvent.Raise(entity.entityId(), 1);
    if (isAtWork())
        Report(1);
}

void CurveJumpMover::End()
{
    m_isJumping = false;
    const auto isOvertaken = [&] { return !entity.isInUse() || movement.isInJump(); };
    EntityMovement::onJumpStateChange.Raise(entity.entityId(), 0, -1);
    if (isOvertaken())
        return;
    if (entity.IsLocalPlayer())
    {
        SJumpInfo& report = movement.reports.jump;
        report = {.point = entity.localPosition(), .extend = 1, .solekey = report.solekey};
        movement.reports.jumpTime = Clock::unscaledTime();
        movement.reports.Jump_SendPos2Server(report);
    }
    EntityMovement::onJumpEvent.Raise(entity.entityId(), 0);
}

void CurveJumpMover::Step(float deltaTime)
{
    constexpr double c_reportInterval = 0.5;
    const double now = Clock::unscaledTime();
    if (m_state <= JumpState::Fall)
    {
        m_time += deltaTime;
        const Vector3 from = entity.localPosition(), next = PlaceAt(m_time);
        entity.SetPosition(next);
        if (now - movement.reports.jumpTime >= c_reportInterval)
            Report(2);
        if (!isAtWork())
            return;
        if (const Vector3 way(next.x - from.x, 0, next.z - from.z); !IsNone(way))
            entity.transform()->setLocalRotation(LookRotation(way));
    }
    LookAtTime(now);
}

void CurveJumpMover::LookAtTime(double now)
{
    const auto step = static_cast<std::size_t>(m_vo.animStep - 1);
    const double since = now - m_entered;
    if (step < m_vo.animStepTime.size() && m_time > m_vo.animStepTime[step])
    {
        ++m_vo.animStep;
        EntityMovement::onCurveAnimaStepChange.Raise(entity.entityId(), m_vo.animStep);
        if (isAtWork())
            Enter(JumpState::StartJump);
    }
    else if (m_state == JumpState::StartJump && since > m_vo.shiftGlideTime[step])
        Enter(JumpState::Glide);
    else if (m_state == JumpState::Glide && since > m_vo.dropTime[step])
        Enter(JumpState::Fall);
    else if (m_state == JumpState::Fall && m_time > m_vo.totalTime)
        Enter(JumpState::Reach);
    else if ((m_state == JumpState::Reach && since > m_vo.attachTime) || m_state == JumpState::FlashBack)
        Enter(JumpState::None);
}

Vector3 CurveJumpMover::PlaceAt(float time) const
{
    const float total = m_vo.totalTime;
    return m_gate ? m_gate->CurveMove(total > 0 ? Clamp01(time / total) : 0) : entity.localPosition();
}

void CurveJumpMover::Report(std::int32_t extend)
{
    constexpr std::int32_t c_onCurve = 101;
    if (!entity.IsLocalPlayer())
        return;
    EntityReports& reports = movement.reports;
    reports.jumpTime = Clock::unscaledTime();
    SJumpInfo& report = reports.jump;
    report.jType = c_onCurve;
    report.extend = extend;
    report.solekey = m_gate ? m_gate->m_ConfigCode : 0;
    if (extend == 1)
        report.step = m_vo.animStep;
    report.point = PlaceAt(m_time + 0.1f);
    report.direction = {m_time, 0, 0};
    reports.Jump_SendPos2Server(report);
}
