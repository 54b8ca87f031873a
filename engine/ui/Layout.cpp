/*
 * Gives rectangles their sizes and places when something in them has changed. Mark queues the
 * topmost rectangle that a change can affect, and RebuildMarked later works off the queue, outer
 * rectangles first. Rebuild finishes the horizontal axis before the vertical one; on each, Measure
 * climbs from the children to the parent and Apply descends again. The queue and the rectangle
 * being laid out are shared by the whole program.
 */
#include "engine/ui/Layout.h"

#include "engine/objects/AtStart.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

#include <unordered_set>

REGISTER(Layout)
{
    c.Operation<&Layout::Mark>("MarkForRebuild");
    c.Operation<&Layout::Rebuild>("Rebuild");
}

namespace
{
std::vector<Ref<RectTransform>> s_marked;
std::unordered_set<int> s_markedIds; ///< of the same
RectTransform* s_current = nullptr;  ///< being laid out, with all below it

const AtStart s_added = []
{
    Frame::Add(Phase::Reset,
               []
               {
                   s_marked.clear();
                   s_markedIds.clear();
               });
};
} // namespace

/// A rectangle knows its elements only while it is shown. Scripts measure hidden ones too, before they show them.
template <class F>
void Layout::ForEachElement(const RectTransform& rect, F&& visit)
{
    if (!rect.sceneObject()->isTemplate() && rect.sceneObject()->activeInHierarchy())
    {
        // Reads the size anew at each step, because a visit may change the list.
        for (std::size_t i = 0; i < rect.elements().size(); ++i)
            visit(*rect.elements()[i]);
        return;
    }
    const auto& components = rect.sceneObject()->components();
    for (std::size_t i = 0; i < components.size(); ++i)
        if (Component& component = *components[i]; component.enabled() && !component.isDestroyPending() &&
                                                   component.classRecord().Is(ClassOf<UIElement>()))
            visit(static_cast<UIElement&>(component));
}

// Combines what the elements of a rectangle say about its size. Minimum, preferred and flexible
// size are decided separately: the highest priority wins, and the larger value among equals. If
// one element prefers 100 with priority 0 and another 50 with priority 1, the result is 50. A
// negative value is no statement and leaves the word to others.
LayoutSize Layout::SizeOf(const RectTransform& rect, int axis)
{
    LayoutSize result;
    int priorities[3] = {INT_MIN, INT_MIN, INT_MIN};
    float* values[3] = {&result.minimum, &result.preferred, &result.flexible};
    ForEachElement(rect,
                   [&](const UIElement& element)
                   {
                       LayoutSize size = element.GetLayoutSize(axis);
                       int priority = element.layoutPriority();
                       const float said[3] = {size.minimum, size.preferred, size.flexible};
                       for (int i = 0; i < 3; ++i)
                           if (said[i] >= 0 && (priority > priorities[i] ||
                                                (priority == priorities[i] && said[i] > *values[i])))
                           {
                               priorities[i] = priority;
                               *values[i] = said[i];
                           }
                   });
    for (float* value : values)
        *value = std::max(*value, 0.0f);
    // A minimum of 80 raises a preferred size of 50 to 80.
    result.preferred = std::max(result.preferred, result.minimum);
    return result;
}

// Asks only the elements that the rectangle knows while it is shown, unlike ForEachElement.
bool Layout::Has(const RectTransform& rect, UIElement::Part part)
{
    for (const UIElement* element : rect.elements())
        if (element->m_part == part)
            return true;
    return false;
}

void Layout::Mark(RectTransform& rect)
{
    if (s_current && rect.IsChildOf(s_current))
        return; // its turn comes in this very pass
    RectTransform* root = &rect;
    // Climbs while the parent is a layout group, since a group's own size may depend on its
    // children. An entry in a list in a plain panel marks the list, not the panel.
    for (RectTransform* above = RectTransform::Of(rect.parent());
         above && Has(*above, UIElement::Part::LayoutGroup); above = RectTransform::Of(above->parent()))
        root = above;
    // Neither a group around it nor a part of its own: there is nothing to lay out.
    if (root == &rect && !Has(rect, UIElement::Part::LayoutGroup) && !Has(rect, UIElement::Part::SizeFitter))
        return;
    // The set keeps a rectangle from being queued twice.
    if (s_markedIds.insert(root->id()).second)
        s_marked.emplace_back(root);
}

void Layout::MarkGroup(RectTransform& rect)
{
    if (Has(rect, UIElement::Part::LayoutGroup))
        Mark(rect);
}

// Children come first, because a group adds up what they have measured.
void Layout::Measure(Transform& at, int axis)
{
    for (int i = 0; i < at.childCount(); ++i)
        if (at.GetChild(i)->sceneObject()->activeSelf())
            Measure(*at.GetChild(i), axis);
    if (const RectTransform* rect = RectTransform::Of(&at))
        ForEachElement(*rect, [axis](UIElement& element) { element.MeasureLayout(axis); });
}

void Layout::ApplyParts(const RectTransform& rect, UIElement::Part part, int axis)
{
    ForEachElement(rect,
                   [&](UIElement& element)
                   {
                       if (element.m_part == part)
                           Log::Guard([&] { element.ApplyLayout(axis); });
                   });
}

// Goes from the outside in. The rectangle first fits its own size, then its group distributes that
// size among the children, and only then do they lay out their own contents.
void Layout::Apply(Transform& at, int axis)
{
    if (const RectTransform* rect = RectTransform::Of(&at))
    {
        ApplyParts(*rect, UIElement::Part::SizeFitter, axis);
        bool hasGroup = false;
        ForEachElement(*rect, [&](const UIElement& element)
                       { hasGroup |= element.m_part == UIElement::Part::LayoutGroup; });
        if (hasGroup)
        {
            // A group that leaves its children their sizes needs to know them.
            for (Transform* child : at.children())
                if (const RectTransform* below = RectTransform::Of(child);
                    below && child->sceneObject()->activeSelf())
                    ApplyParts(*below, UIElement::Part::SizeFitter, axis);
            ApplyParts(*rect, UIElement::Part::LayoutGroup, axis);
        }
    }
    for (int i = 0; i < at.childCount(); ++i)
        if (at.GetChild(i)->sceneObject()->activeSelf())
            Apply(*at.GetChild(i), axis);
}

void Layout::Rebuild(RectTransform& rect)
{
    // Remembers the outer rectangle, so that a rebuild started from within another one restores it
    // at the end.
    RectTransform* before = std::exchange(s_current, &rect);
    // The order of the axes matters: a text that wraps knows its height only when its width is
    // settled.
    for (int axis : {0, 1})
    {
        Measure(rect, axis);
        Apply(rect, axis);
    }
    s_current = before;
}

void Layout::RebuildMarked()
{
    // What is laid out may mark others. Two that never agree go on in the next frame.
    constexpr int c_maxRounds = 10;
    for (int round = 0; round < c_maxRounds && !s_marked.empty(); ++round)
    {
        auto depth = [](const Ref<RectTransform>& rect)
        {
            int above = 0;
            for (const Transform* at = rect; at; at = at->parent())
                ++above;
            return above;
        };
        // Empties the queue before the work, so that marks made during it wait for the next round.
        auto marked = std::exchange(s_marked, {});
        s_markedIds = {}; // clearing one that was large once takes long for ever
        // Outer rectangles come first, since they may resize those inside them. Equal depths keep
        // the order in which they were marked.
        std::stable_sort(marked.begin(), marked.end(),
                         [&](const auto& a, const auto& b) { return depth(a) < depth(b); });
        for (const Ref<RectTransform>& rect : marked)
            // What is hidden by now marks itself again when it is shown.
            if (rect && rect->sceneObject() && rect->sceneObject()->activeInHierarchy())
                Rebuild(*rect);
    }
}
