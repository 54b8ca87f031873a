#pragma once

#include "engine/objects/SceneObject.h"
#include "engine/rendering/device/DrawList.h"
#include "engine/rendering/materials/Material.h"
#include "engine/rendering/materials/PropertyBlock.h"

/// Base of all components that cameras draw.
class Renderer : public Component
{
    REGISTERED(Renderer)

public:
    /// Materials as they were set, shared with other renderers.
    const std::vector<Ref<Material>>& sharedMaterials() const { return m_materials; }
    void setSharedMaterials(std::vector<Ref<Material>> materials) { m_materials = std::move(materials); }
    Material* sharedMaterial() const { return m_materials.empty() ? nullptr : m_materials[0].get(); }
    void setSharedMaterial(Ref<Material> material);
    /// Materials as copies that belong to this renderer, made at the first call.
    const std::vector<Ref<Material>>& materials();
    Material* material();

    /// Sets property values that override those of the materials. The block is copied; null removes them.
    void SetPropertyBlock(const PropertyBlock* block);
    /// Copies the renderer's property values into the block.
    void GetPropertyBlock(PropertyBlock& block) const;
    const PropertyValues* block() const { return m_block.entries().empty() ? nullptr : &m_block; }

    /// Precedes queue and distance in the drawing order; shared with the canvases.
    int sortingOrder = 0;

    /// Bounding box in the world. Without a shape, the object's position.
    virtual Bounds bounds() const;
    /// Whether a camera of the last frame that renders the layer had the bounds in view. Valid for disabled
    /// renderers, too.
    bool isVisible() const;

    // Stored for content and scripts, but not used.
    bool castsShadows = true;
    bool receivesShadows = true;

    /// Root object of the static batch that it belongs to. Only for
    /// RecordedStep.
    Ref<SceneObject> staticBatch;

    int lightmapIndex = -1;
    Vector4 lightmapScaleOffset{1, 1, 0, 0};
    int realtimeLightmapIndex = -1;
    Vector4 realtimeLightmapScaleOffset{1, 1, 0, 0};

    /// Marks all meshes below the object as one static batch.
    static void CombineStatic(SceneObject& root);

    /// Enabled renderers in the order in which they were enabled, with gaps.
    static const std::vector<Renderer*>& active();
    /// Adds its draw calls. The view contains its bounds.
    virtual void AddDraws(const View& view, DrawList& list) = 0;
    /// Whether its detail group hides it from the current view.
    bool isTooSmall() const { return m_tooSmall; }

protected:
    void OnEnable() override;
    void OnDisable() override;

    /// Draw call with the values that all kinds of renderers have in common.
    Draw Prepare(const View& view) const;
    /// Adds a draw call for each submesh; further materials draw the last one again.
    void AddMesh(Draw& draw, const Mesh& mesh, DrawList& list) const;

private:
    friend class DetailGroup;

    std::vector<Ref<Material>> m_materials;
    std::size_t m_slot = 0; ///< index in the list of active ones
    bool m_tooSmall = false;
    PropertyValues m_block;
};
