#pragma once

#include "engine/objects/Ref.h"

class Transform;
class XAvatarHeadLook;

namespace RirUdero
{

/// State of the rotation of an entity's head towards the player.
struct HeadLook
{
protected:
    bool m_isUseHeadLook = false;
    Ref<XAvatarHeadLook> m_headLook;
    Ref<Transform> m_lookedAt; ///< target in the player's body; scripts may replace it
};

} // namespace RirUdero
