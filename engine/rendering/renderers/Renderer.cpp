/*
 * Holds what all drawable components share: the list of enabled renderers, materials, property
 * values and the common part of a draw call. Derived classes begin with `Prepare`, fill in their
 * shape and can pass the draw to `AddMesh`. Materials stay shared until `materials` or `material`
 * is read, which replaces them with copies for this renderer.
 */
#include "engine/rendering/renderers/Renderer.h"

#include "engine/objects/Register.h"
#include "engine/rendering/camera/ViewHistory.h"

REGISTER(Renderer, Component)
{
    c.Field<&Renderer::m_materials>("materials", Marks::Content);
    c.Field<&Renderer::sortingOrder>("sortingOrder");
    c.Field<&Renderer::castsShadows>("castsShadows");
    c.Field<&Renderer::receivesShadows>("receivesShadows");
    c.Field<&Renderer::lightmapIndex>("lightmapIndex");
    c.Field<&Renderer::lightmapScaleOffset>("lightmapScaleOffset");
    c.Field<&Renderer::realtimeLightmapIndex>("realtimeLightmapIndex");
    c.Field<&Renderer::realtimeLightmapScaleOffset>("realtimeLightmapScaleOffset");

    c.Property<&Renderer::sharedMaterials, &Renderer::setSharedMaterials>("sharedMaterials");
    c.Property<&Renderer::sharedMaterial, &Renderer::setSharedMaterial>("sharedMaterial");
    // Reading makes copies, but assigning stores the given materials as they are, until the next
    // read.
    c.Property<&Renderer::materials, &Renderer::setSharedMaterials>("materials");
    c.Property<&Renderer::material, &Renderer::setSharedMaterial>("material");
    c.Operation<&Renderer::SetPropertyBlock>("SetPropertyBlock");
    c.Operation<[](Renderer& self, PropertyBlock* block)
                {
                    if (block)
                        self.GetPropertyBlock(*block);
                }>("GetPropertyBlock");
    c.Property<&Renderer::bounds>("bounds");
    c.Property<&Renderer::isVisible>("isVisible");
    c.Operation<&Renderer::CombineStatic>("CombineStatic");
}

namespace
{
std::vector<Renderer*> s_active;
std::size_t s_gaps = 0;
} // namespace

const std::vector<Renderer*>& Renderer::active()
{
    return s_active;
}

void Renderer::OnEnable()
{
    // The index is taken before the entry is added, and lets `OnDisable` find it without a search.
    m_slot = s_active.size();
    s_active.push_back(this);
}

void Renderer::OnDisable()
{
    // Closing each gap at once would make the end of a large scene slow.
    s_active[m_slot] = nullptr;
    // Closes the gaps once they make up half of the list: of 100 entries, the 50th gap triggers
    // it. Until then, whoever walks through the list must skip null entries.
    if (++s_gaps * 2 < s_active.size())
        return;
    std::erase(s_active, nullptr);
    s_gaps = 0;
    // Entries have moved up, in unchanged order, so their stored slots must follow.
    for (std::size_t i = 0; i < s_active.size(); ++i)
        s_active[i]->m_slot = i;
}

bool Renderer::isVisible() const
{
    return sceneObject() && ViewHistory::Saw(bounds(), sceneObject()->layer());
}

// Leaves mesh and material to the caller. The draw points to this renderer and its property
// values, so both must outlast it.
Draw Renderer::Prepare(const View& view) const
{
    Draw draw;
    draw.localToWorld = transform()->localToWorld();
    draw.block = block();
    draw.sortingOrder = sortingOrder;
    draw.distance = view.DepthOf(bounds().center);
    draw.source = this;
    draw.renderer = this;
    draw.staticBatch = staticBatch;
    draw.layer = sceneObject()->layer();
    return draw;
}

void Renderer::AddMesh(Draw& draw, const Mesh& mesh, DrawList& list) const
{
    draw.mesh = &mesh;
    // The number of materials decides: three on two submeshes draw submeshes 0, 1 and 1, while one
    // material draws only submesh 0.
    for (std::size_t i = 0; i < m_materials.size(); ++i)
    {
        draw.subMesh = std::min(static_cast<int>(i), mesh.subMeshCount() - 1);
        draw.material = m_materials[i];
        list.Add(draw);
    }
}

void Renderer::setSharedMaterial(Ref<Material> material)
{
    // Makes room for the first material; any others keep their places.
    if (m_materials.empty())
        m_materials.emplace_back();
    m_materials[0] = std::move(material);
}

const std::vector<Ref<Material>>& Renderer::materials()
{
    // The mark on a copy names its owner, so later calls keep it, while a copy made for another
    // renderer is copied again.
    for (Ref<Material>& material : m_materials)
        if (material && material->m_copyFor != id())
        {
            material = material->Copy();
            material->m_copyFor = id();
        }
    return m_materials;
}

Material* Renderer::material()
{
    // The call copies all the materials, not just the first, and must come before the list is
    // read.
    return materials().empty() ? nullptr : m_materials[0].get();
}

void Renderer::SetPropertyBlock(const PropertyBlock* block)
{
    if (block)
        m_block = *block;
    else
        m_block.Clear();
}

void Renderer::GetPropertyBlock(PropertyBlock& block) const
{
    // Assigns only the values; whatever else a `PropertyBlock` has stays untouched.
    static_cast<PropertyValues&>(block) = m_block;
}

Bounds Renderer::bounds() const
{
    return {transform() ? transform()->position() : Vector3(0), Vector3(0)};
}
