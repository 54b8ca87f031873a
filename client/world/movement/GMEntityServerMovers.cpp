// Movers for entities that other clients or the server drive.

#include "client/world/entities/GMEntity.h"
#include "client/world/queries/Ground.h"
#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

// Moves entities by points and poses that were reported for them, with one method for each of
// three modes. The list has its own layout in each: a queue of points in Move_UpdateSyncPointTime,
// Euler angles and then a position in Move_UpdateSyncTagPlayerTime, and a target followed by the
// reporter's position in Move_UpdateSyncNextPoint. Too short a list ends the move. Approach and
// WarnNoFloor also serve the path movers.
EXTEND(GMEntity)
{
    c.Static<&GMEntity::moveTimeOut>("moveTimeOut");
}

namespace
{
constexpr float c_there = 0.05f;

/// The longer the trail, the faster it is walked.
float HasteFor(std::size_t points)
{
    // One waiting point gives normal speed, two give 1.2 times, four give 1.8 and six give 9, so a
    // backlog shrinks.
    return points <= 1 ? 1 : points == 2 ? 1.2f : points <= 5 ? 1.8f : 9.0f;
}

float AngleBetween(Vector3 a, Vector3 b)
{
    // Expects unit vectors. Rounding can push the product just past 1, where acos has no result,
    // hence the clamp. A zero vector counts as 0 degrees.
    return IsNone(a) || IsNone(b) ? 0 : glm::degrees(std::acos(std::clamp(glm::dot(a, b), -1.0f, 1.0f)));
}

Vector3 OnSlope(Vector3 direction, Vector3 normal)
{
    // Takes out the part of the direction that points along the normal. On level ground, (1, 0, 0)
    // with normal (0, 1, 0) stays (1, 0, 0). A zero normal gives zero, so callers test the result
    // before looking along it.
    return glm::cross(normal, glm::cross(direction, normal));
}

/// How fast it follows where the other one should be by now.
float PaceTowards(bool isBehind, float away)
{
    if (isBehind)
        return away < 2 ? 0.95f : away < 5 ? 0.92f : away < 6 ? 0.9f : 1;
    return away < 2 ? 1.05f : away < 4 ? 1.1f : away < 6 ? 1.2f : 1;
}
} // namespace

void GMEntity::WarnNoFloor(Vector3 point) const
{
    Log::Warning(Format("GMEntity.Move_UpdateSyncPointTime:: {0} 目标位置没有逻辑地表 {1}",
                        m_gameObject ? m_gameObject->name() : "",
                        ToText(point.x) + "," + ToText(point.y) + "," + ToText(point.z)));
}

float GMEntity::Approach(Vector3 target, float speed, float& distance)
{
    const double now = Clock::gameTime();
    distance = glm::distance(m_Move_StartPos, target);
    // At speed 5, 0.1 seconds over a distance of 2 give a share of 0.25; 1 or more means arrival.
    // The start place and time then move on, so the next call measures what is left. The lower
    // bound avoids a division by zero.
    const float share = speed * static_cast<float>(now - m_Move_StartTime) / std::max(distance, 1e-6f);
    m_Move_StartPos = Lerp(m_Move_StartPos, target, share);
    m_Move_StartTime = now;
    return share;
}

void GMEntity::Move_UpdateSyncPointTime(float)
{
    if (m_Move_SyncPosList.empty())
        return Move_Finish();
    if (!m_Move_Moveing)
    {
        m_Move_StartPos = localPosition();
        m_Move_StartTime = Clock::gameTime();
        Move_Begin();
        if (m_Move_SyncPosList.empty() || !isInUse())
            return;
    }
    const Vector3 target = m_Move_SyncPosList.front(), at = localPosition();
    m_Move_TargetPos = target;
    // Both heights are set to zero so that distance and progress are measured on the plane; the
    // floor supplies the height afterwards.
    if (!useAxisYMove)
        m_Move_TargetPos.y = m_Move_StartPos.y = 0;
    if (glm::distance(m_Move_StartPos, m_Move_TargetPos) < c_there)
    {
        m_Move_SyncPosList.erase(m_Move_SyncPosList.begin());
        return;
    }
    const Vector3 from = m_Move_StartPos;
    float distance = 0;
    const float share = Approach(m_Move_TargetPos, moveSpeed * HasteFor(m_Move_SyncPosList.size()), distance);
    // From 15 units on, the entity is put at the target at once. The floor is then probed from the
    // target's height, as its own may have nothing to do with that place.
    const bool isFar = distance >= 15, isReached = isFar || share >= 1;
    Vector3 next = isFar ? m_Move_TargetPos : m_Move_StartPos;
    std::optional<RaycastHit> floor;
    if (!useAxisYMove || isReached) // on the way it may keep its own height
        floor = Ground::Below({next.x, isFar ? target.y : at.y, next.z});
    if (!useAxisYMove)
        next.y = floor ? floor->point.y : at.y;
    if (isReached)
    {
        m_Move_StartPos = next;
        m_Move_SyncPosList.erase(m_Move_SyncPosList.begin());
        if (!floor && at.y <= 0)
            return WarnNoFloor(next);
    }
    SetPosition(next);
    // Uses the place saved before Approach moved the start, so even the last step keeps a
    // direction. If the points differ in height alone, the rotation is left as it was.
    Vector3 facing(target.x - from.x, 0, target.z - from.z);
    Vector3 up = c_up;
    if (m_Move_UseGroundNormal && !IsNone(OnSlope(facing, m_Move_GroundNormal)))
    {
        facing = OnSlope(facing, m_Move_GroundNormal);
        up = m_Move_GroundNormal;
    }
    if (!IsNone(facing))
        transform()->setLocalRotation(LookRotation(facing, up));
    Move_OnUpdate();
}

void GMEntity::Move_UpdateSyncTagPlayerTime(float deltaTime)
{
    if (m_Move_SyncPosList.size() < 2)
        return Move_Finish();
    Move_Begin();
    if (m_Move_SyncPosList.size() < 2 || !isInUse())
        return;
    // Where the other one should be by now, if it went on as it did.
    const Vector3 facing = FromEuler(m_Move_SyncPosList[0]) * c_forward, at = localPosition();
    // The start time is not advanced in this method, so the expected place runs on from the
    // report: at speed 4, after 0.5 seconds, it is 2 ahead of the reported position.
    const float elapsed = static_cast<float>(Clock::gameTime() - m_Move_StartTime);
    const Vector3 expected = m_Move_SyncPosList[1] + facing * (moveSpeed * elapsed);
    const float away = glm::distance(expected, at);
    if (away > 5)
    {
        SetPosition(expected);
        transform()->setLocalRotation(LookRotation(facing));
        return;
    }
    // Aims 5 units beyond the expected place, so the entity joins the other's line at a slant. A
    // turn above 5 degrees is softened: at 40 degrees the direction goes 0.4 of the way from
    // facing to along.
    Vector3 along = Normalized(expected + facing * 5.0f - at);
    if (const float turn = AngleBetween(facing, along); turn > 5)
        along = Lerp(facing, along, turn / 100);
    // More than 90 degrees off means that the expected place lies behind, so the entity has run
    // ahead and should slow down. At speed 5 and 3 units away it then goes at about 4.5, or at
    // about 5.4 if it lags.
    const bool isBehind = AngleBetween(facing, Normalized(expected - at)) > 90;
    const float speed = moveSpeed * 0.98f * PaceTowards(isBehind, away);
    Vector3 next = at + along * (speed * deltaTime);
    const auto floor = Ground::Below({next.x, at.y, next.z});
    if (!floor)
        return WarnNoFloor(next);
    if (!useAxisYMove)
        next.y = floor->point.y;
    // When no news has come for too long, the emptied list makes the next update end the move.
    if (elapsed > moveTimeOut)
        return m_Move_SyncPosList.clear();
    Move_Shift(next - at);
    if (!isInUse())
        return;
    const Vector3 slope = m_Move_UseGroundNormal ? OnSlope(along, m_Move_GroundNormal) : c_zero;
    sm_Move_TargetQuaternion = IsNone(slope) ? LookRotation(along) : LookRotation(slope, m_Move_GroundNormal);
    // Turns by a share of what is left: 0.2 in a frame of 0.02 seconds, and the whole from 0.1
    // seconds on.
    transform()->setLocalRotation(
        glm::slerp(transform()->localRotation(), sm_Move_TargetQuaternion, Clamp01(deltaTime * 10)));
    Move_OnUpdate();
}

void GMEntity::Move_UpdateSyncNextPoint(float deltaTime)
{
    if (m_Move_SyncPosList.size() < 2)
        return Move_Finish();
    Move_UpdateRotation(deltaTime);
    Move_Begin();
    if (m_Move_SyncPosList.size() < 2 || !isInUse())
        return;
    const Vector3 target = m_Move_SyncPosList[0], reporter = m_Move_SyncPosList[1], at = localPosition();
    m_Move_TargetPos = target;
    const float distance = glm::distance(target, m_Move_StartPos);
    // Also keeps the division by distance below away from zero.
    if (distance < c_there)
    {
        m_Move_SyncPosList.erase(m_Move_SyncPosList.begin());
        return;
    }
    // It needs as long as the other one.
    const float theirs = glm::distance(target, reporter);
    // The start stays fixed during a leg while the covered distance adds up. With 6 to go against
    // their 3 at speed 4, it moves at 8, and both take 0.75 seconds. If the reporter already
    // stands on the target, the whole distance is covered at once.
    tempMoveDis += theirs > 0 ? distance * moveSpeed / theirs * deltaTime : distance;
    const float share = tempMoveDis / distance;
    Vector3 next = Lerp(m_Move_StartPos, target, share);
    const std::optional<float> floor = Move_GroundAt({next.x, at.y, next.z}, Ground::floor());
    if (!useAxisYMove)
        next.y = floor.value_or(at.y);
    if (share >= 1)
    {
        m_Move_StartPos = next;
        m_Move_StartTime = Clock::gameTime();
        m_Move_SyncPosList.erase(m_Move_SyncPosList.begin());
        if (!floor && at.y <= 0)
            return WarnNoFloor(next);
    }
    SetPosition(next);
    // Height is left out, so a step straight up or down does not change the facing.
    if (const Vector3 step(next.x - at.x, 0, next.z - at.z); !IsNone(step))
        FaceAlong(step);
    Move_OnUpdate();
}
