// Movement by the stick in water and air.

#include "client/core/VirtualInputManager.h"
#include "client/world/movement/StickMover.h"
#include "client/world/queries/Ground.h"
#include "engine/objects/RegisterPart.h"

using namespace RirUdero;

// Turns stick input with a vertical part into a direction, which `Step` uses to shift and turn the
// entity. Only entities that use the y axis are shifted here; others are just turned. While
// flying, going down close to ground or water is held back, and scripts are told so that they can
// decide about landing.
EXTEND(GMEntity)
{
    using M = EntityMovement;
    Through<&GMEntity::movement> movement(c);
    movement.Operation<&M::Move_HVZ>("Move_HVZ");
    movement.Operation<&M::Move_UpdateVHZ>("Move_UpdateVHZ");
}

namespace
{
class SwimMover final : public MoverFor<MoveMode::HVZ, StickMover>
{
public:
    using MoverFor::MoverFor;

    void Step(float deltaTime) override;
    void End() override { movement.turn.moveMoveingUD = false; }

private:
    void HoverAbove(float ground, Vector3& way);
};
} // namespace

void EntityMovement::Move_HVZ(float h, float v, float z)
{
    if (!StickMover::IsHeard(*this, h, v, h != 0 || v != 0 || z != 0))
        return;
    Order<SwimMover>().direction = stick.ConverstDirectionZ(h, v, z);
    // Set after `Order`, since a finished `SwimMover` that gets replaced clears the flag in its
    // `End`.
    turn.moveMoveingUD = z != 0;
}

void EntityMovement::Move_UpdateVHZ(float deltaTime)
{
    // Scripts can drive turn and step themselves with this, but only while this mover is in
    // charge.
    SwimMover* mover = At<SwimMover>();
    if (!mover)
        return;
    turn.Update(deltaTime);
    mover->Step(deltaTime);
}

void SwimMover::Step(float deltaTime)
{
    if (!Steer())
        return;
    const EntitySurroundings& around = movement.surroundings;
    EntityTurn& turn = movement.turn;
    Vector3 way = direction * (deltaTime * entity.moveSpeed);
    // The body tilts with the direction unless the stick's vertical part is in use or the entity
    // dives. In those cases it stays level.
    const bool pitches =
        around.useAxisYMove && !turn.moveMoveingUD && around.curEnvstate != StateType::DIVING;
    const Vector3 facing(way.x, pitches ? way.y : 0, way.z);
    if (around.useAxisYMove)
    {
        const Vector3 next = entity.localPosition() + way;
        if (around.curEnvstate == StateType::FLY)
            if (const auto ground = Ground::Below(next, Ground::floorAndWater()))
                HoverAbove(ground->point.y, way);
        // Listeners of the height event may have given another command, and the shift would then
        // disturb it.
        if (!isAtWork())
            return;
        movement.Shift(way);
        if (!isAtWork())
            return;
    }
    // Straight up or down leaves no direction to look in.
    if (IsNone(facing))
        turn.Settle();
    else
        turn.Aim(LookRotation(facing));
    movement.OnUpdate();
}

/// Keeps the entity above the ground, and lets the scripts decide whether it lands.
void SwimMover::HoverAbove(float ground, Vector3& way)
{
    using Around = EntitySurroundings;
    bool& hasTold = movement.surroundings.isMinFly;
    const float above = entity.localPosition().y - ground;
    // With `upFloorDis` at 2, descending is stopped at heights between 0 and 3 above the ground.
    // Anywhere else, or when not descending, the next approach is reported anew.
    if (!(way.y < 0 && above > 0 && above < Around::upFloorDis + 1))
    {
        hasTold = false;
        return;
    }
    way.y = 0;
    const bool wantsDown = VirtualInputManager::GetAxisVectorZ() < 0;
    if (wantsDown)
        hasTold = false;
    // Raised once for each approach, but again in each step while the axis points down, since that
    // clears the flag first. Without listeners the flag stays false, so one added later is still
    // told.
    if (Around::onMinFlyHeightEvent && !std::exchange(hasTold, true))
        Around::onMinFlyHeightEvent.Raise(entity.entityId(), wantsDown);
}
