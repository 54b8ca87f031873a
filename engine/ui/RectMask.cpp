/*
 * Clips and culls graphics by the rectangles of the masks above them, and limits pointer hits to
 * the same rectangles. Masks list themselves in `s_masks` while enabled, and graphics register
 * through `AddClippable`, with the link kept on both sides. `ClipAll` works only when `s_changed`
 * is set: it has each mask intersect its rectangle with those of the masks around it and then cull
 * its graphics. Hit tests are separate and start with `BeginCast`.
 */
#include "engine/ui/RectMask.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/ScreenPoints.h"

REGISTER(RectMask, UIElement)
{
    c.Operation<&RectMask::AddClippable>("AddClippable");
    c.Operation<&RectMask::RemoveClippable>("RemoveClippable");
}

bool RectMask::s_changed = false;

namespace
{
// Plain pointers to enabled masks; `OnDisable` has to take them out.
std::vector<RectMask*> s_masks;
std::uint32_t s_cast = 0;

/// The rectangle around another one, seen from another space.
Rect Around(const Matrix4& matrix, const Rect& rect)
{
    Vector2 center(matrix * Vector4(rect.center(), 0, 1));
    // Adding the absolute extents of both axes covers any rotation: a 4 x 2 rectangle turned by 90
    // degrees gives half sizes 1 and 2, so 2 x 4.
    Vector2 half =
        (glm::abs(Vector2(matrix[0])) * rect.width + glm::abs(Vector2(matrix[1])) * rect.height) / 2.0f;
    return {center.x - half.x, center.y - half.y, half.x * 2, half.y * 2};
}
} // namespace

RectMask* RectMask::Above(const UIElement& element, bool ignoreCanvases)
{
    bool cutOff = false;
    for (Transform* at = element.transform(); at; at = at->parent())
    {
        SceneObject& object = *at->sceneObject();
        auto* mask = at == element.transform() ? nullptr : object.GetComponent<RectMask>();
        // The mask is checked before the canvas of the same object, so a canvas that overrides
        // sorting cuts off only masks further up. Once cut off, the search ends at the first
        // active mask with null.
        if (mask && mask->isActiveAndEnabled())
            return cutOff && !ignoreCanvases ? nullptr : mask;
        auto* canvas = object.GetComponent<Canvas>();
        cutOff = cutOff || (canvas && canvas->overrideSorting());
    }
    return nullptr;
}

void RectMask::AddClippable(Graphic& element)
{
    // One that is switched off would stay behind here when it ends; it looks for its masks when it comes back.
    if (!element.isActiveAndEnabled() || EntryOf(element) != element.m_masks.end())
        return;
    // The slot is the index that the next line fills, which lets `RemoveClippable` find the
    // element without a search through the mask's list.
    element.m_masks.push_back({this, m_elements.size()});
    m_elements.push_back(&element);
    Change();
}

void RectMask::RemoveClippable(Graphic& element)
{
    auto entry = EntryOf(element);
    if (entry == element.m_masks.end())
        return;
    // Leaves a gap, so the slots of the others stay right; loops over `m_elements` have to expect
    // null.
    m_elements[entry->slot] = nullptr;
    element.m_masks.erase(entry);
    // Closing each gap at once would make it slow to switch off a long list.
    if (++m_gaps * 2 < m_elements.size())
        return;
    // Reached when at least half are gaps, for 4 entries at the second removal. Closing them
    // shifts the rest, so each slot is written again.
    std::erase(m_elements, nullptr);
    m_gaps = 0;
    for (std::size_t i = 0; i < m_elements.size(); ++i)
        EntryOf(*m_elements[i])->slot = i;
}

std::vector<Graphic::MaskEntry>::iterator RectMask::EntryOf(Graphic& element) const
{
    return std::ranges::find(element.m_masks, this, [](const auto& entry) { return entry.mask.get(); });
}

// Loops over a copy of the registered graphics, as they may register or unregister while they look
// again.
void RectMask::Tell()
{
    Change();
    // Those that registered from elsewhere look again too.
    for (const Ref<Graphic>& element : std::vector<Ref<Graphic>>(m_elements.begin(), m_elements.end()))
        if (element)
            element->RecalculateClipping();
    sceneObject()->ForEachInChildren<UIElement>(false,
                                                [](UIElement& element)
                                                {
                                                    if (auto* graphic = dynamic_cast<Graphic*>(&element))
                                                    {
                                                        graphic->FindMask();
                                                        graphic->RecalculateClipping();
                                                    }
                                                });
}

void RectMask::OnEnable()
{
    UIElement::OnEnable();
    s_masks.push_back(this);
    Tell();
}

void RectMask::OnDisable()
{
    UIElement::OnDisable();
    std::erase(s_masks, this);
    // Runs before the list is emptied, so graphics below can look for another mask first. Those
    // still registered are then removed and shown again, since this mask no longer culls them.
    Tell();
    while (!m_elements.empty())
    {
        Graphic* element = m_elements.back();
        if (!element)
        {
            m_elements.pop_back();
            // Gaps that are popped have to leave the count too, or later removals would close gaps
            // too early.
            --m_gaps;
            continue;
        }
        RemoveClippable(*element);
        element->setCulled(false);
    }
}

void RectMask::OnParentChanged()
{
    UIElement::OnParentChanged();
    if (isActiveAndEnabled())
        Tell();
}

void RectMask::BeginCast()
{
    ++s_cast;
}

bool RectMask::IsHit(const Ray& ray)
{
    // Answers once per cast, so that many elements under one mask share the test. Without
    // `BeginCast` before a new ray, the result of the last one would be returned.
    if (std::exchange(m_cast, s_cast) == s_cast)
        return m_isHit;
    Vector2 local;
    RectMask* outer = Above(*this);
    m_isHit = ScreenPoints::ToLocal(*rectTransform(), ray, local) &&
              rectTransform()->rect().Contains(local) && (!outer || outer->IsHit(ray));
    return m_isHit;
}

void RectMask::UpdateClip(std::uint32_t pass)
{
    if (std::exchange(m_pass, pass) == pass)
        return;
    const Canvas* inside = canvas();
    m_clip.worldToCanvas =
        inside ? glm::inverse(inside->rootCanvas()->transform()->localToWorld()) : Matrix4(1);
    m_clip.rect = Around(m_clip.worldToCanvas * transform()->localToWorld(), rectTransform()->rect());
    if (RectMask* outer = Above(*this))
    {
        // Brings the outer mask up to date first, so the order of `s_masks` does not matter; the
        // pass number keeps it from being calculated twice.
        outer->UpdateClip(pass);
        m_clip.rect = Common(m_clip.rect, outer->m_clip.rect);
    }
}

void RectMask::Cull()
{
    for (std::size_t i = 0; i < m_elements.size(); ++i)
    {
        Graphic* element = m_elements[i];
        if (!element)
            continue;
        Rect place = Around(m_clip.worldToCanvas * element->transform()->localToWorld(),
                            element->rectTransform()->rect());
        // Touching edges count as outside: with a clip rectangle ending at x = 100, a graphic
        // starting at 100 is culled.
        element->setCulled(glm::any(glm::greaterThanEqual(place.min(), m_clip.rect.max())) ||
                           glm::any(glm::lessThanEqual(place.max(), m_clip.rect.min())));
    }
}

void RectMask::ClipAll()
{
    // The flag is cleared before the work, so a change made during the pass is kept for the next
    // call.
    if (!std::exchange(s_changed, false))
        return;
    static std::uint32_t s_pass = 0;
    ++s_pass;
    for (std::size_t i = 0; i < s_masks.size(); ++i)
    {
        s_masks[i]->UpdateClip(s_pass);
        s_masks[i]->Cull();
    }
}
