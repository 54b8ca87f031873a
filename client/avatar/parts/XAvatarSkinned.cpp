/*
 * Registers the skin component, with its bone data as field and as property.
 */
#include "client/avatar/parts/XAvatarSkinned.h"

#include "engine/objects/Register.h"

REGISTER(XAvatarSkinned, Component)
{
    c.Field<&XAvatarSkinned::m_XAvatarBoneData>("m_XAvatarBoneData", Marks::Content);
    c.Property<&XAvatarSkinned::xAvatarBoneData>("xAvatarBoneData");
}
