#pragma once

#include "engine/objects/Event.h"
#include "engine/rendering/materials/Material.h"
#include "engine/ui/GraphicMesh.h"
#include "engine/ui/UIElement.h"

class Camera;
class RectMask;
struct Clip;

/// Base of all elements that a canvas draws. Changes only mark what must be rebuilt; that happens once a
/// frame, after LateUpdate.
class Graphic : public UIElement
{
    REGISTERED(Graphic)

public:
    Graphic() : UIElement(Part::Graphic) {}

    virtual Color color() const { return m_color; }
    virtual void setColor(Color color);
    /// Whether it takes pointers.
    virtual bool raycastTarget() const { return m_raycastTarget; }
    virtual void setRaycastTarget(bool target) { m_raycastTarget = target; }
    /// Set to null for the shared default.
    virtual Material* material() const;
    virtual void setMaterial(Ref<Material> material);
    /// Replaces the main texture of the material.
    virtual Texture* mainTexture() const { return nullptr; }
    /// Whether masks above clip it.
    bool maskable() const { return m_maskable; }
    void setMaskable(bool maskable);

    virtual void SetVerticesDirty();
    virtual void SetMaterialDirty();
    virtual void SetLayoutDirty();
    void SetAllDirty();

    /// Looks up the mask above it again. Masks call it when they are added, removed or moved.
    virtual void RecalculateClipping() { FindMask(); }
    /// Precise hit test for a point inside its rectangle.
    virtual bool IsRaycastLocationValid(Vector2 /*screenPoint*/, Camera* /*camera*/) { return true; }

    /// Whether it is not drawn, because it lies completely outside its masks.
    bool isCulled() const { return m_culled; }
    void setCulled(bool culled);
    Ref<Event<bool>> onCullStateChanged();

    /// Multiplied with its colours.
    Color tint() const { return m_tint; }
    void setTint(Color tint) { m_tint = tint; }
    float rendererAlpha() const { return m_tint.a; }
    void setRendererAlpha(float alpha) { m_tint.a = alpha; }
    /// Changes the tint, or only its alpha, over a duration in seconds; 0 for at once.
    void CrossFadeColor(Color tint, float seconds, bool ignoreTimeScale);
    void CrossFadeAlpha(float alpha, float seconds, bool ignoreTimeScale);

    /// Its rectangle, rounded to whole pixels if the canvas has that setting.
    Rect pixelAdjustedRect() const;

    /// Last mesh that was built.
    const GraphicMesh& mesh() const { return m_mesh; }

    // For the canvas:

    Material* shownMaterial() const;
    Texture* shownTexture() const { return m_shownTexture; }
    const Clip* clip() const;
    /// Mask that clips it, with its index in the mask's list.
    struct MaskEntry
    {
        Ref<RectMask> mask;
        std::size_t slot;
    };
    const std::vector<MaskEntry>& masks() const { return m_masks; }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;
    void OnRectChanged() override;
    void OnCanvasHierarchyChanged() override;
    void OnMoved() override;

    /// Rebuilds marked parts now instead of in the next pass.
    void Rebuild();

    /// Builds the mesh, which is empty before. By default a rectangle in its colour.
    virtual void OnPopulateMesh(GraphicMesh& mesh);
    /// Material that is used when none is set.
    virtual Material* defaultMaterial() const;

private:
    friend class RectMask;
    friend class UIRebuild;

    enum Changes : std::uint8_t
    {
        Vertices = 1,
        Look = 2 ///< material and texture
    };
    void Mark(std::uint8_t what);
    void FindMask();

    Color m_color = c_white;
    Color m_tint = c_white;
    Ref<Material> m_material;
    Ref<Material> m_shownMaterial;
    Ref<Texture> m_shownTexture;
    GraphicMesh m_mesh;
    Ref<Event<bool>> m_onCullStateChanged; ///< created at the first request
    std::vector<MaskEntry> m_masks;        ///< masks that it is registered with
    Weak<RectMask> m_foundMask;            ///< the one that it found above itself
    bool m_raycastTarget = true;
    bool m_maskable = true;
    bool m_culled = false;
    std::uint8_t m_marks = 0;
};
