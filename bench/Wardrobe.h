/*
 * Builds character parts in code and puts them into the asset cache under names ending in
 * ".prefab". Make sets up the AssetManager first, then lets Template register each skeleton and
 * skin before its children are added. Together they hold 2 * (80 + 6) + 12 * (1 + 80) = 1144 child
 * objects, which sets the scale of what a benchmark copies or merges.
 */
#pragma once

#include "client/assets/AssetCache.h"
#include "client/assets/AssetManager.h"
#include "client/assets/DefaultAssetLoaderOptions.h"
#include "engine/rendering/renderers/SkinnedMeshRenderer.h"

/// Two skeletons and twelve skins for them, loaded already: there are no bundles here.
namespace Wardrobe
{
constexpr int c_bones = 80;

inline Ref<SceneObject> Template(const std::string& name)
{
    const Ref<SceneObject> made = SceneObject::MakeTemplate(name);
    AssetManagement::AssetCache::AddRawObject(nullptr, made, name + ".prefab"); // in use by someone else, too
    return made;
}

inline SceneObject* Add(SceneObject* to, const std::string& name)
{
    // The template made here is only a source to copy from; the name is set on the copy, so that
    // it is exactly the one asked for.
    auto* child = Instantiate(SceneObject::MakeTemplate(name).get(), to->transform());
    child->setName(name);
    return child;
}

// Skeletons and skins get the same bone names, "Bip001 Bone0" to "Bip001 Bone79", so a skin's
// bones have namesakes in either skeleton.
inline void AddBones(SceneObject* to)
{
    for (int i = 0; i < c_bones; ++i)
        Add(to, "Bip001 Bone" + std::to_string(i));
}

inline Ref<Mesh> Triangle()
{
    auto mesh = New<Mesh>();
    mesh->setVertices({{0, 0, 0}, {0, 2, 0}, {1, 0, 0}});
    mesh->setTriangles({0, 1, 2});
    return mesh;
}

/// man_tpose, woman_tpose and skin0 to skin11. The templates last as long as what is given.
inline std::vector<Ref<SceneObject>> Make()
{
    AssetManagement::AssetManager::Instance()->Initialize(New<AssetManagement::DefaultAssetLoaderOptions>());
    std::vector<Ref<SceneObject>> templates;
    for (const char* name : {"man_tpose", "woman_tpose"})
    {
        SceneObject* skeleton = templates.emplace_back(Template(name));
        AddBones(skeleton);
        for (const char* slot :
             {"skin_body", "skin_hair", "skin_face", "skin_hand", "skin_leg", "skin_armor"})
            Add(skeleton, slot);
    }
    // All twelve skins share this mesh, while each gets a material of its own.
    const Ref<Mesh> mesh = Triangle();
    for (int i = 0; i < 12; ++i)
    {
        SceneObject* skin = templates.emplace_back(Template("skin" + std::to_string(i)));
        auto* renderer = skin->AddComponent<SkinnedMeshRenderer>();
        renderer->setSharedMesh(mesh);
        renderer->setSharedMaterials({New<Material>()});
        AddBones(Add(skin, "bones"));
    }
    return templates;
}
} // namespace Wardrobe
