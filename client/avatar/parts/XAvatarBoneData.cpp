#include "client/avatar/parts/XAvatarBoneData.h"

#include "engine/objects/Register.h"

REGISTER(XAvatarBoneData, Asset)
{
    c.Field<&XAvatarBoneData::m_RootBoneName>("m_RootBoneName", Marks::Content);
    c.Field<&XAvatarBoneData::m_BoneNames>("m_BoneNames", Marks::Content);
    c.Property<&XAvatarBoneData::rootBoneName>("rootBoneName");
    c.Property<&XAvatarBoneData::boneNames>("boneNames");
}
