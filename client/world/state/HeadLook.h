#pragma once

#include "engine/objects/Ref.h"

class Transform;
class XAvatarHeadLook;

namespace RirUdero
{

/// Whether an entity looks at the player who is near.
struct HeadLook
{
protected:
    bool m_isUseHeadLook = false;
    Ref<XAvatarHeadLook> m_headLook;
    Ref<Transform> m_lookedAt; ///< of the player; scripts may choose another one
};

} // namespace RirUdero
