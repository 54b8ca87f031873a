// Movement by the stick on the ground.

#include "client/world/movement/StickMover.h"
#include "client/world/queries/Ground.h"
#include "engine/objects/RegisterPart.h"

using namespace RirUdero;

EXTEND(GMEntity)
{
    using M = EntityMovement;
    Through<&GMEntity::movement> movement(c);
    c.Static<&M::wallJumMinDistance>("wallJumMinDistance");
    c.Static<&M::onHighJump>("onHighJump");
    movement.Operation<&M::Move_HV>("Move_HV", {0.0});
}

namespace
{
class WalkMover final : public MoverFor<MoveMode::HV, StickMover>
{
public:
    using MoverFor::MoverFor;

    void Step(float deltaTime) override;
    bool Report(bool isStop) const override;

private:
    void LookForEdge() const;

    bool m_isOnItsWay = false; ///< the first step is done
};
} // namespace

void EntityMovement::Move_HV(float h, float v, float)
{
    if (StickMover::IsHeard(*this, h, v, h != 0 || v != 0))
        Order<WalkMover>().direction = stick.ConverstDirection(h, v);
}

void WalkMover::Step(float deltaTime)
{
    if (!Steer())
        return;
    m_isOnItsWay = true;
    EntityTurn& turn = movement.turn;
    const Vector3 way = Vector3(direction.x, 0, direction.z) * (deltaTime * entity.moveSpeed);
    const auto looksForEdge = [this]
    {
        if (isAtWork())
            LookForEdge();
        return isAtWork();
    };
    if (!movement.Walk(turn.isTooSteep() ? c_zero : way, Ground::all(), looksForEdge) || !isAtWork())
        return; // at the edge of the world, or a listener has ended it
    turn.AimAlong(way);
    movement.OnUpdate();
}

/// Raises an event for an edge ahead that is too high to step down.
void WalkMover::LookForEdge() const
{
    constexpr float c_ahead = 0.2f;
    const EntitySurroundings& around = movement.surroundings;
    if (!EntityMovement::onHighJump || around.useAxisYMove || around.curEnvstate == StateType::SWIM)
        return;
    const Vector3 at = entity.worldPosition();
    const std::optional<float> ground = Ground::HeightBelow(at + direction * c_ahead);
    if (ground && at.y - *ground > EntityMovement::wallJumMinDistance)
        EntityMovement::onHighJump.Raise(entity.entityId(), direction);
}

bool WalkMover::Report(bool isStop) const
{
    if (!m_isOnItsWay && isAtWork())
        movement.turn.AimAlong(direction); // others predict the way by the first report
    movement.reports.Move_SendCurDirAndPos2Server(isStop);
    return true;
}
