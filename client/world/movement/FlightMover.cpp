// Flight along points, above obstacles.

#include "client/world/movement/Mover.h"
#include "client/world/queries/RirUderoUtility.h"
#include "engine/objects/RegisterPart.h"

using namespace RirUdero;

// Flies an entity to a target and climbs over what stands in the way. Plan leaves a single point
// in movement.points, either the target or a raised point on the way, and Step moves towards it
// and plans again as it gets close. An empty list means arrival, which the following Step reports
// through Arrive.
EXTEND(GMEntity)
{
    Through<&GMEntity::movement> movement(c);
    movement.Operation<&EntityMovement::Move_Find3D>("Move_Find3D");
}

namespace
{
class FlightMover final : public MoverFor<MoveMode::FIND_3D>
{
public:
    using MoverFor::MoverFor;

    void Begin(Vector3 target);
    void Step(float deltaTime) override;
    void End() override { movement.points.clear(); }
    bool turnsInSteps() const override { return true; }

private:
    void Plan();

    Vector3 m_target{0};
};
} // namespace

void EntityMovement::Move_Find3D(float tx, float ty, float tz)
{
    if (const Vector3 target(tx, ty, tz); IsPlace(target))
        Order<FlightMover>().Begin(target);
}

void FlightMover::Begin(Vector3 target)
{
    m_target = target;
    Plan();
}

void FlightMover::Plan()
{
    constexpr int c_steps = 6;
    const Vector3 from = entity.localPosition();
    Vector3 seen;
    RirUderoUtility::GetRaycastObstruct(from.x, from.y, from.z, m_target.x, m_target.y, m_target.z, seen.x,
                                        seen.y, seen.z);
    std::vector<Vector3>& points = movement.points;
    // Set first, so that the early returns below leave the target as the point to fly to.
    points.assign(1, m_target);
    if (glm::distance(seen, m_target) <= 0.1f)
        return;
    Vector3 walker = from;
    float highest = 0;
    for (int i = 0; i < c_steps; ++i)
    {
        const Vector3 way(m_target.x - walker.x, 0, m_target.z - walker.z);
        const float step = std::min(glm::length(way), 1.0f);
        walker += Normalized(way) * step;
        // A floor at 7 lifts a walker at 5 to 8. It is not lowered again behind the obstacle.
        if (float floor = 0;
            RirUderoUtility::GetFloorHeight(walker.x, 0, walker.z, floor) && floor > walker.y)
            walker.y = floor + 1;
        // The target is less than six steps away: at 3.4, the fourth step is 0.4 long and the
        // flight goes straight there.
        if (step < 1)
            return;
        highest = std::max(highest, walker.y);
    }
    points.assign(1, {walker.x, highest, walker.z});
}

void FlightMover::Step(float deltaTime)
{
    constexpr float c_longest = 2; // keeps a slow frame from leading through obstacles
    std::vector<Vector3>& points = movement.points;
    if (points.empty())
        return movement.Arrive();
    movement.Begin();
    // Checked again because Begin may have ended this mover or emptied the list.
    if (!isAtWork() || points.empty())
        return;
    const Vector3 point = points.front(), at = entity.localPosition();
    const float distance = glm::distance(at, point), way = entity.moveSpeed * deltaTime;
    if (distance < c_there)
        return points.clear();
    const float share = way / distance;
    const Vector3 step = (point - at) * Clamp01(share);
    // At speed 10, a frame of 0.3 seconds would move 3 units; the step is cut to 2.
    const bool isCut = glm::length(step) > c_longest;
    const Vector3 next = isCut ? at + Normalized(step) * c_longest : at + step;
    if (share >= 1 && !isCut)
        points.clear();
    entity.SetPosition(next);
    // Plans from the new position once a step covers half the remaining way. This refills a list
    // just cleared; at the target itself, the next Step finds the distance below c_there and
    // clears it for good.
    if (share >= 0.5f)
        Plan();
    movement.turn.AimAlong(next - at);
    movement.OnUpdate();
}
