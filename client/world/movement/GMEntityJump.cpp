// Jumps through the air, the player's own and those that other clients report.

#include "client/core/SportLibrary.h"
#include "client/core/XLogger.h"
#include "client/scene/world/WorldGround.h"
#include "client/world/entities/GMEntity.h"
#include "client/world/entities/GMEntityDefine.h"
#include "client/world/movement/AutoJumpPoint.h"
#include "client/world/queries/Ground.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/physics/Physics.h"

using namespace RirUdero;

// Flies an entity through a jump by integrating its speeds, and shares its reports and corrections
// with the curve jumps. Move_Jump sets the jump up, then Move_UpdateJump flies, steers, corrects
// or reports, and checks the times in each frame. Jump_StateChange is the one way into a phase: it
// tells the server, turns the phase's duration into a moment on the unscaled clock and raises the
// event. Walls, ground and time all end phases through it. A listener may end or replace the jump,
// so state is tested again after calls that raise events.
REGISTER_ENUM(JumpState)
{
    c.Alias("RirUdero::GMEntity::JumpState");
    c.Value("None", JumpState::None);
    c.Value("StartJump", JumpState::StartJump);
    c.Value("Glide", JumpState::Glide);
    c.Value("Fall", JumpState::Fall);
    c.Value("Reach", JumpState::Reach);
    c.Value("FlashBack", JumpState::FlashBack);
}

REGISTER(JumpVo)
{
    using V = JumpVo;
    c.Alias("RirUdero::GMEntity::JumpVo");
    c.Field<&V::step>("step");
    c.Field<&V::dir>("dir");
    c.Field<&V::jumpQuaternion>("jumpQuaternion");
    c.Field<&V::startTime>("startTime");
    c.Field<&V::shiftGlideTime>("shiftGlideTime");
    c.Field<&V::dropTime>("dropTime");
    c.Field<&V::speedH>("speedH");
    c.Field<&V::speedV>("speedV");
    c.Field<&V::canRotateTime>("canRotateTime");
    c.Field<&V::dropAcceleraH>("dropAcceleraH");
    c.Field<&V::upAcceleraV>("upAcceleraV");
    c.Field<&V::dropAcceleraV>("dropAcceleraV");
    c.Field<&V::dropSpeedV>("dropSpeedV");
    c.Field<&V::dropSpeedH>("dropSpeedH");
    c.Field<&V::attachTime>("attachTime");
    c.Field<&V::isForceDrop>("isForceDrop");
    c.Field<&V::configId>("configId");
    c.Field<&V::isAuto>("isAuto");
    c.Field<&V::autoTime>("autoTime");
    c.Field<&V::crashFallSpeed>("crashFallSpeed");
}

REGISTER(SJumpInfo)
{
    using J = SJumpInfo;
    c.Alias("RirUdero::GMEntity::SJumpInfo");
    c.Field<&J::point>("point");
    c.Field<&J::step>("step");
    c.Field<&J::code>("code");
    c.Field<&J::direction>("direction");
    c.Field<&J::jType>("jType");
    c.Field<&J::extend>("extend");
    c.Field<&J::solekey>("solekey");
    c.Field<&J::corners>("corners");
}

EXTEND(GMEntity)
{
    using E = GMEntity;
    c.Static<&E::wallJumMinDistance>("wallJumMinDistance");
    c.Static<&E::onJumpEvent>("onJumpEvent");
    c.Static<&E::onJumpStateChange>("onJumpStateChange");
    c.Static<&E::onHighJump>("onHighJump");
    c.Static<&E::onContactJumpTrigger>("onContactJumpTrigger");
    c.Property<&E::CurrentJumpState>("CurrentJumpState");
    c.Property<&E::jumping>("jumping");
    c.Operation<&E::Move_Jump>("Move_Jump");
    c.Operation<&E::Jump_StateChange>("Jump_StateChange");
    c.Operation<&E::UpdateDirection>("UpdateDirection");
    c.Operation<&E::Jump_SynChangeRotateDir>("Jump_SynChangeRotateDir");
    c.Operation<&E::Jump_ModifyPosError>("Jump_ModifyPosError");
    c.Operation<&E::Jump_SendPos2Server>("Jump_SendPos2Server");
    c.Operation<&E::Jump_SendCurDir2Server>("Jump_SendCurDir2Server");
    c.Operation<&E::InitJumpGateEnterEvent>("InitJumpGateEnterEvent");
}

namespace
{
constexpr double c_reportInterval = 0.5;
// Lets steering be reported at most 20 times a second.
constexpr double c_steerInterval = 0.05;

/// Reports to the server beside the numbers of the phases.
enum Report : std::int32_t
{
    Steered = 5,
    OnCurve = 101
};

constexpr float c_none = -std::numeric_limits<float>::infinity(); ///< lower than any ground

/// Looked for from little above the feet, so that a jumper under a roof stays there.
float FloorBelow(Vector3 feet)
{
    constexpr float c_offset = 2, c_length = 1000;
    // Above height 0 the search starts 2 over the feet and reaches 1000 down. At or below 0 the
    // other query starts from the feet.
    const auto hit = feet.y > 0 ? WorldGround::Below(feet + c_up * c_offset, c_length, Ground::floor())
                                : Ground::Below(feet);
    return hit ? hit->point.y : c_none;
}

float WaterAt(Vector3 point)
{
    const std::optional<float> above = WorldGround::HeightAboveWater(point);
    // Gives the height of the surface: a point at 10 that is 3 above the water gives 7.
    return above ? point.y - *above : c_none;
}
} // namespace

void GMEntity::Move_Jump(const JumpVo& jumpVo, bool isChangeState)
{
    // Tested before the old movement is stopped, so a refused jump changes nothing.
    if (!IsPlace(jumpVo.dir) || !std::isfinite(jumpVo.speedH) || !std::isfinite(jumpVo.speedV))
        return XLogger::ERROR_Format("GMEntity.Move_Jump: no such jump {0}", jumpVo.configId);
    Move_Stop();
    if (!isInUse())
        return;
    m_vo = jumpVo;
    m_jumpGate = m_vo.isAuto ? m_currentJumpPoint : nullptr;
    if (m_jumpGate)
    {
        // The direction loses its height after it was normalized, so it can be shorter than 1. A
        // gate that leads 3 across and 4 up gives 0.6 across, and the horizontal speed shrinks
        // with it.
        m_vo.dir = Normalized(m_jumpGate->m_TargetPos - m_jumpGate->m_StartPos);
        m_vo.dir.y = 0;
        m_IsRecordCurve = m_jumpGate->m_IsRecordCurve;
        // A further jump in mid-air adds to the recording that is already running.
        if (m_IsRecordCurve && !m_Jump_Jumping)
        {
            recordJumpTime = 0;
            m_RecordPosArray.clear();
            m_RecordTimeArray.clear();
        }
    }
    // From a delay to a moment on the clock. Until then Jump_Fly does not look for ground, so the
    // entity can get away from the floor it starts on.
    m_vo.startTime += static_cast<float>(Clock::unscaledTime());
    m_vo.jumpQuaternion = LookRotation(m_vo.dir);
    rotateTargetDir = m_vo.dir;
    m_Move_MoveMode = MoveMode::JUMP_MOVE;
    // A jump whose phases come from outside is not turned here, so Jump_Steer is asked to do it in
    // the next frame.
    isSyncJump = startRotate = !isChangeState;
    const Vector3 at = localPosition();
    // Keeps a place to return to if the fall finds no ground. Without a floor below, a new jump
    // takes its own position, but a jump in mid-air keeps the earlier place.
    if (const float floor = FloorBelow(at); floor != c_none)
        preFloorPos = {at.x, floor, at.z};
    else if (!m_Jump_Jumping)
        preFloorPos = at;
    if (!isChangeState)
        return; // the scripts name the phases
    transform()->setLocalRotation(m_vo.jumpQuaternion);
    if (m_vo.isForceDrop)
    {
        // A forced drop skips StartJump and Glide, so it takes the speeds of the fall from the
        // beginning.
        m_vo.speedH = m_vo.dropSpeedH;
        m_vo.speedV = m_vo.dropSpeedV;
    }
    Jump_StateChange(m_vo.isForceDrop ? JumpState::Fall : JumpState::StartJump);
}

void GMEntity::Jump_StateChange(JumpState state)
{
    const auto now = static_cast<float>(Clock::unscaledTime());
    m_jumpState = state;
    switch (state)
    {
    case JumpState::None:
        // The mode and the jump flag are cleared before the server and the listeners hear of the
        // end.
        ExitJump();
        SendMsgToServer(0);
        Log::Info("【跳跃】结束 JumpState.None");
        break;
    case JumpState::StartJump:
        // At clock time 100 a duration of 0.4 becomes 100.4, which TimeCheck compares with the
        // clock. Entering the phase twice would add the clock twice.
        m_vo.shiftGlideTime += now;
        m_Jump_Jumping = true;
        onJumpEvent.Raise(m_entityId, 1);
        SendMsgToServer(1);
        Log::Info("【跳跃】起跳 JumpState.StartJump");
        break;
    case JumpState::Glide:
        SendMsgToServer(2);
        m_vo.dropTime += now;
        Log::Info("【跳跃】滑翔 JumpState.Glide");
        break;
    case JumpState::Fall:
        SendMsgToServer(3);
        Log::Info("【跳跃】坠落 JumpState.Fall");
        break;
    case JumpState::Reach:
        SendMsgToServer(4);
        // A correction still under way would pull the entity off the place where it landed.
        isModify = false;
        m_vo.attachTime += now;
        Log::Info("【跳跃】落地 JumpState.Reach");
        break;
    case JumpState::FlashBack:
        SendMsgToServer(-1);
        Log::Info("【跳跃】闪回 JumpState.FlashBack");
        break;
    }
    // Raised last, when the times of the phase are set. Only Reach passes on whether it came down
    // on water or floor, the other phases pass -1.
    onJumpStateChange.Raise(m_entityId, std::int32_t(state), state == JumpState::Reach ? reachType : -1);
}

// Each frame.

void GMEntity::Move_UpdateJump(float deltaTime)
{
    // The entity may get another id, lose its object or change its mode during the flight step.
    // Steering and the time check must then not touch it.
    const std::int32_t id = m_entityId;
    const auto isJumping = [&]
    { return m_entityId == id && m_gameObject && m_Move_MoveMode == MoveMode::JUMP_MOVE; };
    if (m_jumpState <= JumpState::Fall)
        Jump_Fly(deltaTime);
    if (!isJumping())
        return;
    Jump_Steer(deltaTime);
    const double now = Clock::unscaledTime();
    // Other entities are eased to their reported place, while the local player reports its own
    // during the flight.
    if (!IsLocalPlayer())
        ModifyPos(deltaTime);
    else if (m_jumpState <= JumpState::Fall && now - synTime >= c_reportInterval)
        RollSendToServer();
    TimeCheck(now);
}

void GMEntity::Jump_Fly(float deltaTime)
{
    const bool isFalling = m_jumpState == JumpState::Fall;
    // Horizontal speed changes only in the fall and stops at zero: 3 with an acceleration of -10
    // over 0.5 seconds gives 0 and not -2, which would fly backwards.
    if (m_vo.speedH > 0 && isFalling)
        m_vo.speedH = std::max(m_vo.speedH + m_vo.dropAcceleraH * deltaTime, 0.0f);
    // The new speed already counts for this frame: 5 with -10 over 0.1 seconds gives 4 and a rise
    // of 0.4.
    m_vo.speedV += (isFalling ? m_vo.dropAcceleraV : m_vo.upAcceleraV) * deltaTime;
    const Vector3 from = localPosition();
    const Vector3 next = from + m_vo.dir * (m_vo.speedH * deltaTime) + Vector3(0, m_vo.speedV * deltaTime, 0);
    // A wall comes before the floor. Each check that returns true has already placed the entity,
    // so the planned position is dropped.
    if (CheckCrashWall(next, from))
        return;
    if (Clock::unscaledTime() > m_vo.startTime && CheckTerrainFloor(from, next))
        return;
    SetPosition(next);
    // Recorded after the move, so a step that ended at a wall or on the ground is not part of the
    // curve.
    if (!m_IsRecordCurve)
        return;
    recordJumpTime += deltaTime;
    m_RecordPosArray.push_back(next);
    m_RecordTimeArray.push_back(recordJumpTime);
}

bool GMEntity::CheckCrashWall(Vector3 next, Vector3 from)
{
    constexpr float c_crashBackDis = 2;
    // Cuts off the downward part, so that the floor under a falling entity is not taken for a
    // wall. The upward part stays.
    const auto level = [](Vector3 way) { return Vector3(way.x, std::max(way.y, 0.0f), way.z); };
    const Vector3 ahead = level(Normalized(next - from));
    RaycastHit hit;
    // In a slow frame a step leads further than it looks ahead.
    if (!Physics::Raycast(from, ahead, hit, std::max(glm::length(level(next - from)), 1.0f), Ground::floor()))
        return false;
    // A level flight along x that hits at 10 is put back to 8.
    SetPosition(hit.point - ahead * c_crashBackDis);
    m_vo.speedH = 0;
    m_vo.speedV = m_vo.crashFallSpeed;
    // An entity that already falls does not enter Fall again, which would repeat the report and
    // the event.
    if (m_jumpState < JumpState::Fall)
        Jump_StateChange(JumpState::Fall);
    else
        m_vo.isForceDrop = false;
    return true;
}

bool GMEntity::CheckTerrainFloor(Vector3 from, Vector3 next)
{
    constexpr float c_lands = 0.5f, c_tooDeep = 15;
    // Renewed during the flight, so a flash back leads to the last floor passed over and not to
    // the start of the jump.
    if (const float floor = FloorBelow(from); floor != c_none)
        preFloorPos = {from.x, floor, from.z};
    // The floor that it falls through in a slow frame counts too.
    const float water = WaterAt(next), floor = FloorBelow({next.x, std::max(from.y, next.y), next.z});
    // The higher surface is landed on: floor at 2 and water at 5 give 5. A missing one is minus
    // infinity and loses.
    const float ground = std::max(water, floor);
    reachType = floor < water;
    if (ground != c_none)
    {
        // With ground at 5, a next height of 5.6 flies on, while 5.4 or anything below the ground
        // lands.
        if (next.y - ground > c_lands)
            return false;
        // Placed first, because the report of the new phase reads the position.
        SetPosition(next.x, ground, next.z);
        Jump_StateChange(JumpState::Reach);
        return true;
    }
    // Only the local player's fall is called back. With the last floor at 20 and no ground found,
    // this happens below 5.
    if (!IsLocalPlayer() || m_jumpState != JumpState::Fall || next.y >= preFloorPos.y - c_tooDeep)
        return false;
    SetPosition(preFloorPos);
    Jump_StateChange(JumpState::FlashBack);
    return true;
}

void GMEntity::Jump_Steer(float deltaTime)
{
    // Acts once for each request, as the flag is cleared at the end.
    if (!startRotate)
        return;
    // Covers part of the way only: a frame of 0.02 seconds turns the direction by 0.06 of the
    // difference.
    m_vo.dir = Lerp(m_vo.dir, rotateTargetDir, deltaTime * 3);
    // Without a direction there is nothing to look along, so the last rotation stays.
    if (!IsNone(m_vo.dir))
        m_vo.jumpQuaternion = LookRotation(m_vo.dir);
    transform()->setLocalRotation(m_vo.jumpQuaternion);
    startRotate = false;
}

void GMEntity::ModifyPos(float deltaTime)
{
    if (!isModify)
        return;
    const Vector3 at = localPosition();
    // Further than 0.1 away it closes a share of the gap, which is a tenth in a frame of 0.05
    // seconds. Nearer than that it takes the exact place and the correction is over.
    isModify = glm::distance(at, modifyPos) > 0.1f;
    SetPosition(isModify ? Lerp(at, modifyPos, 2 * deltaTime) : modifyPos);
}

void GMEntity::TimeCheck(double now)
{
    // Until it falls, a synced jump waits for its phases to be named from outside. Landing and
    // flash back end by themselves.
    if (isSyncJump && m_jumpState < JumpState::Fall)
        return;
    if (m_vo.isAuto && now > m_vo.autoTime)
        onJumpEvent.Raise(m_entityId, 2);
    switch (m_jumpState)
    {
    case JumpState::StartJump:
        if (now > m_vo.shiftGlideTime)
            Jump_StateChange(JumpState::Glide);
        break;
    case JumpState::Glide:
        if (now > m_vo.dropTime)
            Jump_StateChange(JumpState::Fall);
        break;
    case JumpState::Reach:
        if (now > m_vo.attachTime)
            Jump_StateChange(JumpState::None);
        break;
    // Needs no time of its own: the check that follows in the same frame ends the jump.
    case JumpState::FlashBack:
        Jump_StateChange(JumpState::None);
        break;
    // Fall has no time limit here and is ended by CheckTerrainFloor.
    default:
        break;
    }
}

void GMEntity::ExitJump()
{
    m_Jump_Jumping = isSyncJump = false;
    // A mode other than this jump's belongs to a newer movement and is kept.
    if (m_Move_MoveMode == MoveMode::JUMP_MOVE)
        m_Move_MoveMode = MoveMode::NONE;
    onJumpEvent.Raise(m_entityId, 0);
    // The flag is cleared before saving, so one recording is saved once.
    if (std::exchange(m_IsRecordCurve, false))
        SaveRecordedCurve();
}

void GMEntity::BreakJump()
{
    m_IsRecordCurve = false; // half a flight leads nowhere
    // Every mode but JUMP_MOVE is ended as a curve jump, so call this only during a jump, as
    // MoveFollow_StopImmediate does. The mode is already cleared when the listeners hear of the
    // end.
    if (std::exchange(m_Move_MoveMode, MoveMode::NONE) == MoveMode::JUMP_MOVE)
        Jump_StateChange(JumpState::None);
    else
        Curve_StateChange(JumpState::None);
}

void GMEntity::SaveRecordedCurve()
{
    // The last time is the divisor below and must be above zero. The gate supplies the end point.
    if (m_RecordTimeArray.empty() || !(m_RecordTimeArray.back() > 0) || !m_jumpGate)
        return;
    SportLibrary* library = SportLibrary::GetCurvelibrary();
    if (!library)
        return XLogger::ERROR_Format("GMEntity_Move_Jump AnimationCurveGen 曲线运动库不存在！");
    // The step that landed was not recorded, so the last point is moved to the gate's target and
    // the curve ends exactly there.
    m_RecordPosArray.back() = m_jumpGate->m_TargetPos;
    Curve x, y, z;
    for (std::size_t i = 0; i < m_RecordTimeArray.size(); ++i)
    {
        // Times become shares of the whole: 0.5, 1 and 2 seconds give 0.25, 0.5 and 1.
        const float time = m_RecordTimeArray[i] / m_RecordTimeArray.back();
        x.AddKey(time, m_RecordPosArray[i].x);
        y.AddKey(time, m_RecordPosArray[i].y);
        z.AddKey(time, m_RecordPosArray[i].z);
    }
    library->AddCurve(x, y, z);
}

// Steering.

void GMEntity::UpdateDirection(float h, float v)
{
    const double now = Clock::unscaledTime();
    // An automatic jump keeps to its gate, and nobody steers after landing or before the time set
    // for it.
    if (m_vo.isAuto || m_jumpState >= JumpState::Reach || now < m_vo.canRotateTime)
        return;
    const Vector3 wanted = Normalized(ConverstDirection(h, v));
    rotateTargetDir = {wanted.x, 0, wanted.z};
    // Turns the flight by a fixed share at once. The flag below lets Jump_Steer go on towards the
    // same target and turn the body.
    m_vo.dir = Normalized(Lerp(m_vo.dir, rotateTargetDir, changeDirSpeed));
    startRotate = true;
    if (IsLocalPlayer() && now - synTime >= c_steerInterval)
        SendMsgToServer(Steered);
}

void GMEntity::Jump_SynChangeRotateDir(float x, float y, float z)
{
    if (!IsPlace({x, y, z}))
        return;
    // Only the target is set, and the next frame's Jump_Steer bends the flight towards it.
    rotateTargetDir = {x, y, z};
    startRotate = true;
}

void GMEntity::Jump_ModifyPosError(float x, float y, float z)
{
    // A correction that arrives after the landing is dropped, so the entity is not lifted off the
    // ground again.
    const bool isFlying = m_jumpState >= JumpState::StartJump && m_jumpState <= JumpState::Fall;
    if (!isFlying || !IsPlace({x, y, z}))
        return;
    modifyPos = {x, y, z};
    isModify = true;
}

// What the server is told.

void GMEntity::SendMsgToServer(std::int32_t jType)
{
    if (!IsLocalPlayer())
        return;
    // Shared by all reports, so any of them puts off the next one that is due by interval.
    synTime = Clock::unscaledTime();
    if (jType == Steered)
        return Jump_SendCurDir2Server(m_vo.dir);
    m_SJumpInfo.jType = jType;
    // Marks a change of phase, while RollSendToServer marks its regular reports with 2.
    m_SJumpInfo.extend = 1;
    if (jType == OnCurve)
    {
        m_SJumpInfo.solekey = m_jumpGate ? m_jumpGate->m_ConfigCode : 0;
        m_SJumpInfo.step = m_curveVo.animStep;
        // The place is taken 0.1 seconds ahead on the curve, but the direction carries the present
        // time: at 1.2 the point belongs to 1.3.
        m_SJumpInfo.point = CurvePlace(currerntCurveMoveTime + 0.1f);
        m_SJumpInfo.direction = {currerntCurveMoveTime, 0, 0};
    }
    else
    {
        m_SJumpInfo.point = localPosition();
        m_SJumpInfo.step = m_vo.step;
        m_SJumpInfo.direction = m_vo.dir;
        m_SJumpInfo.code = m_vo.configId;
    }
    Jump_SendPos2Server(m_SJumpInfo);
}

void GMEntity::RollSendToServer()
{
    synTime = Clock::unscaledTime();
    m_SJumpInfo.extend = 2;
    // The phase number and the code stay as the last change of phase left them, since the same
    // record is used again.
    if (m_Move_MoveMode == MoveMode::JUMP_MOVE)
    {
        m_SJumpInfo.point = localPosition();
        m_SJumpInfo.step = m_vo.step;
        m_SJumpInfo.direction = m_vo.dir;
    }
    else
    {
        m_SJumpInfo.solekey = m_jumpGate ? m_jumpGate->m_ConfigCode : 0;
        m_SJumpInfo.jType = OnCurve;
        m_SJumpInfo.point = CurvePlace(currerntCurveMoveTime + 0.1f);
        m_SJumpInfo.direction = {currerntCurveMoveTime, 0, 0};
    }
    Jump_SendPos2Server(m_SJumpInfo);
}

// Gates, and edges that are too high.

void GMEntity::InitJumpGateEnterEvent()
{
    // Gates are watched only for the local player and task robots, and only once there is a host
    // to report the contact.
    if (!(IsLocalPlayer() || IsAutoTaskRobot()) || !entityHost())
        return;
    m_EntityHost->onControllerColliderTriggerEnter = {this, &GMEntity::OnTrigger};
}

void GMEntity::OnTrigger(Collider* gate)
{
    const bool isGate = gate && gate->tag() == GMEntityDefine::skipJumpTag;
    auto* point = isGate ? gate->GetComponent<AutoJumpPoint>() : nullptr;
    if (!point)
        return;
    // Stored before the event, so a listener can start the jump at once. Move_Jump uses the gate
    // for automatic jumps and Move_CurveJump for those that are not synced.
    m_currentJumpPoint = point;
    onContactJumpTrigger.Raise(m_entityId, point->m_ConfigCode, point->m_IsUseCurve);
}

void GMEntity::UpdateCheckHighFall(Vector3 moveDir)
{
    constexpr float c_highCheckDis = 0.2f;
    // Without a listener the search for ground is spared.
    if (m_Jump_Jumping || !onHighJump)
        return;
    const Vector3 at = worldPosition(), ahead = at + moveDir * c_highCheckDis;
    const std::optional<float> ground = Ground::HeightBelow(ahead);
    // With a limit of 2, an entity at height 10 raises the event if the ground ahead is at 7.5,
    // but not at 8.5. No ground at all raises nothing.
    if (ground && at.y - *ground > wallJumMinDistance)
        onHighJump.Raise(m_entityId, moveDir);
}
