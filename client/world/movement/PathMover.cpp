// Movement along points from the scripts, and along paths over the navigation mesh.

#include "client/core/XLogger.h"
#include "client/world/movement/Mover.h"
#include "client/world/queries/Ground.h"
#include "client/world/queries/RirUderoUtility.h"
#include "engine/objects/RegisterPart.h"
#include "engine/physics/NavMesh.h"

using namespace RirUdero;

// Commands fill the list `movement.points`, and `Step` uses it up from the front, moving `m_at` by
// speed and time and then placing the entity there. `m_at` is kept apart from the entity's
// position, because the ground may change the entity's height while distances to the points are
// measured on the path itself. An empty list ends the movement at the next step. The search over
// the navigation mesh ends in the same list, so both kinds of path are walked alike.
EXTEND(GMEntity)
{
    using M = EntityMovement;
    Through<&GMEntity::movement> movement(c);
    movement.Operation<&M::Move_PathPoint>("Move_PathPoint", {false});
    movement.Operation<&M::Move_NavMeshPath>("Move_NavMeshPath");
    movement.Operation<&M::Move_NavMeshFind>("Move_NavMeshFind");
}

namespace
{
class PathMover final : public MoverFor<MoveMode::PATH>
{
public:
    using MoverFor::MoverFor;

    void Step(float deltaTime) override;
    // Without this the next step would put the entity back to its old place on the path.
    void Resume() override { m_at = entity.localPosition(); }
    bool turnsInSteps() const override { return true; }
    bool keepsPath() const override { return true; }
    bool Report(bool isStop) const override;

private:
    bool Advance(float seconds);
    std::optional<float> GroundAt(Vector3 next) const;

    Vector3 m_at{0}; ///< position on the path
};
} // namespace

void EntityMovement::Move_PathPoint(float tx, float ty, float tz, bool added)
{
    const Vector3 point(tx, ty, tz);
    if (isInJump() || !IsPlace(point))
        return;
    // Comes before any change to the points, because replacing a `TrailMover` calls its `End`,
    // which clears this same list.
    PathMover& path = Order<PathMover>();
    if (!added)
        points.clear();
    points.push_back(point);
    path.Resume();
}

void EntityMovement::Move_NavMeshPath(NavMeshPath& path)
{
    if (isInJump())
        return;
    Order<PathMover>().Resume();
    points.clear();
    const Vector3 at = m_entity.localPosition();
    // The points are cleared by now, so an invalid path stops the entity at its next step. A
    // partial path is followed as far as it goes.
    if (path.status == NavMeshPathStatus::Invalid)
        return;
    // Leaves out the corners at the start, but never the last one: whoever is there already arrives, too.
    for (const Vector3& corner : path.corners)
        if (!points.empty() || &corner == &path.corners.back() ||
            glm::distance(Vector2(corner.x, corner.z), Vector2(at.x, at.z)) >= 0.1f)
            points.push_back(corner);
}

void EntityMovement::Move_NavMeshFind(float tx, float ty, float tz)
{
    const Vector3 from = m_entity.localPosition(), to(tx, ty, tz);
    if (!IsPlace(to))
        return;
    // One path object is made at the first search and filled anew by later ones. This is harmless
    // to a path being walked, since its corners were copied to `points`.
    if (!m_Move_Navpath)
        m_Move_Navpath = New<NavMeshPath>();
    NavMeshPath& path = *m_Move_Navpath;
    const auto isFound = [&](Vector3 start, Vector3 end)
    { return NavMesh::CalculatePath(start, end, -1, path) && path.status == NavMeshPathStatus::Complete; };
    // The exact places come first. Only if they give no complete path are both ends moved to the
    // mesh, by up to 2 units, and tried again. When that fails too, the points are untouched and
    // the entity goes on with what it was doing.
    if (!isFound(from, to))
    {
        constexpr float c_beside = 2;
        NavMeshHit start, end;
        const bool hasStart = NavMesh::SamplePosition(from, start, c_beside);
        const bool hasEnd = NavMesh::SamplePosition(to, end, c_beside);
        if (!hasStart || !hasEnd || !isFound(start.position, end.position))
            return XLogger::WARNING_Format(
                "GMEntity_Move.Move_NavMeshFind CalculatePath failed startHit:{0}   targetHit:{1}", hasStart,
                hasEnd);
    }
    Move_NavMeshPath(path);
}

/// Passes as many points as the time allows. Returns whether a point was reached.
bool PathMover::Advance(float seconds)
{
    std::vector<Vector3>& points = movement.points;
    // While this is true no point is removed, so the path can't finish and `isReached` stays
    // false.
    const bool isCarried = movement.motion.isCarrying();
    bool isReached = false;
    float left = entity.moveSpeed * seconds;
    while (!points.empty())
    {
        const Vector3 target = points.front();
        const float distance = glm::distance(m_at, target);
        const bool isThere = distance < c_there;
        if (isThere && isCarried)
            break;
        // `left` is a distance. At speed 4 and 0.5 seconds it is 2: a point 1 away is passed,
        // which leaves 1, and if the next is 2 further, the share is 0.5 and `m_at` stops halfway.
        // The negated comparison also ends the loop if the share is not a number.
        if (const float share = left / distance; !isThere && (isCarried || !(share >= 1)))
        {
            m_at = Lerp(m_at, target, share);
            break;
        }
        if (!isThere)
        {
            left -= distance;
            m_at = target;
            isReached = true;
        }
        // Points closer than `c_there` are dropped here too, but cost no distance and don't count
        // as reached.
        points.erase(points.begin());
    }
    return isReached;
}

void PathMover::Step(float deltaTime)
{
    if (movement.points.empty())
        return movement.Arrive();
    // An entity that stood still spends its first step on `Begin` alone, with no time to advance.
    // The state is read before `Begin`, while it still describes the previous step.
    const float seconds = movement.moveing() ? deltaTime : 0;
    movement.Begin();
    if (!isAtWork())
        return;
    const bool isReached = Advance(seconds);
    if (movement.points.empty() && !isReached) // the path was finished at once
        return;
    const Vector3 at = entity.localPosition();
    Vector3 next = m_at;
    const bool keepsHeight = movement.surroundings.useAxisYMove;
    // Between points, entities that keep their height and don't lean need no ground query. In a crowd these are all.
    if (!keepsHeight || movement.turn.useGroundNormal() || isReached)
    {
        const std::optional<float> ground = GroundAt(next);
        // Without ground at a reached point, an entity at height 0 or below is not placed there.
        // The point is already removed, so the next step goes on to the following one or arrives.
        if (isReached && !ground && at.y <= 0)
            return WarnNoFloor(next);
        if (!keepsHeight)
            next.y = ground.value_or(at.y);
    }
    movement.Place(next);
    // `at` was read before `Place`, so the difference is the step just made, with its change of
    // height.
    movement.turn.AimAlong(next - at);
    movement.OnUpdate();
}

/// Returns the floor's height. Players swim instead where the water is deeper than their path.
std::optional<float> PathMover::GroundAt(Vector3 next) const
{
    const float height = entity.localPosition().y;
    const std::optional<float> floor = movement.turn.HeightAt({next.x, height, next.z}, Ground::floor());
    // With the floor at -5, water at 0 and the path at -3, the result is -3, so the player swims
    // on the path. With the path at 2 it is 0, the surface. Without a floor, the water must be
    // higher than the entity itself.
    if (entity.IsLocalPlayer() || entity.IsAutoTaskRobot())
        if (float water = 0; RirUderoUtility::GetWaterSurfaceHeight(next.x, height, next.z, water) &&
                             water > floor.value_or(height))
            return std::min(next.y, water);
    return floor;
}

bool PathMover::Report(bool) const
{
    // The server gets the next path point whether or not the entity stops.
    movement.reports.Move_SendNextPathPoint2Server();
    return true;
}
