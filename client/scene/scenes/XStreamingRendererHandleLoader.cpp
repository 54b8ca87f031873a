// Applies loaded meshes and materials to a renderer of a streamed scene.

#include "client/scene/scenes/XStreamingLoader.h"
#include "engine/io/Text.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "engine/rendering/renderers/SkinnedMeshRenderer.h"

using ReferenceInfo = XStreamingRendererHandle::ReferenceInfo;
using Streamed = XStreamingLoader::XStreamingRendererHandleLoader;

REGISTER(XStreamingLoader::XStreamingRendererHandleLoader, Counted)
{
    c.Field<&Streamed::m_handle>("handle");
    c.Field<&Streamed::renderer>("renderer");
    c.Field<&Streamed::GroupIdList>("GroupIdList");
    c.Field<&Streamed::MeshLoadingCount>("MeshLoadingCount");
    c.Field<&Streamed::MaterialLoadingCount>("MaterialLoadingCount");
    c.Field<&Streamed::m_isDone>("m_isDone");
    c.Field<&Streamed::needCheckVisiable>("needCheckVisiable");
    c.Field<&Streamed::waitingVisiable>("waitingVisiable");
    c.Field<&Streamed::mesh_group_asset_name>("mesh_group_asset_name");
    c.Field<&Streamed::material_group_asset_names>("material_group_asset_names");
}

namespace
{
/// Returns true for ground and water, which must never be missing.
bool IsGround(const std::string& name)
{
    // Works on a lower-case copy, so that "Terrain_01" matches "terrain". The letters are taken as
    // unsigned because `std::tolower` is undefined for negative values other than EOF.
    std::string lower = name;
    std::ranges::transform(lower, lower.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return std::ranges::any_of(std::array{"terrain", "dixing", "water"},
                               [&](const char* part) { return lower.find(part) != std::string::npos; });
}

/// Returns null, and logs an error, when the group has no such entry.
template <class Groups, class Entries>
auto Find(const Groups& groups, const ReferenceInfo& place, Entries entries,
          const XStreamingRendererHandle& handle)
{
    // Callers pass only places that `IsNullOrEmpty` has ruled out as empty, so the index is not
    // negative when it is converted to an unsigned type.
    const auto group = groups.find(place.referenceGroupId);
    const auto index = static_cast<std::size_t>(place.referenceIndex);
    if (group != groups.end() && group->second && index < ((*group->second).*entries).size())
        return ((*group->second).*entries)[index];
    Log::Error(Format("{0}: there is no entry {1} in group {2}", handle.name(), place.referenceIndex,
                      place.referenceGroupId));
    // `decltype` does not evaluate its operand, so naming `group` is allowed here even when it is
    // the end of the map.
    return std::remove_cvref_t<decltype(((*group->second).*entries)[index])>();
}
} // namespace

// Collects the keys of the groups that the renderer needs and counts them by type. A skinned
// renderer is preferred, and a plain one is looked up only without it. A handle with no valid
// reference ends up with an empty list and both counts at zero.
Streamed::XStreamingRendererHandleLoader(XStreamingRendererHandle& handle, Vector3 referencePoint)
    : m_handle(&handle)
    , renderer(handle.GetComponent<SkinnedMeshRenderer>())
    , needCheckVisiable(!IsGround(handle.name()))
    , m_filter(handle.GetComponent<MeshFilter>())
    , m_distance(glm::distance(handle.transform()->position(), referencePoint))
{
    if (!renderer)
        renderer = handle.GetComponent<MeshRenderer>();
    if (!ReferenceInfo::IsNullOrEmpty(handle.meshId))
    {
        // The key joins type and group id in one number: mesh group 12 becomes 1012, material
        // group 12 becomes 2012. Ids must stay below 1000, since mesh group 1000 would share the
        // key 2000 with material group 0.
        GroupIdList.push_back(1000 * static_cast<int>(GROUP_TYPE::mesh) + handle.meshId->referenceGroupId);
        MeshLoadingCount = 1;
    }
    for (const auto& material : handle.materialIds)
    {
        if (ReferenceInfo::IsNullOrEmpty(material))
            continue;
        const int key = 1000 * static_cast<int>(GROUP_TYPE::material) + material->referenceGroupId;
        // A group is counted once however many materials come from it. Materials in groups 3, 3
        // and 5 give the keys 2003 and 2005 and a count of 2.
        if (std::ranges::count(GroupIdList, key))
            continue;
        GroupIdList.push_back(key);
        ++MaterialLoadingCount;
    }
}

// Erasing the key first makes a repeated or foreign group harmless to the counts: nothing is
// erased and the answer is false. With two material groups missing, the first call returns false
// and the second true.
bool Streamed::Take(GROUP_TYPE type, std::int32_t key)
{
    if (!m_handle || m_isDone || std::erase(GroupIdList, key) == 0)
        return false;
    std::int32_t& count = type == GROUP_TYPE::mesh ? MeshLoadingCount : MaterialLoadingCount;
    return --count == 0;
}

// Needs `m_handle` and `renderer` to be set, and the mesh group to be in `meshRefGroups` already.
// Without a mesh the renderer is left as it was.
void Streamed::FillMesh(const XStreamingLoader& loader)
{
    if (ReferenceInfo::IsNullOrEmpty(m_handle->meshId))
        return;
    const Ref<Mesh> mesh =
        Find(loader.meshRefGroups, *m_handle->meshId, &XStreamingMeshRefGroup::meshes, *m_handle);
    if (!mesh)
        return;
    // A plain renderer draws the mesh of its filter, while a skinned one holds the mesh itself.
    if (m_filter)
        m_filter->setSharedMesh(mesh);
    if (auto* skinned = m_handle->GetComponent<SkinnedMeshRenderer>())
        skinned->setSharedMesh(mesh);
    // Without a material the renderer stays as it is, and `FillMaterials` shows it once the
    // materials are there.
    if (renderer->sharedMaterial())
        Show();
}

void Streamed::FillMaterials(const XStreamingLoader& loader)
{
    std::vector<Ref<Material>> materials = renderer->sharedMaterials();
    // The list gets one place for each reference of the handle: surplus materials are dropped, and
    // added places are null until a material is found. An empty reference keeps what the renderer
    // had in that place.
    materials.resize(m_handle->materialIds.size());
    for (std::size_t i = 0; i < materials.size(); ++i)
        if (!ReferenceInfo::IsNullOrEmpty(m_handle->materialIds[i]))
            if (const Ref<Material> found = Find(loader.materialRefGroups, *m_handle->materialIds[i],
                                                 &XStreamingMaterialRefGroup::materials, *m_handle))
                materials[i] = found; // otherwise the present material stays
    if (materials.empty())
        return;
    // The changes were made to a copy, so they reach the renderer only here, all at once.
    renderer->setSharedMaterials(std::move(materials));
    Show();
}

void Streamed::Show()
{
    // The layer is looked up once, on the first call, and the number is reused for all renderers.
    static const int s_floor = Layers::Find("floor");
    if (renderer->sceneObject()->layer() != s_floor) // colliders only
        renderer->setEnabled(true);
}
