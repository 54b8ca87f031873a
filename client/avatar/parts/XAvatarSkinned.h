#pragma once

#include "client/avatar/parts/XAvatarBoneData.h"
#include "engine/objects/Component.h"

/// On the template of a skin: says which bones it follows.
class XAvatarSkinned : public Component
{
    REGISTERED(XAvatarSkinned)

public:
    XAvatarBoneData* xAvatarBoneData() const { return m_XAvatarBoneData; }

private:
    Ref<XAvatarBoneData> m_XAvatarBoneData;
};
