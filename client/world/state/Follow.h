/*
 * Keeps the state for trailing an entity; code outside derived types reaches only the speed and
 * safe distance.
 */
#pragma once

#include "engine/objects/Math.h"

namespace RirUdero
{

/// Whom an entity trails.
struct Follow
{
    float m_MoveFollow_Speed = 0;
    float m_FollowSafeDis = -1;

protected:
    std::int32_t m_FollowEntityId = -1;
    float m_FollowMoveCurrentTime = 0;
    float m_FollowMoveMixDis = 5;
    float m_FollowMoveMaxDis = 18;
    bool m_FollowUseFloorHeight = true;
    // Double, because a float loses small steps at large times.
    double m_followMoveStartTime = 0;
    bool isLerping = false;
};

} // namespace RirUdero
