/*
 * Collects changes to a drawn element as marks and turns them into a mesh, a material and a
 * texture in one later pass. Setters and hierarchy callbacks go through Mark, which queues the
 * element with UIRebuild; Rebuild then fills the mesh, lets the MeshEffect components of the same
 * object modify it, and keeps the look for the canvas. FindMask ties the element to the mask above
 * it, which supplies the clip. Marks and masks belong to an active, enabled element: OnDisable
 * drops both, and OnEnable looks up the mask and marks again.
 */
#include "engine/ui/Graphic.h"

#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/materials/BuiltIn.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/MeshEffect.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/UIRebuild.h"

REGISTER(Graphic, UIElement)
{
    c.Field<&Graphic::m_color>("color", Marks::Content);
    c.Field<&Graphic::m_raycastTarget>("raycastTarget", Marks::Content);
    c.Field<&Graphic::m_maskable>("maskable", Marks::Content);
    c.Field<&Graphic::m_material>("material", Marks::Content);
    c.Property<&Graphic::color, &Graphic::setColor>("color");
    c.Property<&Graphic::raycastTarget, &Graphic::setRaycastTarget>("raycastTarget");
    c.Property<&Graphic::maskable, &Graphic::setMaskable>("maskable");
    c.Property<&Graphic::material, &Graphic::setMaterial>("material");
    c.Property<&Graphic::mainTexture>("mainTexture");
    c.Property<&Graphic::rendererAlpha, &Graphic::setRendererAlpha>("rendererAlpha");
    c.Property<&Graphic::isCulled, &Graphic::setCulled>("isCulled");
    c.Property<&Graphic::onCullStateChanged>("onCullStateChanged");
    c.Operation<&Graphic::SetVerticesDirty>("SetVerticesDirty");
    c.Operation<&Graphic::SetMaterialDirty>("SetMaterialDirty");
    c.Operation<&Graphic::SetLayoutDirty>("SetLayoutDirty");
    c.Operation<&Graphic::SetAllDirty>("SetAllDirty");
    c.Operation<&Graphic::RecalculateClipping>("RecalculateClipping");
    c.Operation<&Graphic::IsRaycastLocationValid>("IsRaycastLocationValid");
    c.Operation<&Graphic::CrossFadeColor>("CrossFadeColor");
    c.Operation<&Graphic::CrossFadeAlpha>("CrossFadeAlpha");
}

void Graphic::setColor(Color color)
{
    if (std::exchange(m_color, color) != color)
        SetVerticesDirty();
}

Material* Graphic::material() const
{
    return m_material ? m_material.get() : defaultMaterial();
}

void Graphic::setMaterial(Ref<Material> material)
{
    m_material = std::move(material);
    SetMaterialDirty();
}

Material* Graphic::defaultMaterial() const
{
    return BuiltIn::interface();
}

void Graphic::setMaskable(bool maskable)
{
    // The new value is stored before the test, so a disabled element keeps it and OnEnable applies
    // it through FindMask.
    if (std::exchange(m_maskable, maskable) == maskable || !isActiveAndEnabled())
        return;
    RecalculateClipping();
    SetMaterialDirty();
}

void Graphic::Mark(std::uint8_t what)
{
    if (!isActiveAndEnabled())
        return;
    // Zero marks mean that it is not queued yet, so several changes before a rebuild add it once.
    if (m_marks == 0)
        UIRebuild::Add(*this);
    m_marks |= what;
}

void Graphic::SetVerticesDirty()
{
    Mark(Vertices);
}

void Graphic::SetMaterialDirty()
{
    Mark(Look);
}

void Graphic::SetLayoutDirty()
{
    if (isActiveAndEnabled())
        Layout::Mark(*rectTransform());
}

void Graphic::SetAllDirty()
{
    SetLayoutDirty();
    SetVerticesDirty();
    SetMaterialDirty();
}

void Graphic::OnEnable()
{
    UIElement::OnEnable();
    FindMask();
    SetAllDirty();
}

void Graphic::OnDisable()
{
    // Mark only queues an element without marks, so marks left over here could keep it out of the
    // queue after it is enabled again.
    m_marks = 0;
    // Relies on RemoveClippable to take the entry out of m_masks; otherwise the loop would not
    // end.
    while (!m_masks.empty())
        m_masks.back().mask->RemoveClippable(*this);
    m_foundMask = nullptr; // or it would not join again
    // Called directly, because SetLayoutDirty does nothing for an element that no longer counts as
    // active and enabled.
    Layout::Mark(*rectTransform());
    UIElement::OnDisable();
}

void Graphic::OnParentChanged()
{
    UIElement::OnParentChanged();
    if (!isActiveAndEnabled())
        return;
    FindMask();
    SetAllDirty();
}

void Graphic::OnCanvasHierarchyChanged()
{
    FindMask();
}

void Graphic::OnMoved()
{
    if (!m_masks.empty())
        RectMask::Change();
}

void Graphic::OnRectChanged()
{
    OnMoved();
    SetVerticesDirty();
    SetLayoutDirty();
}

void Graphic::FindMask()
{
    // Null for a disabled or unmaskable element, so the same path also serves to leave a mask.
    RectMask* mask = m_maskable && isActiveAndEnabled() ? RectMask::Above(*this) : nullptr;
    RectMask* before = m_foundMask;
    if (mask == before)
        return;
    m_foundMask = mask;
    if (before)
    {
        // The old mask is left before the new one is joined. Culling is undone because it was the
        // old mask's result, and without a new mask nothing else here would show the element
        // again.
        before->RemoveClippable(*this);
        setCulled(false);
    }
    if (mask)
        mask->AddClippable(*this);
}

void Graphic::setCulled(bool culled)
{
    if (std::exchange(m_culled, culled) == culled)
        return;
    SetVerticesDirty();
    if (m_onCullStateChanged)
        m_onCullStateChanged->Invoke(culled);
}

Ref<Event<bool>> Graphic::onCullStateChanged()
{
    if (!m_onCullStateChanged)
        m_onCullStateChanged = New<Event<bool>>();
    return m_onCullStateChanged;
}

const Clip* Graphic::clip() const
{
    return m_masks.empty() ? nullptr : &m_masks.back().mask->clip();
}

Material* Graphic::shownMaterial() const
{
    return m_shownMaterial ? m_shownMaterial.get() : defaultMaterial();
}

Rect Graphic::pixelAdjustedRect() const
{
    const Rect& rect = rectTransform()->rect();
    const Canvas* drawnBy = canvas();
    if (!drawnBy || !drawnBy->rootCanvas()->pixelPerfect || drawnBy->renderMode() == RenderMode::World)
        return rect;
    // Where its corners lie on the screen, seen from the canvas's own corner, in whole pixels.
    const RectTransform& whole = *drawnBy->rootCanvas()->rectTransform();
    float factor = drawnBy->scaleFactor();
    auto snapped = [&](Vector2 corner)
    {
        Vector2 place = whole.InverseTransformPoint(transform()->TransformPoint({corner.x, corner.y, 0}));
        // With a factor of 2, a corner 10.3 units from the canvas corner lies at pixel 20.6.
        // Rounding gives 21, so the corner moves by 0.4 / 2 = 0.2 units.
        Vector2 pixel = (place - whole.rect().min()) * factor;
        return corner + (glm::round(pixel) - pixel) / factor;
    };
    Vector2 low = snapped(rect.min()), high = snapped(rect.max());
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

void Graphic::OnPopulateMesh(GraphicMesh& mesh)
{
    Rect rect = pixelAdjustedRect();
    mesh.AddQuad(rect.min(), rect.max(), ToColor32(color()), {0, 0}, {1, 1});
}

/// Leaves out what cannot be drawn: vertices beyond the most, and triangles with a corner that is not there.
static void Trim(GraphicMesh& mesh)
{
    if (mesh.vertices.size() > GraphicMesh::c_maxVertices)
        mesh.vertices.resize(GraphicMesh::c_maxVertices);
    // The test for emptiness comes first, since max needs at least one element. GetTriangleList
    // leaves out triangles with a missing corner, and SetTriangleList numbers the rest anew, each
    // with three vertices of its own.
    if (!mesh.triangles.empty() && std::ranges::max(mesh.triangles) >= mesh.vertices.size())
        mesh.SetTriangleList(mesh.GetTriangleList());
}

void Graphic::Rebuild()
{
    // Cleared before the work, so that a change made while building marks and queues the element
    // again instead of being lost.
    std::uint8_t marks = std::exchange(m_marks, 0);
    if (!isActiveAndEnabled())
        return;
    if (marks & Vertices)
    {
        m_mesh.Clear();
        Log::Guard([this] { OnPopulateMesh(m_mesh); });
        const auto& components = sceneObject()->components();
        // Effects run in component order, each on the result of the one before. The index and the
        // size read anew keep the loop valid if an effect adds components.
        for (std::size_t i = 0; i < components.size(); ++i)
            if (components[i]->classRecord().Is(MeshEffect::StaticClass()) &&
                components[i]->isActiveAndEnabled())
                Log::Guard([&] { static_cast<MeshEffect*>(components[i])->ModifyMesh(m_mesh); });
        Trim(m_mesh);
    }
    if (marks & Look)
        Log::Guard(
            [this]
            {
                // Held in own references, so the canvas keeps drawing with the last look until the
                // next rebuild, even after setMaterial has replaced the material.
                m_shownMaterial = material();
                m_shownTexture = mainTexture();
            });
}
