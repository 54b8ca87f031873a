#include "client/world/movement/StickMover.h"

using namespace RirUdero;

bool StickMover::IsHeard(EntityMovement& movement, float h, float v, bool isInput)
{
    movement.stick.Yield();
    movement.UpdateDirection(h, v);
    if (movement.isInJump() || (!isInput && movement.moveMode() == MoveMode::PATH))
        return false;
    if (!isInput && movement.moveing())
        movement.turn.Move_StopRotaction(); // now, since a script may give the next one before the step
    return true;
}

bool StickMover::Steer()
{
    if (!IsNone(direction))
    {
        movement.Begin();
        return isAtWork();
    }
    movement.Arrive();
    return false;
}
