#pragma once

#include "engine/objects/Ref.h"

#include <cstdint>

class MeshRendererOutline;

namespace RirUdero
{

/// How far an entity's body has come.
struct Appearance
{
    float skinLeaveClearTime = -1;      ///< hidden for so many seconds, it drops its models; 0 and less never
    float skinLeaveTime = 0;            ///< when it was hidden, in game time; 0 does not count
    bool colliderInitialized = false;   ///< it has the size of its body
    bool onCreateEventCall = false;     ///< for the scripts
    bool onPartChangeEventCall = false; ///< for the scripts

protected:
    bool m_skinInitialized = false;
    std::int64_t m_skinInitFrameCount = 0;
    Ref<MeshRendererOutline> m_outline;
};

} // namespace RirUdero
