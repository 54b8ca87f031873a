// Ways through points: given by scripts, by the server or by the navigation mesh.

#include "client/fight/agents/EtMoveAgent.h"
#include "client/fight/tick/SceneUtil.h"
#include "engine/physics/NavMesh.h"

using namespace VIrad::Scene;

namespace
{
// Distances below this count as arrived, which also keeps the divisions by a distance away from
// zero.
constexpr float c_near = 1e-5f;

/// False for positions so far away that the distance overflows.
bool IsPlace(Vector3 place)
{
    // A coordinate of 1e20 squares to 1e40, beyond the range of a float, and is refused. Infinity
    // and NaN fail likewise.
    return std::isfinite(glm::dot(place, place));
}

/// Height of the uppermost ground; 0 without any.
float HeightAt(Vector3 place, bool withHoles = false)
{
    return SceneUtil::GetTerrainHeight(place.x, place.z, !withHoles);
}
} // namespace

// The point list must not be empty. Directions may be missing, as only player points bring them.
void EtMoveAgent::DropPoint()
{
    m_syncList.erase(m_syncList.begin());
    if (!m_synDirList.empty())
        m_synDirList.erase(m_synDirList.begin());
}

// Straight movement

void EtMoveAgent::PathPointMove(const std::vector<Vector3>& points)
{
    m_mode = MoveMode::PATH_POINT;
    // Points are added behind those still waiting, so repeated calls extend the path. If nothing
    // is left to walk, the move begins all the same and ends at the next step.
    for (const Vector3 point : points)
        if (IsPlace(point))
            m_syncList.push_back(point);
    StartMove();
}

void EtMoveAgent::StepAlong(float deltaTime)
{
    if (m_syncList.empty())
        return MoveFinish(true);
    // Distances are measured on the level, since the height comes from the ground and not from the
    // point.
    const Vector3 place = transform()->position(), to = Level(m_syncList.front()), way = to - Level(place);
    const float left = glm::length(way), step = m_moveSpeed * deltaTime;
    FaceToTarget(to, 10);
    // The last step lands exactly on the point instead of beyond it. At speed 7 and 0.02 s a step
    // is 0.14, so a point 0.1 away is reached at once. The second test avoids dividing by zero
    // when the step is 0 too.
    Vector3 next = left < step || left < c_near ? to : Level(place) + way / left * step;
    next.y = HeightAt(next);
    MoveTo(next);
    if (glm::distance(Level(next), to) < c_near)
        m_syncList.erase(m_syncList.begin());
}

// Points from the server

void EtMoveAgent::SyncPointMove(Vector3 pos, Vector3 dir, bool isPlayer, bool isFinal)
{
    if (!IsPlace(pos) || !IsPlace(dir))
        return;
    m_mode = !isPlayer ? MoveMode::SYNC_POINT_Other
             : isFinal ? MoveMode::SYNC_POINT_PLAYER_Final
                       : MoveMode::SYNC_POINT_PLAYER;
    if (isPlayer)
    {
        // Brings both lists to the same length before adding: with two points waiting and no
        // directions, dir is filled in twice, and the third entry then belongs to the new point.
        m_synDirList.resize(m_syncList.size(), dir); // earlier points had no direction
        m_synDirList.push_back(dir);
    }
    m_syncList.push_back(pos);
    mtargetPos = pos;
    m_isMoveing = false; // scripts are notified of each point
    StartMove();
}

void EtMoveAgent::SyncPlayer(Vector3 pos, Vector3 dir, bool isFinal)
{
    // Checked before ResetMove, as a bad point would otherwise throw away the good ones still
    // waiting.
    if (!IsPlace(pos) || !IsPlace(dir))
        return;
    ResetMove();
    SyncPointMove(pos, dir, true, isFinal);
}

/// Players who fall behind run.
float EtMoveAgent::SpeedFor(float distance, float deltaTime)
{
    struct Haste
    {
        float beyond, factor;
    };
    // Ordered from far to near, and the first match wins. At 4.5 the factor is 1.6, so a speed of
    // 7 becomes 11.2; up to 2 it stays 7.
    constexpr Haste c_hastes[] = {{7, 2.5f}, {6, 2}, {5, 2.8f}, {4, 1.6f}, {3, 1.4f}, {2, 1.2f}};
    if (!IsPlayerMode())
        return m_moveSpeed;
    float wanted = m_moveSpeed;
    for (const Haste& haste : c_hastes)
        if (distance > haste.beyond)
        {
            wanted *= haste.factor;
            break;
        }
    // Zero means not used since Reset. Afterwards the eased speed carries over from point to
    // point.
    if (LerpSpeed == 0)
        LerpSpeed = m_moveSpeed;
    const float least = std::min(wanted, LerpSpeed), most = std::max(wanted, LerpSpeed);
    // The further apart the two speeds are, the smaller the fraction. From 7 toward 11.2 the ratio
    // is 0.625, and a frame of 0.02 s gives about 7.026. The check avoids dividing by zero.
    if (most > 0)
        LerpSpeed = Lerp(LerpSpeed, wanted, 0.5f * (least / most) * deltaTime);
    return LerpSpeed;
}

bool EtMoveAgent::StepToPoint(float deltaTime)
{
    constexpr float c_passed = 45, c_snapPlayer = 13, c_snapOther = 15, c_climb = 2;
    m_mapEdge = false;
    if (m_syncList.empty())
    {
        // Only a player whose last point was not final waits for more and stays in motion. For the
        // other modes an empty list is the end.
        if (m_mode == MoveMode::SYNC_POINT_PLAYER)
            Forecast();
        else
        {
            RotateFinish();
            MoveFinish(true);
        }
        return false;
    }
    const Vector3 place = transform()->position(), to = Level(m_syncList.front()), way = to - Level(place);
    const float distance = glm::length(way);
    if (distance < c_near)
    {
        DropPoint();
        return false;
    }
    const Vector3 direction = way / distance;
    const Vector3 look = IsPlayerMode() && !m_synDirList.empty() ? Level(m_synDirList.front()) : c_zero;
    // A point counts as passed when its direction is more than 45 degrees off the look that came
    // with it. This needs a lastDir, so the first point after ResetMove is never skipped.
    if (glm::length(lastDir) > c_near && glm::length(look) > c_near &&
        std::abs(SignedAngle(direction, look, c_up)) > c_passed)
    {
        DropPoint(); // it is behind already
        return false;
    }
    // Entities too far behind are put on the point directly: players from 13 on, others from 15.
    // Navigation paths never jump.
    const bool isSnap = IsPlayerMode()                         ? distance >= c_snapPlayer
                        : m_mode == MoveMode::SYNC_POINT_Other ? distance >= c_snapOther
                                                               : false;
    Vector3 step = direction * (SpeedFor(distance, deltaTime) * deltaTime);
    if (XSpeedOffset > 0)
        step.x *= XSpeedOffset;
    const bool isThere = isSnap || glm::length(step) >= distance;
    Vector3 next = isThere ? to : Level(place) + step;
    const float height = HeightAt(next);
    m_mapEdge = height == 0;
    // A point is also given up when there is no ground ahead, as otherwise the entity would try
    // the same step forever.
    if (isThere || m_mapEdge)
        DropPoint();
    if (m_mapEdge)
        return false;
    if (!IsPlayerMode())
        FaceToTarget(to, 10);
    else if (glm::length(look) > c_near)
    {
        FaceToDir(look, 10);
        lastDir = look;
    }
    // HeightAt finds the uppermost ground. A player at height 1 below a bridge at 6 would be
    // lifted onto it, so a rise above 2 keeps the old height, except in a jump to the point.
    const bool isTooHigh = IsPlayerMode() && !isSnap && place.y > 0 && height - place.y > c_climb;
    next.y = isTooHigh ? place.y : height;
    MoveTo(next);
    return true;
}

/// The server is late: a player goes on a little.
void EtMoveAgent::Forecast()
{
    constexpr std::int32_t c_max = 3;
    constexpr float c_ahead = 0.2f, c_wall = 0.5f;
    const Vector3 place = transform()->position();
    lastDir.y = 0;
    // After three made-up points the player stands still but remains in motion until the server
    // sends another one.
    if (++PrePosNum > c_max || SceneUtil::CrashWallEx2(place, lastDir, c_wall))
        return;
    // With a direction of length 1 and speed 7, this is 1.4 ahead.
    const Vector3 next = place + lastDir * (m_moveSpeed * c_ahead);
    if (HeightAt(next, true) == 0)
        return;
    // Added directly, because SyncPointMove would raise OnBeginMove and start the count anew.
    m_syncList.push_back(next);
    m_synDirList.push_back(lastDir);
}

// Paths over the navigation mesh

void EtMoveAgent::NavFindMove(Vector3 pos)
{
    constexpr float c_reach = 50;
    if (!m_object || !IsPlace(pos))
        return;
    NavMeshHit hit;
    // Only when there is no path to the place itself is the nearest spot on the mesh within 50
    // tried.
    if (!NavMesh::CalculatePath(transform()->position(), pos, -1, *m_path) &&
        NavMesh::SamplePosition(pos, hit, c_reach))
        NavMesh::CalculatePath(transform()->position(), hit.position, -1, *m_path);
    NavFindMove(*m_path);
}

void EtMoveAgent::NavFindMove(const NavMeshPath& path)
{
    const std::vector<Vector3> corners = path.corners;
    // Cleared before the path is checked, so an unusable path also discards the old way.
    ClearPoints();
    if (path.status == NavMeshPathStatus::Invalid || corners.empty())
        return;
    m_mode = MoveMode::FIND_NAV;
    mtargetPos = corners.back();
    // The first corner is the start itself. A path of one corner leaves nothing to walk, so no
    // move is started.
    m_syncList.assign(corners.begin() + 1, corners.end());
    if (!m_syncList.empty())
        StartMove();
}

bool EtMoveAgent::FightNavMove(Vector3 tarPos)
{
    if (!m_object || !IsPlace(tarPos))
        return false;
    const Vector3 place = transform()->position();
    bool isFound = NavMesh::CalculatePath(place, tarPos, -1, *m_path);
    if (!isFound)
    {
        NavMeshHit hit;
        // A ray at the entity's own height finds where the mesh ends on the straight way, and the
        // target is pulled back to there. Without a hit the same target is tried once more.
        if (NavMesh::Raycast(place, {tarPos.x, place.y, tarPos.z}, hit))
            tarPos = {hit.position.x, tarPos.y, hit.position.z};
        isFound = NavMesh::CalculatePath(place, tarPos, -1, *m_path);
    }
    mtargetPos = tarPos;
    ClearPoints();
    if (!isFound || m_path->corners.empty())
    {
        // Without a path it goes straight on. The list was cleared above, so this is its only
        // point.
        PathPointMove({tarPos});
        return true;
    }
    m_mode = MoveMode::FIND_NAV_FIGHT;
    m_syncList.assign(m_path->corners.begin() + 1, m_path->corners.end());
    if (m_syncList.empty())
        return false;
    StartMove();
    return true;
}

void EtMoveAgent::NavMoveOffset(Vector3 offset)
{
    // A single push within this call, without a mode or events. Without a controller only the
    // target is cleared.
    if (m_navAgent && IsPlace(offset))
        m_navAgent->Move(offset);
    mtargetPos = c_zero;
}
