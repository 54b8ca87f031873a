// Along points that the scripts name, along paths over the navigation mesh, and through the air.

#include "client/core/XLogger.h"
#include "client/world/entities/GMEntity.h"
#include "client/world/queries/Ground.h"
#include "client/world/queries/RirUderoUtility.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/physics/NavMesh.h"

using namespace RirUdero;

// Leads an entity through the points in m_Move_SyncPosList, over the ground or through the air.
// Orders fill the list and note the start place and time; the update of the mode heads for the
// front point with Approach and removes it on arrival. An empty list ends the move. Since
// Move_Begin can run listeners that empty the list or take the entity out of use, both are tested
// again before the front is read.
EXTEND(GMEntity)
{
    using E = GMEntity;
    c.Operation<&E::Move_PathPoint>("Move_PathPoint", {false});
    c.Operation<&E::Move_NavMeshPath>("Move_NavMeshPath");
    c.Operation<&E::Move_NavMeshFind>("Move_NavMeshFind");
    c.Operation<&E::Move_Find3D>("Move_Find3D");
}

namespace
{
constexpr float c_there = 0.05f;
}

void GMEntity::Move_PathPoint(float tx, float ty, float tz, bool added)
{
    const Vector3 point(tx, ty, tz);
    // Tested before Move_Enter, which would break off the jump.
    if (IsJumpMode() || !IsPlace(point))
        return;
    Move_Enter(MoveMode::PATH);
    // With added set, C after A and B makes A, B, C; without it just C is left. Points of another
    // mode have already been dropped by Move_Enter.
    if (!added)
        m_Move_SyncPosList.clear();
    m_Move_SyncPosList.push_back(point);
    m_Move_StartTime = Clock::gameTime();
    m_Move_StartPos = localPosition();
}

void GMEntity::Move_NavMeshPath(NavMeshPath& path)
{
    if (IsJumpMode())
        return;
    Move_Enter(MoveMode::PATH);
    m_Move_SyncPosList.clear();
    const Vector3 at = localPosition();
    // An invalid path leaves the list empty, so the next unpaused update ends the move. Corners
    // less than 0.1 away on the ground plane are left out, height not counted: from (5, 5), a
    // corner at (5.05, 5) is skipped.
    if (path.status != NavMeshPathStatus::Invalid)
        for (const Vector3 corner : path.corners)
            if (glm::distance(Vector2(corner.x, corner.z), Vector2(at.x, at.z)) >= 0.1f)
                m_Move_SyncPosList.push_back(corner);
    m_Move_StartPos = at;
    m_Move_StartTime = Clock::gameTime();
}

void GMEntity::Move_NavMeshFind(float tx, float ty, float tz)
{
    const Vector3 from = localPosition(), to(tx, ty, tz);
    if (!IsPlace(to))
        return;
    if (!m_Move_Navpath)
        m_Move_Navpath = New<NavMeshPath>();
    NavMeshPath& path = *m_Move_Navpath;
    // The mask -1 admits all areas. A partial path counts as a failure, so the entity does not set
    // out for a point it cannot reach.
    const auto isFound = [&](Vector3 start, Vector3 end)
    { return NavMesh::CalculatePath(start, end, -1, path) && path.status == NavMeshPathStatus::Complete; };
    // The second try moves both ends onto the mesh, within 2 units. If that fails too, the method
    // returns before Move_NavMeshPath and the present move goes on.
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

void GMEntity::Move_UpdatePathPoint(float deltaTime)
{
    Move_UpdateRotation(deltaTime);
    if (m_Move_SyncPosList.empty())
        return Move_Finish();
    if (!m_Move_Moveing)
    {
        // Time between the order and this first step must not count as walking. At speed 5, a wait
        // of 0.2 seconds would make the entity leap 1 unit.
        m_Move_StartTime = Clock::gameTime();
        Move_Begin();
        if (m_Move_SyncPosList.empty() || !isInUse())
            return;
    }
    const Vector3 at = localPosition();
    m_Move_TargetPos = m_Move_SyncPosList.front();
    // The start time is left alone, so the next Approach also counts this frame and no time is
    // lost at a corner.
    if (glm::distance(m_Move_StartPos, m_Move_TargetPos) < c_there)
    {
        m_Move_SyncPosList.erase(m_Move_SyncPosList.begin());
        return;
    }
    float distance = 0;
    // Approach moves m_Move_StartPos on, so the next place must be read after this call.
    const float share = Approach(m_Move_TargetPos, moveSpeed, distance);
    Vector3 next = m_Move_StartPos;
    // Cleared first, as the ground query below may be skipped and an old slope must not remain.
    m_Move_GroundNormal = c_zero;
    // On the way, one that keeps its own height and does not lean needs no ground. In a crowd that is everybody.
    if (!useAxisYMove || m_Move_UseGroundNormal || share >= 1)
    {
        const std::optional<float> floor = Move_GroundAt({next.x, at.y, next.z}, Ground::floor());
        float ground = floor.value_or(at.y);
        // Water lifts these entities no higher than the path runs. With ground at 1 and water at
        // 3, a path at 2.5 gives 2.5 and a path at 4 gives 3.
        if (IsLocalPlayer() || IsAutoTaskRobot())
            if (float water = 0;
                RirUderoUtility::GetWaterSurfaceHeight(next.x, at.y, next.z, water) && water > ground)
                ground = std::min(next.y, water);
        if (share >= 1)
        {
            // Removed before the warning returns, or the same point would be tried and reported
            // again in the next frame.
            m_Move_SyncPosList.erase(m_Move_SyncPosList.begin());
            if (!floor && ground <= 0)
                return WarnNoFloor(next);
        }
        if (!useAxisYMove)
            next.y = ground;
    }
    SetPosition(next);
    FaceAlong(next - at);
    Move_OnUpdate();
}

// Through the air: one point after another, over what stands in the way.

void GMEntity::Move_Find3D(float tx, float ty, float tz)
{
    const Vector3 target(tx, ty, tz);
    if (!IsPlace(target))
        return;
    Move_Enter(MoveMode::FIND_3D);
    // The target must be stored before the calculation, which reads it from the field.
    m_Move_TargetPos = target;
    Move_Find3D_PreCalculate();
    m_Move_StartTime = Clock::gameTime();
    m_Move_StartPos = localPosition();
}

void GMEntity::Move_Find3D_PreCalculate()
{
    constexpr int c_steps = 6;
    const Vector3 from = localPosition(), target = m_Move_TargetPos;
    Vector3 seen;
    RirUderoUtility::GetRaycastObstruct(from.x, from.y, from.z, target.x, target.y, target.z, seen.x, seen.y,
                                        seen.z);
    // The target itself is the plan unless the ray ends more than 0.1 short of it.
    m_Move_SyncPosList = {target};
    if (glm::distance(seen, target) <= 0.1f)
        return;
    Vector3 walker = from;
    float highest = 0;
    // Feels its way ahead in steps of at most 1 and rises to 1 above a floor higher than itself. A
    // target 3.5 away ends this at the fourth step, 0.5 long, and stays the direct goal. One 10
    // away gives a point 6 ahead, at the greatest height met.
    for (int i = 0; i < c_steps; ++i)
    {
        const Vector3 way(target.x - walker.x, 0, target.z - walker.z);
        const float step = std::min(glm::length(way), 1.0f);
        walker += Normalized(way) * step;
        if (float floor = 0;
            RirUderoUtility::GetFloorHeight(walker.x, 0, walker.z, floor) && floor > walker.y)
            walker.y = floor + 1;
        if (step < 1)
            return;
        highest = std::max(highest, walker.y);
    }
    m_Move_SyncPosList = {{walker.x, highest, walker.z}};
}

void GMEntity::Move_UpdatePath3D(float deltaTime)
{
    Move_UpdateRotation(deltaTime);
    if (m_Move_SyncPosList.empty())
        return Move_Finish();
    Move_Begin();
    if (m_Move_SyncPosList.empty() || !isInUse())
        return;
    const Vector3 point = m_Move_SyncPosList.front(), at = localPosition();
    // Starts from where the entity really is, since a cut step ends short of what Approach has
    // stored.
    m_Move_StartPos = at;
    if (glm::distance(at, point) < c_there)
    {
        m_Move_SyncPosList.erase(m_Move_SyncPosList.begin());
        return;
    }
    float distance = 0;
    const float share = Approach(point, moveSpeed, distance);
    constexpr float c_longest = 2; // a slow frame takes it through nothing
    const Vector3 step = m_Move_StartPos - at;
    const bool isCut = glm::length(step) > c_longest;
    const Vector3 next = isCut ? at + Normalized(step) * c_longest : m_Move_StartPos;
    // A cut step has not arrived, so its point stays in the list.
    if (share >= 1 && !isCut)
        m_Move_SyncPosList.erase(m_Move_SyncPosList.begin());
    SetPosition(next);
    // Plans anew from halfway on, so a point in between is replaced before the entity comes to
    // rest there. SetPosition goes first because the plan starts from the present place.
    if (share >= 0.5f)
        Move_Find3D_PreCalculate();
    FaceAlong(next - at);
    Move_OnUpdate();
}
