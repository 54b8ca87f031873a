// One way of moving at a time, how the scripts hear of it, and the two that follow the stick.

#include "client/core/VirtualInputManager.h"
#include "client/world/entities/GMEntity.h"
#include "client/world/entities/GMEntityManager.h"
#include "client/world/queries/Ground.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

// Holds an entity in one movement mode at a time and advances that mode each frame. Orders pass
// through Move_Enter, which records the mode and counts the order; Move_Update then hands the
// frame to the mover for that mode. Movers call Move_Begin and Move_Finish, which turn repeated
// calls into one start and one end notice by means of m_Move_Moveing. Listeners run inside those
// notices and may give a new order or take the entity out of use, so code after them tests again
// before it goes on.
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
    using E = GMEntity;
    c.Static<&E::onMoveEvent>("onMoveEvent");
    c.Static<&E::addMoveOffset>("addMoveOffset");
    c.Field<&E::nativeCtrlAnim>("nativeCtrlAnim");
    c.Field<&E::movecallLevel>("movecallLevel");
    c.Field<&E::rotactionSpeed>("rotactionSpeed");
    c.Field<&E::useAxisYMove>("useAxisYMove");
    c.Field<&E::moveMoveingUD>("moveMoveingUD");
    c.Field<&E::move_AxisY_Vector3>("move_AxisY_Vector3");
    c.Field<&E::move_Special>("move_Special");
    c.Property<&E::moveMode>("moveMode");
    c.Property<&E::moveing>("moveing");
    c.Property<&E::pauseMove>("pauseMove");
    c.Property<&E::useGroundNormal, &E::setUseGroundNormal>("useGroundNormal");
    c.Operation<&E::Move_HV>("Move_HV", {0.0});
    c.Operation<&E::Move_HVZ>("Move_HVZ");
    c.Operation<&E::Move_UpdateVHZ>("Move_UpdateVHZ");
    c.Operation<&E::Move_Pause>("Move_Pause");
    c.Operation<&E::Move_Stop>("Move_Stop");
    c.Operation<&E::Move_StopRotaction>("Move_StopRotaction");
}

// What the scripts hear.

void GMEntity::Move_CallEvent(std::int32_t type)
{
    // Types are 1 for the start, 2 for a step and 0 for the end. Level 0 silences them, and level
    // 2 adds the steps: a short move then gives 1, 2, 2, 0, where level 1 gives 1, 0.
    if (movecallLevel != 0)
        onMoveEvent.Raise(m_entityId, type);
}

void GMEntity::Move_OnStart()
{
    // Either the animation is played from here or the scripts are told of the start, not both.
    if (nativeCtrlAnim)
        Anim_PlayRun(1);
    else
        Move_CallEvent(1);
    Move_UpdateSyncToServer(0, true, false);
}

void GMEntity::Move_OnUpdate()
{
    if (nativeCtrlAnim)
        Anim_PlayRun(1);
    if (movecallLevel == 2)
        Move_CallEvent(2);
}

void GMEntity::Move_OnEnd()
{
    // Taken before the event, because a listener may give a new order during it. If the count goes
    // from 7 to 8, the mode belongs to that new order and must not be reset to NONE.
    const std::int32_t orders = m_orders;
    if (nativeCtrlAnim)
        Anim_PlayStand(1);
    else
        Move_CallEvent(0);
    Move_UpdateSyncToServer(0, true, true);
    if (m_orders == orders) // else a listener has sent it on
        m_Move_MoveMode = MoveMode::NONE;
}

void GMEntity::Move_Enter(MoveMode mode)
{
    // A running jump is broken off before the new mode replaces the one that IsJumpMode would look
    // at.
    if (IsJumpMode())
        BreakJump();
    // A path that the stick interrupts can be lengthened later.
    const bool usesPoints =
        mode != MoveMode::HV && mode != MoveMode::HVZ && mode != MoveMode::SPECIAL_ATTACHTARGET;
    // The modes share one list but read its entries differently, so points of another mode must
    // not survive. PATH to HV and back to PATH keeps them, as HV leaves m_pointsOf alone; PATH to
    // SYNC_POINT clears them.
    if (usesPoints && std::exchange(m_pointsOf, mode) != mode)
        m_Move_SyncPosList.clear();
    m_Move_MoveMode = mode;
    ++m_orders;
}

std::optional<float> GMEntity::Move_GroundAt(Vector3 point, int mask)
{
    // The normal is stored as a side effect and becomes zero where there is no ground. An empty
    // result means no ground, which is not the same as a height of 0.
    const std::optional<RaycastHit> ground = Ground::Below(point, mask);
    m_Move_GroundNormal = ground ? ground->normal : c_zero;
    return ground ? std::optional(ground->point.y) : std::nullopt;
}

void GMEntity::Move_Begin()
{
    // The flag is set before the notice goes out, so a nested call from a listener does not start
    // the move twice.
    if (!std::exchange(m_Move_Moveing, true))
        Move_OnStart();
}

void GMEntity::Move_Finish()
{
    // Does nothing for an entity that is not moving, so movers may call it in each frame in which
    // they have no points.
    if (std::exchange(m_Move_Moveing, false))
        Move_OnEnd();
}

// Each frame.

void GMEntity::Move_Update(float deltaTime)
{
    // A speed that is NaN or infinite would spread into positions through the multiplications in
    // the movers.
    if (!std::isfinite(moveSpeed))
        moveSpeed = 0;
    switch (m_Move_MoveMode)
    {
    // MoveSpecial_Update sets the pose of an attached entity, so no mover may touch it here.
    case MoveMode::SPECIAL_ATTACHTARGET:
        return;
    case MoveMode::JUMP_MOVE:
        return Move_UpdateJump(deltaTime);
    case MoveMode::FOLOOW_TARGET:
        return MoveFollow_Update(deltaTime);
    default:
        break;
    }
    // A listener can take the entity out of use, and it may even carry another id afterwards. Both
    // are tested before anything more is sent or turned.
    const std::int32_t id = m_entityId;
    Move_UpdateFuncs(deltaTime);
    if (m_entityId != id || !isInUse())
        return;
    Move_UpdateSyncToServer(deltaTime, false, false);
    // An entity with no mode left still finishes the turn it had begun.
    if (m_Move_MoveMode == MoveMode::NONE && !IsNone(m_Move_TargetDiraction))
        Move_UpdateRotation(deltaTime);
}

void GMEntity::Move_UpdateFuncs(float deltaTime)
{
    // A pause holds back the movers below. Jumping and following have already branched off in
    // Move_Update and do not pass here.
    if (m_pauseMove)
        return;
    switch (m_Move_MoveMode)
    {
    case MoveMode::HV:
        return Move_UpdateVH(deltaTime);
    case MoveMode::HVZ:
        return Move_UpdateVHZ(deltaTime);
    case MoveMode::PATH:
        return Move_UpdatePathPoint(deltaTime);
    case MoveMode::FIND_3D:
        return Move_UpdatePath3D(deltaTime);
    case MoveMode::SYNC_POINT:
        return Move_UpdateSyncPointTime(deltaTime);
    case MoveMode::SYNC_TAGPLAYER:
        return Move_UpdateSyncTagPlayerTime(deltaTime);
    case MoveMode::SYNC_NEXTPATH:
        return Move_UpdateSyncNextPoint(deltaTime);
    case MoveMode::CURVEJUMP_MOVE:
        return Move_UpdateCurveJump(deltaTime);
    default:
        return;
    }
}

void GMEntity::Move_Shift(Vector3 displacement)
{
    if (CharacterController* mover = moveCharacterController(); mover && IsPlace(displacement))
        mover->Move(displacement);
}

// By the stick.

/// A jump is steered, and a path goes on while nobody touches the stick.
bool GMEntity::Move_HearsStick(float h, float v, bool isInput)
{
    // The stick turns a jump but does not replace its mode, as the result is false. In HV a
    // centred stick still gives true, so the zero direction is stored and Move_ByStick can end the
    // walk.
    if (m_Move_MoveMode == MoveMode::JUMP_MOVE)
        UpdateDirection(h, v);
    return !IsJumpMode() && (isInput || m_Move_MoveMode != MoveMode::PATH);
}

void GMEntity::Move_HV(float h, float v, float)
{
    if (!Move_HearsStick(h, v, h != 0 || v != 0))
        return;
    Move_Enter(MoveMode::HV);
    m_Move_Diraction = ConverstDirection(h, v);
}

void GMEntity::Move_HVZ(float h, float v, float z)
{
    if (!Move_HearsStick(h, v, h != 0 || v != 0 || z != 0))
        return;
    Move_Enter(MoveMode::HVZ);
    m_Move_Diraction = ConverstDirectionZ(h, v, z);
    moveMoveingUD = z != 0;
}

bool GMEntity::Move_ByStick(float deltaTime, bool leans)
{
    // Returns true when the caller should move the entity in this frame. When the stick has been
    // let go, the move ends first, and then the entity is set to lean with the ground or stand
    // upright.
    Move_UpdateRotation(deltaTime);
    if (!IsNone(m_Move_Diraction))
    {
        Move_Begin();
        return isInUse();
    }
    if (!m_Move_Moveing)
        return false;
    Move_Finish();
    if (!isInUse())
        return false;
    if (leans)
        Move_RotationGroundNormal();
    else
        sm_Move_TargetQuaternion = YawOnly();
    Move_UpdateRotation(deltaTime);
    return false;
}

void GMEntity::Move_UpdateVH(float deltaTime)
{
    if (!Move_ByStick(deltaTime, m_Move_UseGroundNormal))
        return;
    const Vector3 at = localPosition();
    const Vector3 way = Vector3(m_Move_Diraction.x, 0, m_Move_Diraction.z) * (deltaTime * moveSpeed);
    // Ground is sought under the place it would step to. With direction (0, 0, 1), speed 5 and
    // 0.02 seconds, that is 0.1 ahead.
    const std::optional<float> height = Move_GroundAt(at + way, Ground::all());
    if (!height)
        return; // the end of the world holds it
    const Vector2 range = GMEntityManager::GroundNormalAngle();
    const float slope = m_Move_GroundNormal_LastOffsetY;
    // Inside the slope range, or when slopes are ignored, the step goes through with the height
    // difference as its vertical part. Outside the range the horizontal part is dropped and the
    // entity just settles on the ground where it stands.
    if (!m_Move_UseGroundNormal || (slope > range.x && slope < range.y))
        Move_Shift({way.x, *height - at.y, way.z});
    else if (const std::optional<float> here = Move_GroundAt(at, Ground::all()))
        Move_Shift({0, *here - at.y, 0});
    if (!useAxisYMove && curEnvstate != StateType::SWIM)
        UpdateCheckHighFall(m_Move_Diraction);
    if (!isInUse())
        return;
    m_Move_TargetDiraction = way;
    // A speed or frame time of 0 makes the step zero, which gives no direction to look in, so the
    // present yaw is kept.
    sm_Move_TargetQuaternion = m_Move_Moveing && !IsNone(way) ? LookRotation(way) : YawOnly();
    Move_OnUpdate();
}

void GMEntity::Move_UpdateVHZ(float deltaTime)
{
    if (!Move_ByStick(deltaTime, false))
        return;
    Vector3 way = m_Move_Diraction * (deltaTime * moveSpeed);
    // The body tilts with the vertical part of the direction unless z itself was pressed or the
    // entity is diving, so going straight up does not tip it.
    const bool pitches = useAxisYMove && !moveMoveingUD && curEnvstate != StateType::DIVING;
    const Vector3 facing(way.x, pitches ? way.y : 0, way.z);
    if (useAxisYMove)
    {
        const Vector3 at = localPosition();
        const auto ground =
            curEnvstate == StateType::FLY ? Ground::Below(at + way, Ground::floorAndWater()) : std::nullopt;
        if (ground)
        {
            const float above = at.y - ground->point.y;
            // With upFloorDis at 2, an entity 2.5 above the ground that is sinking is held there,
            // since 2.5 is below 3. At 4 above it sinks on, and isMinFly is cleared.
            if (way.y < 0 && above > 0 && above < upFloorDis + 1)
            {
                // It hovers there, and the scripts decide whether it lands.
                const bool wantsDown = VirtualInputManager::GetAxisVectorZ() < 0;
                // isMinFly lets the event through once per arrival. Pressing down clears it, so
                // the event is raised again in each frame while the press lasts.
                if (wantsDown)
                    isMinFly = false;
                if (onMinFlyHeightEvent && !std::exchange(isMinFly, true))
                    onMinFlyHeightEvent.Raise(m_entityId, wantsDown);
                // The facing was worked out earlier and keeps its pitch although the descent is
                // cancelled.
                way.y = 0;
            }
            else
                isMinFly = false;
        }
        Move_Shift(way);
    }
    if (!isInUse())
        return;
    m_Move_TargetDiraction = facing;
    if (!IsNone(facing))
        sm_Move_TargetQuaternion = m_Move_Moveing ? LookRotation(facing) : YawOnly();
    Move_OnUpdate();
}

// Its end.

void GMEntity::Move_Pause(bool recover)
{
    // A pause ends a move under way, and Move_OnEnd clears its mode. Recovering lifts the block
    // but gives no order.
    m_pauseMove = !recover;
    if (!recover)
        Move_Finish();
}

void GMEntity::Move_Stop()
{
    Move_StopRotaction();
    // Direction and points go before Move_Finish, because its end event may bring a new order
    // whose points would otherwise be wiped.
    m_Move_Diraction = c_zero;
    m_Move_SyncPosList.clear();
    Move_Finish();
}
