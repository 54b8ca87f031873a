// Movement along positions that the server reports.

#include "client/world/movement/Mover.h"
#include "client/world/queries/Ground.h"
#include "engine/objects/RegisterPart.h"

using namespace RirUdero;

// Queues reported positions in `movement.points` and walks through them in order, faster the more
// are waiting, so that the entity doesn't fall behind the server. `Advance` moves `m_at` along
// this trail and tells how far it got, and `Step` then finds the floor, places the entity and
// turns it. When the list is empty, the next step ends the movement.
EXTEND(GMEntity)
{
    Through<&GMEntity::movement> movement(c);
    movement.Operation<&EntityMovement::Move_SyncSrvPoint>("Move_SyncSrvPoint");
}

namespace
{
class TrailMover final : public MoverFor<MoveMode::SYNC_POINT>
{
public:
    using MoverFor::MoverFor;

    void Step(float deltaTime) override;
    // Other movers use the same list and must not walk the rest of this trail.
    void End() override { movement.points.clear(); }
    void Resume() override { m_at = entity.localPosition(); }

private:
    enum Progress
    {
        Nothing, ///< the entity was there already
        OnTheWay,
        Reached,
        Leapt ///< moved at once, since the position was too far away
    };
    Progress Advance(float seconds, Vector3& direction, Vector3& target);

    Vector3 m_at{0}; ///< position on the trail
};

/// Returns the speed, which grows with the trail's length.
float HasteFor(std::size_t points)
{
    // Counted anew for each position: with a speed of 4 and three waiting, the entity moves at
    // 7.2, and at 4.8 once one of them is passed.
    return points <= 1 ? 1 : points == 2 ? 1.2f : points <= 5 ? 1.8f : 9.0f;
}
} // namespace

void EntityMovement::Move_SyncSrvPoint(float x, float y, float z)
{
    constexpr std::size_t c_max = 1000; // limit for a trail that is not followed
    const Vector3 point(x, z, y);
    if (!IsPlace(point))
        return;
    // Only a new mover starts from the entity's position. One that is running keeps its place on
    // the trail.
    if (!At<TrailMover>())
        Order<TrailMover>().Resume();
    // The entity is about to leave its stop place, so the next stop report must not be taken for a
    // repeated one.
    m_stopYaw.reset();
    if (points.size() >= c_max) // the latest position counts
        points.erase(points.begin());
    points.push_back(point);
}

/// Passes as many positions as the time allows.
TrailMover::Progress TrailMover::Advance(float seconds, Vector3& direction, Vector3& target)
{
    constexpr float c_tooFar = 15;
    std::vector<Vector3>& points = movement.points;
    const bool isFlat = !movement.surroundings.useAxisYMove;
    // Both ends are put at height 0, so that distances on the ground are horizontal and slopes
    // don't slow the entity.
    if (isFlat)
        m_at.y = 0;
    const bool isCarried = movement.motion.isCarrying();
    Progress progress = Nothing;
    // Counts seconds, not distance, since the speed changes as positions are passed. At speed 5
    // with two waiting and 1 second, the first, 3 away, is reached at speed 6 in 0.5 seconds, and
    // the rest is walked at speed 5 for 2.5.
    for (float left = seconds; !points.empty();)
    {
        target = points.front();
        const Vector3 goal(target.x, isFlat ? 0 : target.y, target.z);
        const float distance = glm::distance(m_at, goal);
        if (distance >= c_there)
        {
            direction = goal - m_at;
            const float speed = entity.moveSpeed * HasteFor(points.size());
            // Positions 15 or more away are taken at once, whatever the time, unless the entity is
            // carried.
            if (const float share = speed * left / distance;
                isCarried || (distance < c_tooFar && !(share >= 1)))
            {
                m_at = Lerp(m_at, goal, share);
                return progress == Nothing ? OnTheWay : progress;
            }
            m_at = goal;
            progress = distance < c_tooFar ? Reached : Leapt;
            left -= distance / speed;
        }
        if (isCarried)
            break;
        points.erase(points.begin());
        // A leap ends the step, and later positions wait for the next one.
        if (progress == Leapt)
            break;
    }
    return progress;
}

void TrailMover::Step(float deltaTime)
{
    if (movement.points.empty())
        return movement.Arrive();
    float seconds = deltaTime;
    if (!movement.moveing())
    {
        // The first step has no time, so it only starts the movement and turns the entity, or
        // leaps.
        seconds = 0;
        Resume();
        movement.Begin();
        if (!isAtWork() || movement.points.empty())
            return;
    }
    Vector3 direction(0), target(0);
    const Progress progress = Advance(seconds, direction, target);
    if (progress == Nothing)
        return;
    const Vector3 at = entity.localPosition();
    const bool keepsHeight = movement.surroundings.useAxisYMove, leans = movement.turn.useGroundNormal();
    Vector3 next = m_at;
    std::optional<RaycastHit> floor;
    // After a leap the search starts at the reported height, because the entity's own height says
    // nothing about a place that far away.
    if (!keepsHeight || leans || progress != OnTheWay) // between positions the entity may keep its height
        floor = Ground::Below({next.x, progress == Leapt ? target.y : at.y, next.z});
    if (!keepsHeight)
        next.y = floor ? floor->point.y : at.y;
    if (progress != OnTheWay && !floor && at.y <= 0)
        return WarnNoFloor(next);
    movement.Place(next);
    // The direction is that of the last stretch walked. Without a floor hit the body stands
    // upright.
    if (const Vector3 facing(direction.x, 0, direction.z); !IsNone(facing))
        entity.transform()->setLocalRotation(movement.turn.OnGround(facing, floor ? floor->normal : c_up));
    movement.OnUpdate();
}
