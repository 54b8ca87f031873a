#pragma once

#include "engine/objects/Ref.h"

#include <cstdint>

class MeshRendererOutline;

namespace RirUdero
{

/// State of an entity's body.
struct Appearance
{
    float skinLeaveClearTime = -1; ///< seconds after which a hidden body drops its models; 0 and less: never
    float skinLeaveTime = 0;       ///< game time at which the body was hidden; 0 for none
    bool colliderInitialized = false;   ///< the collider has the body's size
    bool onCreateEventCall = false;     ///< a note of the scripts; `onCreateEvent` calls them
    bool onPartChangeEventCall = false; ///< the same for `onPartChangeEvent`

protected:
    bool m_skinInitialized = false;
    std::int64_t m_skinInitFrameCount = 0;
    Ref<MeshRendererOutline> m_outline;
};

} // namespace RirUdero
