// Jumps through the air, the player's own and those that other clients report.

#include "client/core/SportLibrary.h"
#include "client/core/XLogger.h"
#include "client/scene/world/WorldGround.h"
#include "client/world/movement/AutoJumpPoint.h"
#include "client/world/movement/Mover.h"
#include "client/world/queries/Ground.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/RegisterPart.h"
#include "engine/physics/Physics.h"

using namespace RirUdero;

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

EXTEND(GMEntity)
{
    using M = EntityMovement;
    c.Static<&M::onJumpEvent>("onJumpEvent");
    c.Static<&M::onJumpStateChange>("onJumpStateChange");
    Through<&GMEntity::movement> movement(c);
    movement.Property<&M::CurrentJumpState>("CurrentJumpState");
    movement.Property<&M::jumping>("jumping");
    movement.Operation<&M::Move_Jump>("Move_Jump");
    movement.Operation<&M::Jump_StateChange>("Jump_StateChange");
    movement.Operation<&M::UpdateDirection>("UpdateDirection");
    movement.Operation<&M::Jump_SynChangeRotateDir>("Jump_SynChangeRotateDir");
    movement.Operation<&M::Jump_ModifyPosError>("Jump_ModifyPosError");
}

namespace
{
constexpr float c_none = -std::numeric_limits<float>::infinity(); ///< lower than any ground

class JumpMover final : public MoverFor<MoveMode::JUMP_MOVE>
{
public:
    using MoverFor::MoverFor;

    void Begin(const JumpVo& jump, AutoJumpPoint* gate, bool namesPhases);
    void Enter(JumpState state);
    void Step(float deltaTime) override;
    void End() override;
    bool isOnItsOwn() const override { return true; }
    bool isJumping() const override { return m_isJumping; }
    bool turnsInSteps() const override { return false; }

    void Steer(Vector3 direction);
    void TurnTo(Vector3 direction);
    void Correct(Vector3 place);
    JumpState state() const { return m_state; }

private:
    void Fly(float deltaTime, double now);
    bool IsStoppedByWall(Vector3 next, Vector3 from);
    bool Lands(Vector3 from, Vector3 next);
    void Turn(float deltaTime);
    void ApplyCorrection(float deltaTime);
    void LookAtTime(double now);
    void Report(std::int32_t type, std::int32_t extend);
    void Record(float deltaTime, Vector3 place);
    void SaveRecord();

    JumpVo m_vo;
    JumpState m_state = JumpState::None;
    double m_entered = 0; ///< that state, in real time
    bool m_isJumping = false;
    bool m_isReplayed = false; ///< scripts name the phases, as another client reports them
    bool m_isTurning = false;
    Vector3 m_direction{0}; ///< that it turns to
    Vector3 m_safe{0};      ///< the last floor
    bool m_isOnWater = false;
    std::optional<Vector3> m_place; ///< where the server says it is

    // A flight that is recorded becomes the curve of its gate.
    Ref<AutoJumpPoint> m_gate;
    bool m_isRecorded = false;
    float m_recordTime = 0;
    std::vector<Vector3> m_recordPlaces;
    std::vector<float> m_recordTimes;
};

/// Its take-off and its glide may be endless: they last until the landing.
bool CanBe(const JumpVo& jump)
{
    const auto areFinite = [](auto... numbers) { return (std::isfinite(numbers) && ...); };
    const auto areTimes = [](auto... times) { return !(std::isnan(times) || ...); };
    return IsPlace(jump.dir) &&
           areFinite(jump.speedH, jump.speedV, jump.dropSpeedH, jump.dropSpeedV, jump.crashFallSpeed,
                     jump.dropAcceleraH, jump.upAcceleraV, jump.dropAcceleraV, jump.startTime,
                     jump.attachTime) &&
           areTimes(jump.shiftGlideTime, jump.dropTime, jump.canRotateTime, jump.autoTime);
}

/// Looked for from little above the feet, so that a jumper under a roof stays there.
float FloorBelow(Vector3 feet)
{
    constexpr float c_offset = 2, c_length = 1000;
    const auto hit = feet.y > 0 ? WorldGround::Below(feet + c_up * c_offset, c_length, Ground::floor())
                                : Ground::Below(feet);
    return hit ? hit->point.y : c_none;
}

/// Returns the place itself, or the floor there if that is higher. It is looked for from that height of the feet.
Vector3 OnOrAboveFloor(Vector3 place, float feet)
{
    return {place.x, std::max(place.y, FloorBelow({place.x, std::max(place.y, feet), place.z})), place.z};
}

float WaterAt(Vector3 point)
{
    const std::optional<float> above = WorldGround::HeightAboveWater(point);
    return above ? point.y - *above : c_none;
}
} // namespace

// Jump commands

void EntityMovement::Move_Jump(const JumpVo& jumpVo, bool isChangeState)
{
    if (!CanBe(jumpVo))
        return XLogger::ERROR_Format("GMEntity.Move_Jump: no such jump {0}", jumpVo.configId);
    Move_Stop();
    if (!m_entity.isInUse())
        return;
    if (JumpMover& jump = Order<JumpMover>(); IsAtWork(jump))
        jump.Begin(jumpVo, m_gate, !isChangeState);
}

JumpState EntityMovement::CurrentJumpState() const
{
    const JumpMover* jump = At<JumpMover>();
    return jump ? jump->state() : JumpState::None;
}

void EntityMovement::Jump_StateChange(JumpState state)
{
    if (state == JumpState::None && !At<JumpMover>())
        return JumpMover(m_entity).End(); // listeners are told all the same
    if (!At<JumpMover>())
        Move_Stop();
    if (!m_entity.isInUse())
        return;
    if (JumpMover& jump = Order<JumpMover>(); IsAtWork(jump))
        jump.Enter(state);
}

void EntityMovement::UpdateDirection(float h, float v)
{
    if (JumpMover* jump = At<JumpMover>())
        jump->Steer(Normalized(stick.ConverstDirection(h, v)));
}

void EntityMovement::Jump_SynChangeRotateDir(float x, float y, float z)
{
    if (JumpMover* jump = At<JumpMover>(); jump && IsPlace({x, y, z}))
        jump->TurnTo({x, y, z});
}

void EntityMovement::Jump_ModifyPosError(float x, float y, float z)
{
    if (JumpMover* jump = At<JumpMover>(); jump && IsPlace({x, y, z}))
        jump->Correct({x, y, z});
}

// Jump phases

void JumpMover::Begin(const JumpVo& jump, AutoJumpPoint* gate, bool namesPhases)
{
    m_vo = jump;
    m_gate = m_vo.isAuto ? gate : nullptr;
    if (m_gate)
    {
        m_vo.dir = Normalized(m_gate->m_TargetPos - m_gate->m_StartPos);
        m_vo.dir.y = 0;
        m_isRecorded = m_gate->m_IsRecordCurve;
        if (m_isRecorded && !m_isJumping)
        {
            m_recordTime = 0;
            m_recordPlaces.clear();
            m_recordTimes.clear();
        }
    }
    m_vo.startTime += static_cast<float>(Clock::unscaledTime());
    m_vo.jumpQuaternion = IsNone(m_vo.dir) ? entity.transform()->localRotation() : LookRotation(m_vo.dir);
    m_direction = m_vo.dir;
    m_isReplayed = m_isTurning = namesPhases;
    const Vector3 at = entity.localPosition();
    if (const float floor = FloorBelow(at); floor != c_none)
        m_safe = {at.x, floor, at.z};
    else if (!m_isJumping)
        m_safe = at;
    if (namesPhases)
        return;
    entity.transform()->setLocalRotation(m_vo.jumpQuaternion);
    if (m_vo.isForceDrop)
    {
        m_vo.speedH = m_vo.dropSpeedH;
        m_vo.speedV = m_vo.dropSpeedV;
    }
    Enter(m_vo.isForceDrop ? JumpState::Fall : JumpState::StartJump);
}

void JumpMover::Enter(JumpState state)
{
    m_state = state;
    m_entered = Clock::unscaledTime();
    switch (state)
    {
    case JumpState::None:
        movement.turn.Settle();
        return movement.End();
    case JumpState::StartJump:
        m_isJumping = true;
        EntityMovement::onJumpEvent.Raise(entity.entityId(), 1);
        if (!isAtWork() || m_state != state)
            return;
        Log::Info("【跳跃】起跳 JumpState.StartJump");
        break;
    case JumpState::Glide:
        Log::Info("【跳跃】滑翔 JumpState.Glide");
        break;
    case JumpState::Fall:
        Log::Info("【跳跃】坠落 JumpState.Fall");
        break;
    case JumpState::Reach:
        m_place = std::nullopt;
        Log::Info("【跳跃】落地 JumpState.Reach");
        break;
    case JumpState::FlashBack:
        Log::Info("【跳跃】闪回 JumpState.FlashBack");
        break;
    }
    Report(state == JumpState::FlashBack ? -1 : std::int32_t(state), 1);
    EntityMovement::onJumpStateChange.Raise(entity.entityId(), std::int32_t(state),
                                            state == JumpState::Reach ? m_isOnWater : -1);
}

void JumpMover::End()
{
    const bool isWhole = std::exchange(m_state, JumpState::None) == JumpState::None;
    m_isJumping = false;
    EntityMovement::onJumpEvent.Raise(entity.entityId(), 0);
    if (isWhole && m_isRecorded) // half a flight leads nowhere
        SaveRecord();
    if (!entity.isInUse() || movement.isInJump()) // the next one is under way already
        return;
    Report(0, 1);
    Log::Info("【跳跃】结束 JumpState.None");
    EntityMovement::onJumpStateChange.Raise(entity.entityId(), 0, -1);
}

// Frame update

void JumpMover::Step(float deltaTime)
{
    constexpr double c_reportInterval = 0.5;
    constexpr float c_longest = 0.05f;
    const double now = Clock::unscaledTime();
    // In parts: the first one of a slow frame would end near the ground, and with it the jump.
    const int parts = std::max(static_cast<int>(std::ceil(deltaTime / c_longest)), 1);
    const float part = deltaTime / static_cast<float>(parts);
    for (int left = parts; left-- > 0 && isAtWork() && m_state <= JumpState::Fall;)
        Fly(part, now - left * part);
    if (!isAtWork())
        return;
    Turn(deltaTime);
    if (!entity.IsLocalPlayer())
        ApplyCorrection(deltaTime);
    else if (m_state <= JumpState::Fall && now - movement.reports.jumpTime >= c_reportInterval)
        Report(movement.reports.jump.jType, 2);
    LookAtTime(now);
}

void JumpMover::Fly(float deltaTime, double now)
{
    const bool isFalling = m_state == JumpState::Fall;
    if (isFalling && m_vo.speedH == 0 && m_vo.speedV == 0 && m_vo.dropAcceleraV == 0)
        return Enter(JumpState::Reach); // nothing would bring it down, as after a report that came late
    if (m_vo.speedH > 0 && isFalling)
        m_vo.speedH = std::max(m_vo.speedH + m_vo.dropAcceleraH * deltaTime, 0.0f);
    m_vo.speedV += (isFalling ? m_vo.dropAcceleraV : m_vo.upAcceleraV) * deltaTime;
    const Vector3 from = entity.localPosition();
    const Vector3 next = from + m_vo.dir * (m_vo.speedH * deltaTime) + Vector3(0, m_vo.speedV * deltaTime, 0);
    if (IsStoppedByWall(next, from))
        return;
    const bool mayLand = now > m_vo.startTime;
    if (mayLand && Lands(from, next))
        return;
    // Until then, a hillside may rise faster than the jumper.
    const Vector3 place = mayLand ? next : OnOrAboveFloor(next, from.y);
    entity.SetPosition(place);
    if (m_isRecorded)
        Record(deltaTime, place);
}

bool JumpMover::IsStoppedByWall(Vector3 next, Vector3 from)
{
    constexpr float c_crashBackDis = 2;
    constexpr float c_lowStep = 0.5f;
    constexpr float c_walkable = 0.7f; // height of the normal of a hillside, where it lands
    const auto level = [](Vector3 way) { return Vector3(way.x, std::max(way.y, 0.0f), way.z); };
    const Vector3 ahead = level(Normalized(next - from));
    RaycastHit hit;
    // In a slow frame a step leads further than it looks ahead.
    const float reach = std::max(glm::length(level(next - from)), 1.0f);
    if (!Physics::Raycast(from, ahead, hit, reach, Ground::floor()) || hit.normal.y >= c_walkable)
        return false;
    if (RaycastHit above; !Physics::Raycast(from + c_up * c_lowStep, ahead, above, reach, Ground::floor()))
        return false; // a step on which it comes down
    // Back from a wall that it rises along means down, too.
    entity.SetPosition(OnOrAboveFloor(hit.point - ahead * c_crashBackDis, from.y));
    m_vo.speedH = 0;
    m_vo.speedV = m_vo.crashFallSpeed;
    if (m_state < JumpState::Fall)
        Enter(JumpState::Fall);
    else
        m_vo.isForceDrop = false;
    return true;
}

bool JumpMover::Lands(Vector3 from, Vector3 next)
{
    constexpr float c_lands = 0.5f, c_tooDeep = 15;
    if (const float floor = FloorBelow(from); floor != c_none)
        m_safe = {from.x, floor, from.z};
    // The floor that it falls through in a slow frame counts too.
    const float water = WaterAt(next), floor = FloorBelow({next.x, std::max(from.y, next.y), next.z});
    const float ground = std::max(water, floor);
    m_isOnWater = floor < water;
    if (ground != c_none)
    {
        if (next.y - ground > c_lands)
            return false;
        entity.SetPosition(next.x, ground, next.z);
        Enter(JumpState::Reach);
        return true;
    }
    if (!entity.IsLocalPlayer() || m_state != JumpState::Fall || next.y >= m_safe.y - c_tooDeep)
        return false;
    entity.SetPosition(m_safe);
    Enter(JumpState::FlashBack);
    return true;
}

void JumpMover::LookAtTime(double now)
{
    if (m_isReplayed && m_state < JumpState::Fall)
        return;
    if (m_vo.isAuto && now > m_vo.autoTime)
    {
        EntityMovement::onJumpEvent.Raise(entity.entityId(), 2);
        if (!isAtWork())
            return;
    }
    const double since = now - m_entered;
    if (m_state == JumpState::StartJump && since > m_vo.shiftGlideTime)
        Enter(JumpState::Glide);
    else if (m_state == JumpState::Glide && since > m_vo.dropTime)
        Enter(JumpState::Fall);
    else if ((m_state == JumpState::Reach && since > m_vo.attachTime) || m_state == JumpState::FlashBack)
        Enter(JumpState::None);
}

// Steering and corrections

void JumpMover::Steer(Vector3 direction)
{
    constexpr float c_share = 0.06f;
    constexpr double c_reportInterval = 0.05;
    const double now = Clock::unscaledTime();
    if (m_vo.isAuto || m_state >= JumpState::Reach || now < m_vo.canRotateTime)
        return;
    // The jump keeps its direction and speed when the stick is released.
    TurnTo(IsNone(direction) ? Normalized(m_vo.dir) : Vector3(direction.x, 0, direction.z));
    m_vo.dir = Normalized(Lerp(m_vo.dir, m_direction, c_share));
    if (!entity.IsLocalPlayer() || now - movement.reports.jumpTime < c_reportInterval)
        return;
    movement.reports.jumpTime = now;
    movement.reports.Jump_SendCurDir2Server(m_vo.dir);
}

void JumpMover::TurnTo(Vector3 direction)
{
    m_direction = direction;
    m_isTurning = true;
}

void JumpMover::Turn(float deltaTime)
{
    if (!std::exchange(m_isTurning, false))
        return;
    m_vo.dir = Lerp(m_vo.dir, m_direction, deltaTime * 3);
    if (!IsNone(m_vo.dir))
        m_vo.jumpQuaternion = LookRotation(m_vo.dir);
    entity.transform()->setLocalRotation(m_vo.jumpQuaternion);
}

void JumpMover::Correct(Vector3 place)
{
    if (m_state >= JumpState::StartJump && m_state <= JumpState::Fall)
        m_place = place;
}

void JumpMover::ApplyCorrection(float deltaTime)
{
    if (!m_place)
        return;
    const Vector3 at = entity.localPosition(), place = *m_place;
    const bool isNear = glm::distance(at, place) <= 0.1f;
    entity.SetPosition(isNear ? place : Lerp(at, place, 2 * deltaTime));
    if (isNear)
        m_place = std::nullopt;
}

void JumpMover::Report(std::int32_t type, std::int32_t extend)
{
    if (!entity.IsLocalPlayer())
        return;
    EntityReports& reports = movement.reports;
    reports.jumpTime = Clock::unscaledTime();
    SJumpInfo& report = reports.jump;
    report.jType = type;
    report.extend = extend;
    report.point = entity.localPosition();
    report.step = m_vo.step;
    report.direction = m_vo.dir;
    report.code = m_vo.configId;
    reports.Jump_SendPos2Server(report);
}

// Recorded flights

void JumpMover::Record(float deltaTime, Vector3 place)
{
    m_recordTime += deltaTime;
    m_recordPlaces.push_back(place);
    m_recordTimes.push_back(m_recordTime);
}

void JumpMover::SaveRecord()
{
    m_isRecorded = false;
    if (m_recordTimes.empty() || !(m_recordTimes.back() > 0) || !m_gate)
        return;
    SportLibrary* library = SportLibrary::GetCurvelibrary();
    if (!library)
        return XLogger::ERROR_Format("GMEntity_Move_Jump AnimationCurveGen 曲线运动库不存在！");
    m_recordPlaces.back() = m_gate->m_TargetPos;
    Curve x, y, z;
    for (std::size_t i = 0; i < m_recordTimes.size(); ++i)
    {
        const float time = m_recordTimes[i] / m_recordTimes.back();
        x.AddKey(time, m_recordPlaces[i].x);
        y.AddKey(time, m_recordPlaces[i].y);
        z.AddKey(time, m_recordPlaces[i].z);
    }
    library->AddCurve(x, y, z);
}
