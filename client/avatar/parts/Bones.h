#pragma once

#include "client/core/ObjectPool.h"
#include "engine/rendering/renderers/SkinnedMeshRenderer.h"

// A character's skins, weapons and effects come without bones of their own; they find those of its skeleton by name.

/// The transforms of a model by name.
using BoneMap = std::unordered_map<std::string, Ref<Transform>>;

/// Calls for each component that a model shows, also while the model itself is hidden.
template <class T, class F>
void ForEachShown(const SceneObject& model, F&& visit)
{
    model.ForEachInChildren<T>(true,
                               [&](T& found)
                               {
                                   const Transform* at = found.transform();
                                   while (at != model.transform() && at->sceneObject()->activeSelf())
                                       at = at->parent();
                                   if (at == model.transform())
                                       visit(found);
                               });
}

/// Enters the model's root and what it shows below it, without the "(Clone)" of names. Of equal ones the first counts.
void AddBones(BoneMap& bones, Transform& root, bool withInactive = false);
/// None for an unknown name.
Transform* FindBone(const BoneMap& bones, const std::string& name);

/// Binds a skin to the bones of these names, in the order in which its mesh numbers them. One that the skeleton lacks
/// leaves its place empty, so that only what it moves stays behind. Gives how many there are.
template <class Names>
int BindSkin(SkinnedMeshRenderer& skin, const Names& names, const BoneMap& bones)
{
    int found = 0;
    const PooledList<Ref<Transform>> list; // the names may come from the skin's present bones
    for (const std::string& name : names)
        found += list->emplace_back(FindBone(bones, name)) ? 1 : 0;
    skin.bones.assign(list->begin(), list->end());
    return found;
}

/// Has a renderer draw a skin's shape, bound to the bones that the skin's template lists. Gives how many there are.
int WearSkin(SkinnedMeshRenderer& target, const SceneObject& skin, const SkinnedMeshRenderer& shape,
             const BoneMap& bones);

/// The bone that a node of a bone effect belongs to: "Bip001 Head_boneeff" hangs on "Bip001 Head".
std::string BoneOfEffect(std::string node);
/// Hangs the nodes of a bone effect on their bones, those without a bone on `otherwise`. They keep their local place.
/// Gives them in order.
std::vector<Ref<Transform>> HangOnBones(Transform& effect, const BoneMap& bones, Transform* otherwise);
/// The same for nodes that are known by bone, maybe from an earlier skeleton. Those without a bone come home and hide.
void HangOnBones(const BoneMap& nodes, const BoneMap& bones, Transform& home, std::int32_t layer, bool shown);
