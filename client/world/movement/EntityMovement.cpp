// What holds for every way of moving, and how the scripts hear of it.

#include "client/world/movement/Mover.h"
#include "client/world/queries/Ground.h"
#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/RegisterPart.h"

#include <memory_resource>

using namespace RirUdero;

REGISTER_ENUM(MoveMode)
{
    c.Alias("RirUdero::GMEntity::MoveMode");
    c.Value("NONE", MoveMode::NONE);
    c.Value("HV", MoveMode::HV);
    c.Value("PATH", MoveMode::PATH);
    c.Value("SYNC_POINT", MoveMode::SYNC_POINT);
    c.Value("SYNC_TAGPLAYER", MoveMode::SYNC_TAGPLAYER);
    c.Value("SYNC_NEXTPATH", MoveMode::SYNC_NEXTPATH);
    c.Value("SPECIAL_ATTACHTARGET", MoveMode::SPECIAL_ATTACHTARGET);
    c.Value("FOLOOW_TARGET", MoveMode::FOLOOW_TARGET);
    c.Value("JUMP_MOVE", MoveMode::JUMP_MOVE);
    c.Value("CURVEJUMP_MOVE", MoveMode::CURVEJUMP_MOVE);
    c.Value("HVZ", MoveMode::HVZ);
    c.Value("FIND_3D", MoveMode::FIND_3D);
}

EXTEND(GMEntity)
{
    using M = EntityMovement;
    Through<&GMEntity::movement> movement(c);
    c.Static<&M::onMoveEvent>("onMoveEvent");
    c.Static<&M::addMoveOffset>("addMoveOffset");
    movement.Field<&M::nativeCtrlAnim>("nativeCtrlAnim");
    movement.Field<&M::movecallLevel>("movecallLevel");
    movement.Property<&M::moveMode>("moveMode");
    movement.Property<&M::moveing>("moveing");
    movement.Property<&M::pauseMove>("pauseMove");
    movement.Operation<&M::Move_Pause>("Move_Pause");
    movement.Operation<&M::Move_Stop>("Move_Stop");
}

// Memory of the movers

static std::pmr::memory_resource& MoverMemory()
{
    static auto& s_memory = *new std::pmr::unsynchronized_pool_resource; // outlives the last entity
    return s_memory;
}

void* Mover::operator new(std::size_t size)
{
    return MoverMemory().allocate(size);
}

void Mover::operator delete(void* memory, std::size_t size)
{
    MoverMemory().deallocate(memory, size);
}

bool Mover::Report(bool) const
{
    movement.reports.Move_SendCurPos2Server(true);
    return true;
}

void Mover::WarnNoFloor(Vector3 point) const
{
    Log::Warning(Format("GMEntity.Move_UpdateSyncPointTime:: {0} 目标位置没有逻辑地表 {1}",
                        entity.gameObject() ? entity.gameObject()->name() : "",
                        ToText(point.x) + "," + ToText(point.y) + "," + ToText(point.z)));
}

// Lifetime

EntityMovement::EntityMovement(GMEntity& entity)
    : turn(entity)
    , stick(entity)
    , surroundings(entity)
    , motion(entity)
    , reports(entity)
    , m_entity(entity)
{
}

EntityMovement::~EntityMovement() = default;

void EntityMovement::Init()
{
    m_pauseMove = false;
    const bool swimsOrFlies = surroundings.useAxisYMove;
    surroundings.Estate_Release();
    surroundings.useAxisYMove = swimsOrFlies;
}

void EntityMovement::Release()
{
    Retire();
    static_cast<MovementState&>(*this) = {};
    follow.m_MoveFollow_Speed = 0;
    follow.m_FollowSafeDis = -1;
    follow.usesFloor = true;
    turn.Release();
    stick.Release();
    surroundings.Estate_Release();
    motion.Release();
    reports.Release();
}

MoveMode EntityMovement::moveMode() const
{
    return m_mover ? m_mover->mode() : MoveMode::NONE;
}

bool EntityMovement::jumping() const
{
    return m_mover && m_mover->isJumping();
}

bool EntityMovement::isInJump() const
{
    return moveMode() == MoveMode::JUMP_MOVE || moveMode() == MoveMode::CURVEJUMP_MOVE;
}

// Change of movers

void EntityMovement::Retire()
{
    if (m_mover)
        m_ended.push_back(std::move(m_mover));
    m_isOver = false;
}

void EntityMovement::End()
{
    if (!m_mover)
        return;
    Mover& ended = *m_mover;
    Retire();
    ended.End();
}

/// What listeners order while the old one makes way comes too late: such a mover never gets to work.
void EntityMovement::Take(std::unique_ptr<Mover> next)
{
    const auto isJump = [](MoveMode mode)
    { return mode == MoveMode::JUMP_MOVE || mode == MoveMode::CURVEJUMP_MOVE; };
    if (!std::exchange(m_isMakingWay, true))
    {
        if (isInJump() && isJump(next->mode()))
            Retire(); // nobody lands in between
        else
            End();
        if (std::exchange(m_isMakingWay, false)) // else the entity has been put away
        {
            if (!next->keepsPath())
                points.clear();
            m_stopYaw.reset();
            stick.Yield();
            m_place = m_entity.localPosition();
            m_mover = std::move(next);
            return;
        }
    }
    m_ended.push_back(std::move(next));
}

// Frame update

bool EntityMovement::IsAtWork(const Mover& mover) const
{
    return m_mover.get() == &mover && !m_isOver && m_entity.isInUse();
}

void EntityMovement::Update(float deltaTime)
{
    if (!CallInProgress::any())
        m_ended.clear();
    if (motion.isMotioning())
        return;
    if (m_mover && isDisplaced())
        m_mover->Resume();
    if (!std::isfinite(m_entity.moveSpeed))
        m_entity.moveSpeed = 0;
    if (!m_mover || m_mover->turnsInSteps())
        turn.Update(deltaTime);
    else
        turn.Wait();
    const bool isOnItsOwn = m_mover && m_mover->isOnItsOwn();
    if (m_mover && (isOnItsOwn || !m_pauseMove))
        m_mover->Step(deltaTime);
    if (isOnItsOwn || !m_entity.isInUse())
        return;
    reports.Update(deltaTime);
}

void EntityMovement::LateUpdate()
{
    if (m_mover)
        m_mover->LateStep();
}

void EntityMovement::Place(Vector3 position)
{
    m_entity.SetPosition(position);
    m_place = m_entity.localPosition();
}

/// Returns whether a script, a tween or a curve has moved the entity since its mover did.
bool EntityMovement::isDisplaced() const
{
    constexpr float c_noticed = 0.05f;
    const Vector3 way = m_entity.localPosition() - m_place;
    return glm::length(surroundings.useAxisYMove ? way : Vector3(way.x, 0, way.z)) > c_noticed;
}

void EntityMovement::Alight()
{
    if (!m_entity.isInUse())
        return;
    const Vector3 at = m_entity.worldPosition();
    if (const std::optional<float> height = Ground::HeightBelow(at))
        m_entity.transform()->setPosition({at.x, *height, at.z});
    turn.Settle();
}

void EntityMovement::Shift(Vector3 displacement)
{
    if (CharacterController* capsule = m_entity.moveCharacterController(); capsule && IsPlace(displacement))
        capsule->Move(displacement);
}

bool EntityMovement::Walk(Vector3 way, int mask, const std::function<bool()>& goesOn)
{
    // In parts shorter than a body: a single one in a slow frame would lift it onto what stands in its way, or lead it
    // over an edge that nobody has seen.
    constexpr float c_longest = 0.2f, c_max = 100; // scripts set any speed
    const int parts =
        static_cast<int>(std::min(std::max(1.0f, std::ceil(glm::length(way) / c_longest)), c_max));
    const Vector3 part = way / static_cast<float>(parts);
    for (int i = 0; i < parts; ++i)
    {
        const Vector3 at = m_entity.localPosition();
        const std::optional<float> height = turn.HeightAt(at + part, mask);
        if (!height)
            return i > 0;
        Shift({part.x, *height - at.y, part.z});
        if (!goesOn())
            break;
    }
    return true;
}

// Movement events

void EntityMovement::CallEvent(std::int32_t type)
{
    if (movecallLevel != 0)
        onMoveEvent.Raise(m_entity.entityId(), type);
}

void EntityMovement::Begin()
{
    if (std::exchange(m_moveing, true))
        return;
    if (nativeCtrlAnim)
        m_entity.Anim_FollowMovement();
    else
        CallEvent(1);
    reports.Send(false);
}

void EntityMovement::OnUpdate()
{
    if (nativeCtrlAnim)
        m_entity.Anim_FollowMovement();
    if (movecallLevel == 2)
        CallEvent(2);
}

void EntityMovement::TellEnd()
{
    turn.Settle(); // first, so that the listener's rotation counts
    if (nativeCtrlAnim)
        m_entity.Anim_FollowMovement();
    else
        CallEvent(0);
    reports.Send(true);
}

void EntityMovement::Arrive()
{
    if (m_stopYaw && !turn.isTurning())
    {
        m_entity.transform()->setLocalRotation(FromEuler(0, *m_stopYaw, 0));
        turn.Settle();
    }
    if (m_moveing)
        Finish();
    else
        End();
}

void EntityMovement::Finish()
{
    if (!std::exchange(m_moveing, false))
        return;
    m_isOver = m_mover != nullptr;
    TellEnd();
    if (m_isOver) // else a listener has sent it on
        End();
}

void EntityMovement::Rest()
{
    if (std::exchange(m_moveing, false))
        TellEnd();
}

void EntityMovement::Move_Pause(bool recover)
{
    m_pauseMove = !recover;
    if (!recover)
        Finish();
}

void EntityMovement::Move_Stop()
{
    turn.Move_StopRotaction();
    points.clear();
    if (!m_moveing && m_mover && !m_mover->isOnItsOwn() && !isInJump())
        End(); // a command that has not begun yet
    Finish();
}
