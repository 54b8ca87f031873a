#pragma once

#include "engine/objects/Type.h"

namespace RirUdero
{

/// Identity, visibility and hot radii of an entity.
struct Presence
{
    std::int32_t visiblePriority = 0;    ///< priority within the limit of the entity's type; -1 for no limit
    std::int32_t visibleHUDPriority = 0; ///< the same for the head display
    bool cullingGroupEnabled = true;
    float cullingRadius = 0;
    bool autoSyncBodyHotRadius = false; ///< the first radius follows the body's size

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
