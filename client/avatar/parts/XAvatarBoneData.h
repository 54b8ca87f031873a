#pragma once

#include "engine/objects/Object.h"

/// The bones that a skin was made for, so that it can be bound to any skeleton that has them.
class XAvatarBoneData : public Asset
{
    REGISTERED(XAvatarBoneData)

public:
    const std::string& rootBoneName() const { return m_RootBoneName; }
    /// In the order in which the mesh numbers them.
    const std::vector<std::string>& boneNames() const { return m_BoneNames; }

private:
    std::string m_RootBoneName;
    std::vector<std::string> m_BoneNames;
};
