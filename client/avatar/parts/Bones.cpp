/*
 * Binds skins and effects to a skeleton by bone name. AddBones fills a map from the model's tree;
 * WearSkin and HangOnBones then look their bones up in it, so it must be filled first. An unknown
 * name gives null, which leaves a gap in a skin or sends an effect node to the fallback parent.
 */
#include "client/avatar/parts/Bones.h"

#include "client/core/EngineExtension.h"

#include <ranges>

static std::string Without(std::string text, std::string_view part)
{
    for (std::size_t at = text.find(part); at != std::string::npos; at = text.find(part, at))
        text.erase(at, part.size());
    return text;
}

void AddBones(BoneMap& bones, Transform& root, bool withInactive)
{
    constexpr std::string_view c_clone = "(Clone)";
    const std::string& name = root.name();
    if (name.ends_with(c_clone))
        bones.try_emplace(Without(name, c_clone), &root);
    else
        bones.try_emplace(name, &root);
    // An inactive child is skipped with all that is below it, unless withInactive is set.
    for (Transform* child : root.children())
        if (withInactive || child->sceneObject()->activeSelf())
            AddBones(bones, *child, withInactive);
}

Transform* FindBone(const BoneMap& bones, const std::string& name)
{
    const auto at = bones.find(name);
    return at == bones.end() ? nullptr : at->second.get();
}

int WearSkin(SkinnedMeshRenderer& target, const SceneObject& skin, const SkinnedMeshRenderer& shape,
             const BoneMap& bones)
{
    target.setSharedMesh(shape.sharedMesh());
    target.setSharedMaterials(shape.sharedMaterials());
    target.localBounds = shape.localBounds;
    if (shape.rootBone)
        target.rootBone = FindBone(bones, shape.rootBone->name());

    const auto nameOf = [](const Ref<Transform>& bone) -> const std::string&
    {
        static const std::string c_none;
        return bone ? bone->name() : c_none;
    };
    // Without a "bones" node, the names come from the bones the target has now.
    const Transform* list = skin.transform()->Find("bones");
    return list ? BindSkin(target, list->children() | std::views::transform(nameOf), bones)
                : BindSkin(target, target.bones | std::views::transform(nameOf), bones);
}

std::string BoneOfEffect(std::string node)
{
    return Without(std::move(node), "_boneeff");
}

std::vector<Ref<Transform>> HangOnBones(Transform& effect, const BoneMap& bones, Transform* otherwise)
{
    // All nodes are collected before the first one moves, since a new parent changes the tree
    // being searched.
    std::vector<Ref<Transform>> nodes = EngineExtension::FindAllChilds(effect);
    for (const Ref<Transform>& node : nodes)
    {
        Transform* bone = FindBone(bones, BoneOfEffect(node->name()));
        // With neither a bone nor a fallback, the node stays where it is.
        if (Transform* parent = bone ? bone : otherwise)
            EngineExtension::SetParentEx(*node, parent);
    }
    return nodes;
}
