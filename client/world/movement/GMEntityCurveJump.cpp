// Jumps along the curve of a gate, in steps of animation.

#include "client/core/XLogger.h"
#include "client/world/entities/GMEntity.h"
#include "client/world/movement/AutoJumpPoint.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

// Carries an entity along the curve of a jump gate while a state machine steps through the phases
// of the jump. Move_CurveJump checks the request and picks the first phase, then
// Move_UpdateCurveJump moves the entity and lets CurveTimeCheck decide on the next phase.
// Curve_StateChange enters a phase and turns its duration into a moment on the unscaled clock, so
// a duration must not be read as such after its phase began. The animation step counts from 1 and
// selects the entry in the lists of times.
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
    using E = GMEntity;
    c.Static<&E::onCurveAnimaStepChange>("onCurveAnimaStepChange");
    c.Operation<&E::Move_CurveJump>("Move_CurveJump");
    c.Operation<&E::Curve_StateChange>("Curve_StateChange");
}

Vector3 GMEntity::CurvePlace(float time) const
{
    const float total = m_curveVo.totalTime;
    // Time becomes a share of the curve: 1 of 4 seconds gives 0.25, and later times stay at its
    // end. A total of 0 gives the beginning, and without a gate the entity stays where it is.
    return m_jumpGate ? m_jumpGate->CurveMove(total > 0 ? Clamp01(time / total) : 0) : localPosition();
}

void GMEntity::Move_CurveJump(const CurveJumpVo& curveJumpVo)
{
    Ref<AutoJumpPoint> gate = m_currentJumpPoint;
    if (curveJumpVo.isSync)
    {
        // A synced jump names its gate by id, while any other uses the gate that was touched last.
        // An unknown id gives null and is refused below.
        const auto known = AutoJumpPoint::JumpPoints.find(curveJumpVo.configId);
        gate = known == AutoJumpPoint::JumpPoints.end() ? nullptr : known->second;
    }
    // Each step that the jump reaches needs its times.
    const std::size_t steps = curveJumpVo.animStepTime.size() + 1;
    const bool isPath = gate && gate->m_CurveType == AutoJumpPoint::CurveType::D3;
    // Two entries in animStepTime make three steps, so animStep must be 1 to 3 and both other
    // lists need three entries. CurveTimeCheck indexes them without a test of its own and relies
    // on this.
    if (!gate || !gate->curves.Lead(isPath) || curveJumpVo.animStep < 1 ||
        static_cast<std::size_t>(curveJumpVo.animStep) > steps || curveJumpVo.shiftGlideTime.size() < steps ||
        curveJumpVo.dropTime.size() < steps)
        return XLogger::ERROR_Format(
            "GMEntity.Move_CurveJump: no gate {0}, or its curve or times are missing", curveJumpVo.configId);
    Move_Stop();
    // Stopping the old movement can take the entity out of use.
    if (!isInUse())
        return;
    m_curveVo = curveJumpVo;
    m_jumpGate = gate;
    m_Move_MoveMode = MoveMode::CURVEJUMP_MOVE;
    currerntCurveMoveTime = m_curveVo.isSync ? m_curveVo.currentTime : 0;
    const auto index = static_cast<std::size_t>(m_curveVo.animStep - 1);
    // Both are still measured from the start of the jump. With 0.3 and 0.5, a synced time of 0.2
    // enters StartJump, 0.6 enters Glide and 1 enters Fall.
    const float start = m_curveVo.shiftGlideTime[index], glide = start + m_curveVo.dropTime[index];
    if (!m_curveVo.isSync || currerntCurveMoveTime <= start)
        return Curve_StateChange(JumpState::StartJump);
    if (currerntCurveMoveTime <= glide)
        return Curve_StateChange(JumpState::Glide);
    m_Jump_Jumping = true;
    Curve_StateChange(JumpState::Fall);
}

void GMEntity::Curve_StateChange(JumpState state)
{
    const auto now = static_cast<float>(Clock::unscaledTime());
    // Keeps the index from wrapping round when animStep is 0.
    const auto step = static_cast<std::size_t>(std::max(m_curveVo.animStep - 1, 0));
    curveState = state;
    onJumpStateChange.Raise(m_entityId, std::int32_t(state), -1);
    // A listener of the event above may have retired the entity, and then the rest of the phase is
    // left out.
    if (!isInUse())
        return;
    switch (state)
    {
    case JumpState::None:
        SendMsgToServer(0);
        m_Jump_Jumping = false;
        // A mode that something else has set in the meantime is kept.
        if (m_Move_MoveMode == MoveMode::CURVEJUMP_MOVE)
            m_Move_MoveMode = MoveMode::NONE;
        onJumpEvent.Raise(m_entityId, 0);
        break;
    case JumpState::StartJump:
        // At clock time 100 a duration of 0.3 becomes 100.3. Each animation step has its own
        // entry, so entering StartJump again for the next step starts from an unused duration.
        if (step < m_curveVo.shiftGlideTime.size())
            m_curveVo.shiftGlideTime[step] += now;
        m_Jump_Jumping = true;
        onJumpEvent.Raise(m_entityId, 1);
        SendMsgToServer(101);
        break;
    case JumpState::Glide:
        if (step < m_curveVo.dropTime.size())
            m_curveVo.dropTime[step] += now;
        break;
    case JumpState::Reach:
        m_curveVo.attachTime += now;
        break;
    default:
        break;
    }
}

void GMEntity::Move_UpdateCurveJump(float deltaTime)
{
    // Remembered because the calls below can give the entity another id, and the time check must
    // not run for that one.
    const std::int32_t id = m_entityId;
    const double now = Clock::unscaledTime();
    // After Fall the time on the curve stands still, and so does the entity.
    if (curveState <= JumpState::Fall)
    {
        currerntCurveMoveTime += deltaTime;
        const Vector3 from = localPosition(), next = CurvePlace(currerntCurveMoveTime);
        SetPosition(next);
        if (IsLocalPlayer() && now - synTime >= 0.5)
            RollSendToServer();
        // Height is left out, so the entity turns without tilting and keeps its rotation while it
        // moves straight up or down.
        if (const Vector3 way(next.x - from.x, 0, next.z - from.z); !IsNone(way))
            transform()->setLocalRotation(LookRotation(way));
    }
    if (!IsLocalPlayer())
        ModifyPos(deltaTime);
    if (m_entityId == id)
        CurveTimeCheck(now);
}

void GMEntity::CurveTimeCheck(double now)
{
    const auto index = static_cast<std::size_t>(m_curveVo.animStep - 1);
    // The last step has no end time and is left to the phases. With end times 0.8 and 1.5, a curve
    // time of 0.9 moves step 1 on to 2.
    if (index < m_curveVo.animStepTime.size() && currerntCurveMoveTime > m_curveVo.animStepTime[index])
    {
        // Raised before the phase changes, because Curve_StateChange takes its index from it.
        ++m_curveVo.animStep;
        onCurveAnimaStepChange.Raise(m_entityId, m_curveVo.animStep);
        if (m_Move_MoveMode == MoveMode::CURVEJUMP_MOVE)
            Curve_StateChange(JumpState::StartJump);
        return;
    }
    // One phase at most is left per call. StartJump, Glide and Reach end by the unscaled clock,
    // but Fall ends by the time spent on the curve.
    switch (curveState)
    {
    case JumpState::StartJump:
        if (now > m_curveVo.shiftGlideTime[index])
            Curve_StateChange(JumpState::Glide);
        break;
    case JumpState::Glide:
        if (now > m_curveVo.dropTime[index])
            Curve_StateChange(JumpState::Fall);
        break;
    case JumpState::Fall:
        if (currerntCurveMoveTime > m_curveVo.totalTime)
            Curve_StateChange(JumpState::Reach);
        break;
    case JumpState::Reach:
        if (now > m_curveVo.attachTime)
            Curve_StateChange(JumpState::None);
        break;
    default:
        break;
    }
}
