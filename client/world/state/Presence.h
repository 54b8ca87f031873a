#pragma once

#include "engine/objects/Type.h"

namespace RirUdero
{

/// Who an entity is in the world, whether it is seen, and how near it hears the player.
struct Presence
{
    std::int32_t visiblePriority = 0;    ///< against the limit of its type; -1 does not count
    std::int32_t visibleHUDPriority = 0; ///< likewise, for its head display
    bool cullingGroupEnabled = true;
    float cullingRadius = 0;
    bool autoSyncBodyHotRadius = false; ///< the first one follows the body's size

protected:
    std::int32_t m_entityId = -1;
    std::int32_t m_entityType = -1;
    std::int32_t m_visibleTag = 0;
    float m_VolumeRadius = 0;
    bool m_cullingVisible = false;
    std::int32_t m_cullingLod = -1;
    std::vector<float> m_hotRadius;
};

} // namespace RirUdero
