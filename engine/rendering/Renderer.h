#pragma once

#include "engine/objects/SceneObject.h"
#include "engine/rendering/Material.h"
#include "engine/rendering/PropertyBlock.h"

/// Base of everything in a scene that cameras draw.
class Renderer : public Component
{
    REGISTERED(Renderer)

public:
    /// The one list of materials, as it stands.
    const std::vector<Ref<Material>>& sharedMaterials() const { return m_materials; }
    void setSharedMaterials(std::vector<Ref<Material>> materials) { m_materials = std::move(materials); }
    Material* sharedMaterial() const { return m_materials.empty() ? nullptr : m_materials[0].get(); }
    void setSharedMaterial(Ref<Material> material);
    /// The same list, after each entry that is not yet this renderer's own copy was replaced by one.
    const std::vector<Ref<Material>>& materials();
    Material* material();

    /// Keeps a copy; none takes the values away.
    void SetPropertyBlock(const PropertyBlock* block);
    /// Fills the caller's block with the renderer's values.
    void GetPropertyBlock(PropertyBlock& block) const;
    const PropertyValues* block() const { return m_block.entries().empty() ? nullptr : &m_block; }

    /// Orders what is drawn before it orders by queue and distance; shared with the canvases.
    int sortingOrder = 0;

    /// In the world. Without a shape, the object's position.
    virtual Bounds bounds() const;
    // Stored for content and scripts.
    bool castsShadows = true;
    bool receivesShadows = true;

    int lightmapIndex = -1;
    Vector4 lightmapScaleOffset{1, 1, 0, 0};
    int realtimeLightmapIndex = -1;
    Vector4 realtimeLightmapScaleOffset{1, 1, 0, 0};

protected:
    /// The box around the moved box.
    static Bounds Transformed(const Bounds& box, const Matrix4& by);

private:
    std::vector<Ref<Material>> m_materials;
    PropertyValues m_block;
};
