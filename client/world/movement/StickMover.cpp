#include "client/world/movement/StickMover.h"

using namespace RirUdero;

bool StickMover::IsHeard(EntityMovement& movement, float h, float v, bool isInput)
{
    movement.UpdateDirection(h, v);
    return !movement.isInJump() && (isInput || movement.moveMode() != MoveMode::PATH);
}

bool StickMover::Steer(float deltaTime, bool leans)
{
    EntityTurn& turn = movement.turn;
    turn.Update(deltaTime);
    if (!IsNone(direction))
    {
        movement.Begin();
        return isAtWork();
    }
    if (!movement.moveing())
        return false;
    movement.Finish();
    if (movement.mover() || !entity.isInUse()) // a listener has given another command
        return false;
    turn.Settle(leans);
    turn.Update(deltaTime);
    return false;
}
