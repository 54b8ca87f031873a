#pragma once

#include "engine/objects/Ref.h"

class XAvatarHeadLook;

namespace RirUdero
{

/// Whether an entity looks at the player who is near.
struct HeadLook
{
protected:
    bool m_isUseHeadLook = false;
    Ref<XAvatarHeadLook> m_headLook;
};

} // namespace RirUdero
