/*
 * Registers what all renderers share and implements their materials, property values and fallback
 * bounds. Reading the materials through `materials` or `material` first swaps entries for this
 * renderer's own copies, while the shared accessors leave the list alone. Derived renderers use
 * bounds() when they have no shape and Transformed() to bring a local box into the world.
 */
#include "engine/rendering/Renderer.h"

#include "engine/objects/Register.h"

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
    c.Property<&Renderer::materials, &Renderer::setSharedMaterials>("materials");
    c.Property<&Renderer::material, &Renderer::setSharedMaterial>("material");
    c.Operation<&Renderer::SetPropertyBlock>("SetPropertyBlock");
    // The method takes a reference, so this wrapper accepts a pointer and ignores null.
    c.Operation<[](Renderer& self, PropertyBlock* block)
                {
                    if (block)
                        self.GetPropertyBlock(*block);
                }>("GetPropertyBlock");
    c.Property<&Renderer::bounds>("bounds");
}

// An empty list first gets one entry to assign to; entries after the first stay as they are.
void Renderer::setSharedMaterial(Ref<Material> material)
{
    if (m_materials.empty())
        m_materials.emplace_back();
    m_materials[0] = std::move(material);
}

const std::vector<Ref<Material>>& Renderer::materials()
{
    // A copy carries the id of its renderer, so a second call copies nothing and earlier pointers
    // stay good. A copy that was handed to another renderer has the wrong id there and is copied
    // again.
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
    // The call returns m_materials itself, so entry 0 is already the own copy when it is read.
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
    static_cast<PropertyValues&>(block) = m_block;
}

Bounds Renderer::bounds() const
{
    return {transform() ? transform()->position() : Vector3(0), Vector3(0)};
}

Bounds Renderer::Transformed(const Bounds& box, const Matrix4& by)
{
    // Each matrix column shows where one axis goes; summing their absolute values, weighted by the
    // extents, gives the enclosing box. Extents (2, 1, 0) turned by 90 degrees about z become (1,
    // 2, 0). Only the center takes the translation, through its w of 1.
    Vector3 extents(0);
    for (int axis = 0; axis < 3; ++axis)
        extents += glm::abs(Vector3(by[axis])) * box.extents[axis];
    return {Vector3(by * Vector4(box.center, 1)), extents};
}
