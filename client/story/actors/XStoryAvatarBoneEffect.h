#pragma once

#include "client/avatar/parts/Bones.h"
#include "engine/objects/Component.h"

/// An effect whose children follow the bones after which they are called. Those without a bone stay hidden, and all of
/// them while the effect is off.
class XStoryAvatarBoneEffect : public Component
{
    REGISTERED(XStoryAvatarBoneEffect)

public:
    void AttachBone(const BoneMap& bones, std::int32_t layer);

protected:
    void OnEnable() override { ShowParts(true); }
    void OnDisable() override { ShowParts(false); }
    void OnDestroy() override { m_BoneEffects.clear(); }

private:
    void ShowParts(bool shown);

    BoneMap m_BoneEffects; ///< the children, by bone
};
