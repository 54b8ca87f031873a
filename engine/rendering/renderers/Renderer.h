#pragma once

#include "engine/objects/SceneObject.h"
#include "engine/rendering/device/DrawList.h"
#include "engine/rendering/materials/Material.h"
#include "engine/rendering/materials/PropertyBlock.h"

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
    /// Whether a camera of the last frame that draws the layer had the bounds in view. It holds for disabled
    /// renderers, too.
    bool isVisible() const;

    // Stored for content and scripts.
    bool castsShadows = true;
    bool receivesShadows = true;

    /// The object that it was joined to for drawing, together with others that never move. Changes nothing but
    /// the record.
    Ref<SceneObject> staticBatch;

    int lightmapIndex = -1;
    Vector4 lightmapScaleOffset{1, 1, 0, 0};
    int realtimeLightmapIndex = -1;
    Vector4 realtimeLightmapScaleOffset{1, 1, 0, 0};

    /// Joins all meshes below the object.
    static void CombineStatic(SceneObject& root);

    /// All that are enabled, in the order in which they were, with gaps.
    static const std::vector<Renderer*>& active();
    /// Adds what it shows in the view, which has it in sight.
    virtual void AddDraws(const View& view, DrawList& list) = 0;
    /// Its detail group hides it from the view that is being drawn.
    bool isTooSmall() const { return m_tooSmall; }

protected:
    void OnEnable() override;
    void OnDisable() override;

    /// A draw with all that the kinds of renderers have in common.
    Draw Prepare(const View& view) const;
    /// One draw for each part of the mesh; further materials draw the last part once more.
    void AddMesh(Draw& draw, const Mesh& mesh, DrawList& list) const;

private:
    friend class DetailGroup;

    std::vector<Ref<Material>> m_materials;
    std::size_t m_slot = 0; ///< its place among the active ones
    bool m_tooSmall = false;
    PropertyValues m_block;
};
