/*
 * Flattens the hierarchy below an outermost canvas into a list of graphics, and draws and
 * hit-tests from that list. `items` collects again only when the shared change counter has moved.
 * `AddDraws` and `AddHits` first bring the list up to date and then call `UpdateGroups`, because
 * the opacity and blocking of groups can change without the counter. A draw source registered at
 * start hands the root canvases to the view that fits them.
 */
#include "engine/ui/CanvasContent.h"

#include "engine/objects/AtStart.h"
#include "engine/rendering/device/DrawList.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/ScreenPoints.h"

// Starts above the 0 in `m_collected`, so the first call of `items` collects.
std::uint32_t CanvasContent::s_changes = 1;

const std::vector<CanvasContent::Item>& CanvasContent::items()
{
    if (std::exchange(m_collected, s_changes) != s_changes)
    {
        m_items.clear();
        m_groups.clear();
        m_members.clear();
        Collect(*m_root.transform(), &m_root, -1);
    }
    return m_items;
}

void CanvasContent::Collect(Transform& at, Canvas* canvas, int group)
{
    if (!at.sceneObject()->activeInHierarchy())
        return;
    if (RectTransform* rect = RectTransform::Of(&at))
    {
        // Leaves out the whole branch, nested canvases included.
        if (rect->hidesContent())
            return;
        std::size_t first = m_members.size();
        // A pass of its own before the graphics are added, so that a canvas or group applies to
        // graphics on the same object whatever the order of its components.
        for (UIElement* element : rect->elements())
        {
            if (element->m_part == UIElement::Part::Canvas)
                canvas = static_cast<Canvas*>(element);
            else if (element->m_part == UIElement::Part::Group)
                m_members.push_back(static_cast<CanvasGroup*>(element));
        }
        if (m_members.size() > first)
        {
            // Groups on one object share an entry with a half-open range: two added after three
            // members give 3 to 5. The entry is made before the children are visited, so a
            // parent's index is lower than its child's.
            m_groups.push_back({first, m_members.size(), group});
            group = static_cast<int>(m_groups.size()) - 1;
        }
        for (UIElement* element : rect->elements())
            if (element->m_part == UIElement::Part::Graphic)
                m_items.push_back({static_cast<Graphic*>(element), canvas, group});
    }
    for (Transform* child : at.children())
        Collect(*child, canvas, group);
}

void CanvasContent::UpdateGroups()
{
    for (Group& group : m_groups)
    {
        group.alpha = 1;
        group.blocks = true;
        // One group on the object that ignores its parents is enough to detach the whole entry.
        bool alone = group.parent < 0;
        for (std::size_t i = group.first; i < group.end; ++i)
        {
            group.alpha *= Clamp01(m_members[i]->alpha);
            group.blocks = group.blocks && m_members[i]->blocksRaycasts;
            alone = alone || m_members[i]->ignoreParentGroups;
        }
        if (alone)
            continue;
        // The parent is already final, as it comes earlier in the list. Alpha 0.5 under a parent
        // with 0.5 gives 0.25, or stays 0.5 when detached.
        group.alpha *= m_groups[group.parent].alpha;
        group.blocks = group.blocks && m_groups[group.parent].blocks;
    }
}

void CanvasContent::AddDraws(const View& view, DrawList& list)
{
    items();
    UpdateGroups();
    Draw draw;
    draw.inCanvas = true;
    // One distance for the whole canvas, taken at its root, so its graphics do not differ in
    // depth.
    if (view.camera)
        draw.distance = view.DepthOf(m_root.transform()->position());
    const Canvas* canvas = nullptr;
    bool drawn = false;
    for (const Item& item : m_items)
    {
        // Neighbours in the list mostly share a canvas, so its values are looked up only when it
        // changes.
        if (item.canvas != canvas)
        {
            canvas = item.canvas;
            drawn = !view.camera || canvas->isDrawnBy(*view.camera);
            draw.sortingOrder = canvas->sortingOrder();
        }
        const Graphic& graphic = *item.graphic;
        draw.color = graphic.tint();
        if (item.group >= 0)
            draw.color.a *= m_groups[item.group].alpha;
        // Checked before the mesh is asked for, so hidden graphics cost little.
        if (!drawn || graphic.isCulled() || draw.color.a <= 0)
            continue;
        draw.vertices = graphic.mesh().vertices;
        draw.triangles = graphic.mesh().triangles;
        if (draw.triangles.empty())
            continue;
        draw.localToWorld = graphic.transform()->localToWorld();
        draw.material = graphic.shownMaterial();
        draw.texture = graphic.shownTexture();
        draw.clip = graphic.clip();
        draw.source = &graphic;
        list.Add(draw);
    }
}

void CanvasContent::AddHits(Vector2 screenPoint, std::vector<PointerHit>& hits)
{
    items();
    UpdateGroups();
    Camera* camera = m_root.eventCamera();
    // A canvas whose camera is off takes no pointers.
    if (camera && !camera->isActiveAndEnabled())
        return;
    Ray ray = ScreenPoints::ToRay(screenPoint, camera);
    PointerHit hit;
    hit.camera = camera;
    hit.overlay = !camera && m_root.renderMode() != RenderMode::World;
    hit.cameraDepth = camera ? camera->depth : 0;
    const Canvas* canvas = nullptr;
    bool takes = false;
    RectMask::BeginCast();
    // A graphic's own hit test may change the list.
    for (std::size_t i = 0; i < m_items.size(); ++i)
    {
        // A copy, because a reference into the list could dangle once a hit test has changed it.
        Item item = m_items[i];
        if (item.canvas != canvas)
        {
            canvas = item.canvas;
            // The raycaster must be on the nearest canvas itself; one on an outer canvas does not
            // count for a nested one.
            const auto* caster = canvas->GetComponent<GraphicRaycaster>();
            takes = caster && caster->isActiveAndEnabled() && canvas->isShown();
            hit.sortingOrder = canvas->sortingOrder();
        }
        Graphic& graphic = *item.graphic;
        if (!takes || !graphic.isActiveAndEnabled() || graphic.isCulled() || !graphic.raycastTarget() ||
            (item.group >= 0 && !m_groups[item.group].blocks))
            continue;
        Vector2 local;
        const RectTransform& rect = *graphic.rectTransform();
        // The plain rectangle comes first, so masks and the graphic's own test run only for points
        // inside it.
        if (!ScreenPoints::ToLocal(rect, ray, local) || !rect.rect().Contains(local))
            continue;
        const auto& masks = graphic.masks();
        // The point must lie within every mask; without masks this passes.
        if (!std::all_of(masks.begin(), masks.end(),
                         [&](const Graphic::MaskEntry& entry) { return entry.mask->IsHit(ray); }) ||
            !graphic.IsRaycastLocationValid(screenPoint, camera))
            continue;
        hit.object = graphic.sceneObject();
        hits.push_back(hit);
    }
}

namespace
{
const AtStart s_drawn = []
{
    AddDrawSource(
        [](const View& view, DrawList& list)
        {
            for (Canvas* canvas : Canvas::roots())
            {
                bool overlay = !canvas->eventCamera() && canvas->renderMode() != RenderMode::World;
                // An overlay goes only to the view without a camera, other canvases only to views
                // with one, where `isDrawnBy` then decides for each canvas.
                if (overlay == !view.camera)
                    canvas->content().AddDraws(view, list);
            }
        });
};
} // namespace
