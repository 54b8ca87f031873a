// Movement of another client's character to its next point, so that both clients reach the point at the same time.

#include "client/world/movement/Mover.h"
#include "client/world/queries/Ground.h"
#include "engine/objects/RegisterPart.h"

using namespace RirUdero;

// Stretches or squeezes the remaining way so that it takes as long as the other client's character
// needs for its own. The command stores start, target and the other's distance through `Begin`,
// and each `Step` adds to the distance covered and places the entity at that share of the straight
// line. The step after the last one ends the movement, unless a new point has come by then.
EXTEND(GMEntity)
{
    Through<&GMEntity::movement> movement(c);
    movement.Operation<&EntityMovement::Move_SyncSrvNextPoint>("Move_SyncSrvNextPoint");
}

namespace
{
class NextPointMover final : public MoverFor<MoveMode::SYNC_NEXTPATH>
{
public:
    using MoverFor::MoverFor;

    /// `theirs` is the distance that the other client's character has left.
    void Begin(Vector3 target, float theirs);
    void Step(float deltaTime) override;
    bool turnsInSteps() const override { return true; }
    void Resume() override
    {
        // Starts again from where the entity was put, with the full time for the rest of the way.
        if (m_isLed)
            Begin(m_target, m_theirs);
    }

private:
    bool m_isLed = false; ///< the point is not reached yet
    Vector3 m_from{0};
    Vector3 m_target{0};
    float m_theirs = 0;
    float m_covered = 0;
};
} // namespace

void EntityMovement::Move_SyncSrvNextPoint(float x, float y, float z, float cx, float cy, float cz)
{
    // The command gives the height last, while vectors hold it in y.
    const Vector3 next(x, z, y), now(cx, cz, cy);
    if (IsPlace(next) && IsPlace(now))
        Order<NextPointMover>().Begin(next, glm::distance(next, now));
}

void NextPointMover::Begin(Vector3 target, float theirs)
{
    m_isLed = true;
    m_from = entity.localPosition();
    m_target = target;
    m_theirs = theirs;
    m_covered = 0;
}

void NextPointMover::Step(float deltaTime)
{
    if (!m_isLed)
        return movement.Arrive();
    movement.Begin();
    if (!isAtWork())
        return;
    const Vector3 at = entity.localPosition();
    const float distance = glm::distance(m_target, m_from);
    // This is the length of the whole way, not of what is left, so the check also keeps the
    // divisions below from a zero length.
    if (distance < c_there)
    {
        m_isLed = false;
        return;
    }
    // The way takes `m_theirs / moveSpeed` seconds whatever its length. With 6 to go, 3 for the
    // other and a speed of 2, the entity covers 4 per second and needs 1.5 seconds, just as the
    // other does. When the other is there already, the whole way is covered at once.
    m_covered += m_theirs > 0 ? distance * entity.moveSpeed / m_theirs * deltaTime : distance;
    const float share = m_covered / distance;
    Vector3 next = Lerp(m_from, m_target, share);
    const std::optional<float> floor = movement.turn.HeightAt({next.x, at.y, next.z}, Ground::floor());
    if (!movement.surroundings.useAxisYMove)
        next.y = floor.value_or(at.y);
    if (share >= 1)
    {
        // Cleared before `OnUpdate`, so that a listener's command for a further point stays in
        // force.
        m_isLed = false;
        if (!floor && at.y <= 0)
            return WarnNoFloor(next);
    }
    movement.Place(next);
    // A step without horizontal part has no direction to aim at, so the body keeps its aim.
    if (const Vector3 step(next.x - at.x, 0, next.z - at.z); !IsNone(step))
        movement.turn.AimAlong(step);
    movement.OnUpdate();
}
