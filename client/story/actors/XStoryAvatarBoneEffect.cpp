/*
 * Hangs an effect's children on a character's bones and switches them along with the effect, since
 * those on bones are no longer below it.
 */
#include "client/story/actors/XStoryAvatarBoneEffect.h"

#include "client/core/EngineExtension.h"
#include "engine/objects/Register.h"

REGISTER(XStoryAvatarBoneEffect, Component)
{
    c.Operation<&XStoryAvatarBoneEffect::AttachBone>("AttachBone");
    c.Operation<[](XStoryAvatarBoneEffect&, Transform& t, std::int32_t layer, bool allChild)
                { EngineExtension::SetLayer(t, layer, allChild); }>("SetLayer", {false});
}

void XStoryAvatarBoneEffect::AttachBone(const BoneMap& bones, std::int32_t layer)
{
    // Listed once, while the children are still below the effect; the next skeleton gets the same
    // list. Of two children for one bone the first is kept.
    if (m_BoneEffects.empty())
        for (const Ref<Transform>& child : EngineExtension::FindAllChilds(*transform()))
            m_BoneEffects.try_emplace(BoneOfEffect(child->name()), child);
    HangOnBones(m_BoneEffects, bones, *transform(), layer, isActiveAndEnabled());
}

void XStoryAvatarBoneEffect::ShowParts(bool shown)
{
    for (const auto& [bone, node] : m_BoneEffects)
        if (node && node->parent() != transform())
            node->sceneObject()->SetActive(shown);
}
