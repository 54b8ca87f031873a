#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Math.h"

namespace RirUdero
{

/// How the stick on the screen and the keys steer an entity.
struct Steering
{
    using JoystickVeto = Callback<bool, float, float>;

    bool joystickEnabled = false;
    JoystickVeto onJoystickEvent; ///< false stops the input
    bool moveDirLimit = false;
    Vector2 moveDirH{0}; ///< the least and the most that the stick gives
    Vector2 moveDirV{0};

protected:
    Vector3 m_JoystickLastValue{0};
    Vector3 m_JoysticCurrentValue{0};
};

} // namespace RirUdero
