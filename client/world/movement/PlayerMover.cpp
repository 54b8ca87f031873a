// Movement of another player by stick reports: each report predicts the position until the next one.

#include "client/world/movement/Mover.h"
#include "client/world/queries/Ground.h"
#include "engine/objects/Clock.h"
#include "engine/objects/RegisterPart.h"

using namespace RirUdero;

// Follows a place that is extrapolated from the last report along the reported facing, and
// corrects towards it by small changes of direction and pace instead of going there directly.
// Reports only store their data in the mover, and `Step` does the moving until a stop report or
// the timeout ends it. A stop far from the entity is handed over to the trail of server positions,
// which walks the rest.
EXTEND(GMEntity)
{
    c.Static<&EntityMovement::moveTimeOut>("moveTimeOut");
    Through<&GMEntity::movement> movement(c);
    movement.Operation<&EntityMovement::Move_SyncSrvPointTagPlayer>("Move_SyncSrvPointTagPlayer");
}

namespace
{
class PlayerMover final : public MoverFor<MoveMode::SYNC_TAGPLAYER>
{
public:
    using MoverFor::MoverFor;

    void Take(Vector3 angles, Vector3 place, bool isStop);
    void Step(float deltaTime) override;

private:
    bool m_isLed = false; ///< a report is valid
    Vector3 m_facing{0};
    Vector3 m_place{0};
    double m_time = 0; ///< of the last report
};

float AngleBetween(Vector3 a, Vector3 b)
{
    // Expects vectors of length 1 and returns degrees. The clamp is needed because rounding can
    // push the product just above 1, where `acos` gives no number. A missing direction counts as
    // no angle.
    return IsNone(a) || IsNone(b) ? 0 : glm::degrees(std::acos(std::clamp(glm::dot(a, b), -1.0f, 1.0f)));
}

/// Returns a factor for the speed towards the predicted position.
float PaceTowards(bool isBehind, float away)
{
    // The predicted place is behind, so the entity slows down to let it catch up: 3 away gives
    // 0.92. In the other case below, 3 away gives 1.1.
    if (isBehind)
        return away < 2 ? 0.95f : away < 5 ? 0.92f : away < 6 ? 0.9f : 1;
    return away < 2 ? 1.05f : away < 4 ? 1.1f : away < 6 ? 1.2f : 1;
}
} // namespace

void EntityMovement::Move_SyncSrvPointTagPlayer(float dirx, float diry, float dirz, float x, float y, float z,
                                                bool isStop)
{
    const Vector3 place(x, z, y), angles(dirx, dirz, diry);
    if (!IsPlace(place) || !IsPlace(angles))
        return;
    const bool isThere = glm::distance(m_entity.localPosition(), place) <= 1;
    if (isStop && isThere && !m_mover && m_stopYaw == angles.y)
        return; // repeated; scripts may have turned the entity since
    // Ordered even for a stop: it replaces a running `TrailMover`, whose `End` drops the old
    // positions, so the walk to the stop place starts with an empty trail.
    Order<PlayerMover>().Take(angles, place, isStop);
    if (isStop && !isThere)
        Move_SyncSrvPoint(x, y, z);
    // Set after `Move_SyncSrvPoint`, which resets it.
    m_stopYaw = isStop ? std::optional(angles.y) : std::nullopt;
    if (isStop)
        turn.Move_StopRotaction();
}

void PlayerMover::Take(Vector3 angles, Vector3 place, bool isStop)
{
    m_isLed = !isStop;
    m_facing = FromEuler(angles) * c_forward;
    m_place = place;
    m_time = Clock::gameTime();
}

void PlayerMover::Step(float deltaTime)
{
    constexpr float c_tooFar = 5;
    if (!m_isLed)
        return movement.Arrive();
    movement.Begin();
    // A listener may have passed a stop report to this same mover, which then is still at work but
    // no longer led.
    if (!isAtWork() || !m_isLed)
        return;
    const auto elapsed = static_cast<float>(Clock::gameTime() - m_time);
    m_isLed = elapsed <= EntityMovement::moveTimeOut; // otherwise this step is the last one
    const bool keepsHeight = movement.surroundings.useAxisYMove;
    // Characters on the ground may look up and down, but never go there.
    const Vector3 ahead = keepsHeight ? m_facing : Normalized(Vector3(m_facing.x, 0, m_facing.z));
    const Vector3 at = entity.localPosition();
    // At speed 4, half a second after the report, this is 2 ahead of the reported place.
    const Vector3 expected = m_place + ahead * (entity.moveSpeed * elapsed);
    const float away = glm::distance(expected, at);
    // Too far to catch up by walking, so the entity is moved at once. On the ground this needs a
    // floor below the expected place; without one, it goes on walking towards it.
    if (away > c_tooFar)
        if (const auto floor = Ground::Below(expected); floor || keepsHeight)
        {
            entity.SetPosition(expected.x, keepsHeight ? expected.y : floor->point.y, expected.z);
            if (!IsNone(ahead))
                entity.transform()->setLocalRotation(LookRotation(ahead));
            return;
        }
    if (!m_isLed)
        return;
    // Aims 5 beyond the expected place, so that the entity bends towards the line of movement and
    // doesn't turn round when it is slightly ahead.
    Vector3 along = Normalized(expected + ahead * 5.0f - at);
    // Larger corrections are softened: at 20 degrees the direction moves a fifth of the way from
    // `ahead` to `along`, at 50 half of it.
    if (const float turn = AngleBetween(ahead, along); turn > 5)
        along = Lerp(ahead, along, turn / 100);
    const bool isBehind = AngleBetween(ahead, Normalized(expected - at)) > 90;
    const float speed = entity.moveSpeed * 0.98f * PaceTowards(isBehind, away);
    const Vector3 way = along * (speed * deltaTime), level(way.x, 0, way.z);
    // `Walk` moves the entity itself, while those that keep their height are only checked for a
    // floor here and moved by `Shift` below.
    if (keepsHeight ? !movement.turn.HeightAt(at + level, Ground::floor())
                    : !movement.Walk(level, Ground::floor(), [this] { return isAtWork(); }))
        return WarnNoFloor(at + way);
    if (keepsHeight)
        movement.Shift(way);
    if (!isAtWork())
        return;
    Transform& body = *entity.transform();
    // Turns by a share of the remaining angle, a fifth at 0.02 seconds, and completely in steps of
    // 0.1 seconds or more.
    body.setLocalRotation(glm::slerp(body.localRotation(),
                                     movement.turn.OnGround(along, movement.turn.normal()),
                                     Clamp01(deltaTime * 10)));
    movement.OnUpdate();
}
