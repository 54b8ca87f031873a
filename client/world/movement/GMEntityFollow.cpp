// Trails another entity: a pet, an escort, a companion.

#include "client/world/entities/GMEntity.h"
#include "client/world/entities/GMEntityManager.h"
#include "client/world/queries/Ground.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/physics/NavMesh.h"
#include "engine/physics/Physics.h"

using namespace RirUdero;

// Moves an entity towards an offset from its leader, frame by frame. MoveFollow_SetTarget stores
// the numbers and enters the follow mode, and MoveFollow_Update then leaps, rests or takes a step.
// The length of a step comes from the game time since m_followMoveStartTime, so the paths that
// wait, rest or step renew that moment. MoveFollow_Rest ends the walking but keeps the mode, which
// lets the entity set off again.
EXTEND(GMEntity)
{
    using E = GMEntity;
    c.Field<&E::m_MoveFollow_Speed>("m_MoveFollow_Speed");
    c.Field<&E::m_Follow_SpeedScale>("m_Follow_SpeedScale");
    c.Field<&E::m_FollowSafeDis>("m_FollowSafeDis");
    c.Field<&E::m_FollowStopRotateDis>("m_FollowStopRotateDis");
    c.Field<&E::m_Follow_wallJumMinDistance>("m_Follow_wallJumMinDistance");
    c.Callback<&E::m_FollowRayHitWall>("m_FollowRayHitWall");
    c.Operation<&E::MoveFollow_SetTarget>("MoveFollow_SetTarget");
    c.Operation<&E::MoveFollow_SetFollowOffset>("MoveFollow_SetFollowOffset");
    c.Operation<&E::MoveFollow_SetUseFloorHeight>("MoveFollow_SetUseFloorHeight");
    c.Operation<&E::MoveFollow_Stop>("MoveFollow_Stop");
    c.Operation<&E::MoveFollow_StopImmediate>("MoveFollow_StopImmediate");
    c.Operation<&E::MoveFollow_RestStartTime>("MoveFollow_RestStartTime");
}

namespace
{
/// A wall close ahead, no mesh to stand on, or a step too high.
bool IsBlocked(Vector3 from, Vector3 to)
{
    constexpr float c_highestStep = 1.2f;
    RaycastHit hit;
    NavMeshHit place;
    // The three tests look at different places: for a wall within 1 of the start, for navigation
    // mesh around the start, and for ground under the target. Ground 1.5 above the start is too
    // high, while missing ground counts as level.
    return Physics::Raycast(from + c_up, to - from, hit, 1, Ground::floor()) ||
           !NavMesh::SamplePosition(from, place, 2) ||
           Ground::HeightBelow(to).value_or(from.y) - from.y >= c_highestStep;
}
} // namespace

void GMEntity::MoveFollow_SetTarget(std::int32_t id, float speed, float followMoveDelay,
                                    float followMoveMixDis, float followMoveMaxDis)
{
    if (!std::isfinite(followMoveMixDis))
        return;
    m_FollowEntityId = id;
    m_MoveFollow_Speed = speed;
    m_FollowMoveCurrentTime = followMoveDelay;
    m_FollowMoveMixDis = followMoveMixDis;
    m_FollowMoveMaxDis = followMoveMaxDis;
    // Entered last, so the mode begins with the new numbers in place.
    Move_Enter(MoveMode::FOLOOW_TARGET);
}

void GMEntity::MoveFollow_SetFollowOffset(float x, float y, float z)
{
    // Read in the leader's space, so the offset turns with the leader.
    if (IsPlace({x, y, z}))
        m_FollowMoveOffset = {x, y, z};
}

void GMEntity::MoveFollow_Stop()
{
    Move_Finish();
}

void GMEntity::MoveFollow_StopImmediate()
{
    // A jump has its own state and events to close, which BreakJump does before the movement ends.
    if (IsJumpMode())
        BreakJump();
    m_Move_Moveing = false;
    Move_OnEnd();
}

// Marks the moment from which the next step is measured.
void GMEntity::MoveFollow_RestStartTime()
{
    m_followMoveStartTime = Clock::gameTime();
}

void GMEntity::MoveFollow_Rest()
{
    // Only a moving entity is finished, so resting for many frames does not finish it again.
    if (m_Move_Moveing)
    {
        Move_Finish();
        // Finishing may clear the mode. Following is put back, unless another mode was set
        // meanwhile.
        if (m_Move_MoveMode == MoveMode::NONE)
            m_Move_MoveMode = MoveMode::FOLOOW_TARGET;
    }
    // Without this, the first step after 10 seconds of rest at speed 4 would cover 40 units.
    MoveFollow_RestStartTime();
}

void GMEntity::MoveFollow_Update(float deltaTime)
{
    m_FollowMoveCurrentTime -= deltaTime;
    if (m_FollowMoveCurrentTime > 0)
        return MoveFollow_RestStartTime();
    const Ref<GMEntity> leader = GMEntityManager::GetEntity(m_FollowEntityId);
    if (!leader || !leader->gameObject() || leader == this)
        return;
    const Transform& ahead = *leader->transform();
    const Vector3 at = worldPosition();
    const float distance = glm::distance(at, ahead.position());
    // Too far behind, it is set down at the near distance behind the leader instead of walking. A
    // jumping leader is not leapt after.
    if (distance >= m_FollowMoveMaxDis && !leader->jumping())
    {
        Vector3 behind = ahead.TransformPoint({0, 0, -m_FollowMoveMixDis});
        if (m_FollowUseFloorHeight)
            behind.y = Ground::HeightBelow(behind).value_or(behind.y);
        transform()->setPosition(behind);
        transform()->LookAt({ahead.position().x, behind.y, ahead.position().z});
        return;
    }
    // Close to a walking leader it rests in any case. Within the near distance it rests only if
    // the last step arrived, so a walk once begun is completed.
    if ((distance <= m_FollowStopRotateDis && leader->moveing()) ||
        (distance <= m_FollowMoveMixDis && !isLerping))
        return MoveFollow_Rest();

    Vector3 target = ahead.TransformPoint(m_FollowMoveOffset);
    if (IsBlocked(at, target))
    {
        // With the way blocked, a standing leader is waited for and only a walking one is caught
        // up with.
        if (!leader->moveing())
            return MoveFollow_Rest();
        target = ahead.TransformPoint({0, m_FollowMoveOffset.y + 1, -0.5f}); // right behind the leader
    }
    float speed = m_Follow_SpeedScale != 0 ? leader->moveSpeed / m_Follow_SpeedScale : m_MoveFollow_Speed;
    const float away = glm::distance(Vector2(at.x, at.z), Vector2(target.x, target.z));
    if (away <= m_FollowSafeDis && leader->moveing())
        speed *= away / m_FollowSafeDis;
    const auto elapsed = static_cast<float>(Clock::gameTime() - m_followMoveStartTime);
    // Speed 4 over 0.1 seconds with 2 left to go gives a share of 0.2. Height does not count in
    // the distance.
    const float share = away > 0 ? speed * elapsed / away : 1; // straight above or below it has arrived
    Vector3 next = Lerp(at, target, share);
    if (m_FollowUseFloorHeight && !Ground::Below(next))
        return MoveFollow_Rest();

    Move_Begin();
    // Beginning to move can retire the entity or change its mode, so both are tested before the
    // transform is touched.
    if (!isInUse() || m_Move_MoveMode != MoveMode::FOLOOW_TARGET)
        return;
    if (m_FollowUseFloorHeight)
        next.y = Ground::HeightBelow(next).value_or(next.y);
    if (const Vector3 way = target - at; !IsNone(way))
    {
        const Vector3 angles = ToEuler(LookRotation(way));
        transform()->setRotation(FromEuler(0, angles.y, angles.z));
    }
    transform()->setPosition(next);
    // The list receives the target and not the point reached in this frame.
    m_Move_SyncPosList.push_back(target);
    // The elapsed time has been used by now, so the next step counts from here.
    MoveFollow_RestStartTime();
    // Below 0.98 the target counts as not reached, and the near distance does not stop the next
    // frame.
    isLerping = share != 0 && share < 0.98f;
    Move_UpdateSyncToServerEntity(deltaTime);
}
