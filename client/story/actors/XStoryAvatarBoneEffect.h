#pragma once

#include "client/avatar/parts/Bones.h"
#include "engine/objects/Component.h"

/// An effect whose children follow the bones after which they are called. Those without a bone stay hidden.
class XStoryAvatarBoneEffect : public Component
{
    REGISTERED(XStoryAvatarBoneEffect)

public:
    void AttachBone(const BoneMap& bones, std::int32_t layer);

protected:
    void OnDestroy() override { m_BoneEffects.clear(); }

private:
    BoneMap m_BoneEffects; ///< the children, by bone
};
