// Movement after another entity: a pet, an escort, a companion.

#include "client/world/entities/GMEntityManager.h"
#include "client/world/movement/Mover.h"
#include "client/world/queries/Ground.h"
#include "engine/objects/RegisterPart.h"
#include "engine/physics/NavMesh.h"
#include "engine/physics/Physics.h"

using namespace RirUdero;

// Keeps an entity behind a leader that is named by id. MoveFollow_SetTarget orders a FollowMover
// and fills in its numbers, while speed, offset and floor use stay in the follow settings that
// Step reads anew. Each Step waits out the delay, looks the leader up again, then leaps, rests or
// walks a share of the way to the place that FindPlace chooses. Whether the last step fell short
// is kept from one step to the next and decides if a near follower walks on.
EXTEND(GMEntity)
{
    using M = EntityMovement;
    using F = FollowSettings;
    Through<&GMEntity::movement> movement(c);
    Through<&GMEntity::movement, &EntityMovement::follow> follow(c);
    follow.Field<&F::m_MoveFollow_Speed>("m_MoveFollow_Speed");
    follow.Field<&F::m_Follow_SpeedScale>("m_Follow_SpeedScale");
    follow.Field<&F::m_FollowSafeDis>("m_FollowSafeDis");
    follow.Field<&F::m_FollowStopRotateDis>("m_FollowStopRotateDis");
    follow.Field<&F::m_Follow_wallJumMinDistance>("m_Follow_wallJumMinDistance");
    follow.Callback<&F::m_FollowRayHitWall>("m_FollowRayHitWall");
    movement.Operation<&M::MoveFollow_SetTarget>("MoveFollow_SetTarget");
    movement.Operation<&M::MoveFollow_SetFollowOffset>("MoveFollow_SetFollowOffset");
    movement.Operation<&M::MoveFollow_SetUseFloorHeight>("MoveFollow_SetUseFloorHeight");
    movement.Operation<&M::MoveFollow_Stop>("MoveFollow_Stop");
    movement.Operation<&M::MoveFollow_StopImmediate>("MoveFollow_StopImmediate");
    c.Operation<[](GMEntity&) {}>("MoveFollow_RestStartTime"); // a step is never longer than its frame
}

namespace
{
class FollowMover final : public MoverFor<MoveMode::FOLOOW_TARGET>
{
public:
    using MoverFor::MoverFor;

    void Step(float deltaTime) override;
    // Step adds a point to this list each time it moves, so the list is emptied with the movement.
    void End() override { movement.points.clear(); }
    bool isOnItsOwn() const override { return true; }
    bool Report(bool) const override { return false; } // the trail is sent during the movement

    std::int32_t leader = -1;
    // Counted down by Step, which moves nothing until it reaches zero.
    float delay = 0;
    // Serves twice: as the distance within which an arrived follower rests, and as the gap left by
    // LeapBehind.
    float nearest = 5;
    float farthest = 18;

private:
    void LeapBehind(const Transform& ahead);
    std::optional<Vector3> FindPlace(const GMEntity& ahead) const;

    bool m_isShort = false; ///< the last step did not reach the position
};

/// Detects a wall close ahead, missing navigation mesh and steps that are too high.
bool IsBlocked(Vector3 from, Vector3 to)
{
    constexpr float c_highestStep = 1.2f;
    RaycastHit hit;
    NavMeshHit place;
    // The ray starts raised by c_up and reaches no further than 1, so a distant wall does not
    // block yet. Without ground below the target the height difference counts as 0. From height
    // 10, ground at 11.5 blocks and ground at 11 does not.
    return Physics::Raycast(from + c_up, to - from, hit, 1, Ground::floor()) ||
           !NavMesh::SamplePosition(from, place, 2) ||
           Ground::HeightBelow(to).value_or(from.y) - from.y >= c_highestStep;
}
} // namespace

void EntityMovement::MoveFollow_SetTarget(std::int32_t id, float speed, float followMoveDelay,
                                          float followMoveMixDis, float followMoveMaxDis)
{
    // Tested before the order is given, so a refused distance leaves the current movement alone.
    if (!IsPlace({followMoveMixDis, 0, 0}))
        return;
    FollowMover& mover = Order<FollowMover>();
    mover.leader = id;
    mover.delay = followMoveDelay;
    mover.nearest = followMoveMixDis;
    mover.farthest = followMoveMaxDis;
    follow.m_MoveFollow_Speed = speed;
}

void EntityMovement::MoveFollow_SetFollowOffset(float x, float y, float z)
{
    // The offset is in the leader's own space, since FindPlace passes it through the leader's
    // transform.
    if (IsPlace({x, y, z}))
        follow.offset = {x, y, z};
}

/// Stops the entity, and raises the end event in any case.
void EntityMovement::MoveFollow_StopImmediate()
{
    if (isInJump())
        End();
    // Finish then finds the entity marked as moving, even if it stood still.
    m_moveing = true;
    Finish();
}

void FollowMover::LeapBehind(const Transform& ahead)
{
    Vector3 behind = ahead.TransformPoint({0, 0, -nearest});
    if (movement.follow.usesFloor)
        behind.y = Ground::HeightBelow(behind).value_or(behind.y);
    entity.transform()->setPosition(behind);
    // Looks at the leader's position at its own height, so it does not tilt on a slope.
    entity.transform()->LookAt({ahead.position().x, behind.y, ahead.position().z});
}

/// Returns nothing while the follower rests.
std::optional<Vector3> FollowMover::FindPlace(const GMEntity& ahead) const
{
    const FollowSettings& settings = movement.follow;
    const bool isLeading = ahead.movement.moveing();
    const Vector3 at = entity.worldPosition();
    const float distance = glm::distance(at, ahead.worldPosition());
    // With nearest at 5, an arrived follower rests until the leader is more than 5 away. Once
    // walking, it goes on inside that range until a step covers the way.
    if ((distance <= settings.m_FollowStopRotateDis && isLeading) || (distance <= nearest && !m_isShort))
        return std::nullopt;
    const Vector3 place = ahead.transform()->TransformPoint(settings.offset);
    if (!IsBlocked(at, place))
        return place;
    if (!isLeading)
        return std::nullopt;
    return ahead.transform()->TransformPoint({0, settings.offset.y + 1, -0.5f}); // close behind the leader
}

void FollowMover::Step(float deltaTime)
{
    const FollowSettings& settings = movement.follow;
    delay -= deltaTime;
    if (delay > 0)
        return movement.Rest();
    const Ref<GMEntity> ahead = GMEntityManager::GetEntity(leader);
    if (!ahead || !ahead->isInUse() || ahead == &entity)
        return movement.Rest();
    const Vector3 at = entity.worldPosition();
    if (glm::distance(at, ahead->worldPosition()) >= farthest && !ahead->movement.jumping())
        return LeapBehind(*ahead->transform());
    const std::optional<Vector3> place = FindPlace(*ahead);
    if (!place)
        return movement.Rest();
    // A scale of 2 and a leader's speed of 6 give 3. Zero selects the fixed speed and avoids the
    // division.
    float speed = settings.m_Follow_SpeedScale != 0 ? ahead->moveSpeed / settings.m_Follow_SpeedScale
                                                    : settings.m_MoveFollow_Speed;
    const float away = glm::distance(Vector2(at.x, at.z), Vector2(place->x, place->z));
    // Slows down near a walking leader: 1 away with a safe distance of 2 halves the speed.
    if (away <= settings.m_FollowSafeDis && ahead->movement.moveing())
        speed *= away / settings.m_FollowSafeDis;
    const float share = away > 0 ? speed * deltaTime / away : 1; // straight above or below is close enough
    Vector3 next = Lerp(at, *place, share);
    if (!IsPlace(next) || (settings.usesFloor && !Ground::Below(next)))
        return movement.Rest();

    movement.Begin();
    // Begin may leave this mover without work, so nothing is moved before this test.
    if (!isAtWork())
        return;
    if (settings.usesFloor)
        next.y = Ground::HeightBelow(next).value_or(next.y);
    if (const Vector3 way = *place - at; !IsNone(way))
    {
        // The pitch is dropped, which keeps the follower upright when its target is higher or
        // lower.
        const Vector3 angles = ToEuler(LookRotation(way));
        entity.transform()->setRotation(FromEuler(0, angles.y, angles.z));
    }
    entity.transform()->setPosition(next);
    movement.points.push_back(*place);
    // A share of 0.04 is short and 0.98 counts as arrived. A share of 0, from a speed of 0, is not
    // short either.
    m_isShort = share != 0 && share < 0.98f;
    movement.reports.UpdateTrail(deltaTime);
}
