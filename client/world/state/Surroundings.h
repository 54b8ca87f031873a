#pragma once

#include "client/world/state/GMEntityRecords.h"

namespace RirUdero
{

/// Whether an entity walks, swims, dives or flies.
struct Surroundings
{
    StateType curEnvstate = StateType::NORMAL;
    StateType lastEnvstate = StateType::NIL;
    bool isCheck3D = false;
    bool isCheckWater = false;
    bool isCheckFly = false;
    bool flyGoDown = false;
    bool isMinFlyHeight = false; ///< for the scripts
    bool useAxisYMove = false;   ///< swims or flies
    bool move_Special = false;   ///< steers along a fixed direction instead of the camera's

protected:
    bool isMinFly = false;
    bool isCanDiving = false;
    float CDs = 0; ///< since the last change that was told
};

} // namespace RirUdero
