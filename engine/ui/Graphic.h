#pragma once

#include "engine/objects/Event.h"
#include "engine/rendering/materials/Material.h"
#include "engine/ui/GraphicMesh.h"
#include "engine/ui/UIElement.h"

class Camera;
class RectMask;
struct Clip;

/// Base of all that a canvas draws. Changes only mark what must be built anew; that happens once a frame, after
/// the late steps.
class Graphic : public UIElement
{
    REGISTERED(Graphic)

public:
    Graphic() : UIElement(Part::Graphic) {}

    virtual Color color() const { return m_color; }
    virtual void setColor(Color color);
    /// Takes pointers.
    virtual bool raycastTarget() const { return m_raycastTarget; }
    virtual void setRaycastTarget(bool target) { m_raycastTarget = target; }
    /// None gives the shared default back.
    virtual Material* material() const;
    virtual void setMaterial(Ref<Material> material);
    /// Shown in place of the material's own.
    virtual Texture* mainTexture() const { return nullptr; }
    /// Clipped by the masks above it.
    bool maskable() const { return m_maskable; }
    void setMaskable(bool maskable);

    virtual void SetVerticesDirty();
    virtual void SetMaterialDirty();
    virtual void SetLayoutDirty();
    void SetAllDirty();

    /// Looks for the mask above it anew. Masks call it when they come, go or move.
    virtual void RecalculateClipping() { FindMask(); }
    /// For a point that lies in its rectangle: whether it is really hit there.
    virtual bool IsRaycastLocationValid(Vector2 /*screenPoint*/, Camera* /*camera*/) { return true; }

    /// Left out of the picture, as masks do with what lies wholly outside.
    bool isCulled() const { return m_culled; }
    void setCulled(bool culled);
    Ref<Event<bool>> onCullStateChanged();

    /// Multiplies what the graphic shows, apart from its colour.
    Color tint() const { return m_tint; }
    void setTint(Color tint) { m_tint = tint; }
    float rendererAlpha() const { return m_tint.a; }
    void setRendererAlpha(float alpha) { m_tint.a = alpha; }
    /// Goes to the tint, or to its alpha alone, over so many seconds; 0 acts at once.
    void CrossFadeColor(Color tint, float seconds, bool ignoreTimeScale);
    void CrossFadeAlpha(float alpha, float seconds, bool ignoreTimeScale);

    /// Its rectangle, moved to whole pixels where the canvas asks for that.
    Rect pixelAdjustedRect() const;

    /// As last built.
    const GraphicMesh& mesh() const { return m_mesh; }

    // For the canvas.

    Material* shownMaterial() const;
    Texture* shownTexture() const { return m_shownTexture; }
    const Clip* clip() const;
    /// A mask that clips it, and its place in that one's list.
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

    /// Builds what is marked now instead of in the next pass.
    void Rebuild();

    /// Fills an empty mesh. Plain graphics are a rectangle in their colour.
    virtual void OnPopulateMesh(GraphicMesh& mesh);
    /// Drawn with when no material is set.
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
    Ref<Event<bool>> m_onCullStateChanged; ///< made when someone asks for it
    std::vector<MaskEntry> m_masks;        ///< that it is registered with
    Weak<RectMask> m_foundMask;            ///< the one among them that it found by itself
    bool m_raycastTarget = true;
    bool m_maskable = true;
    bool m_culled = false;
    std::uint8_t m_marks = 0;
};
