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

LayoutSize Layout::SizeOf(const RectTransform& rect, int axis)
{
    LayoutSize result;
    int priorities[3] = {INT_MIN, INT_MIN, INT_MIN};
    float* values[3] = {&result.minimum, &result.preferred, &result.flexible};
    for (const UIElement* element : rect.elements())
    {
        LayoutSize size = element->GetLayoutSize(axis);
        int priority = element->layoutPriority();
        const float said[3] = {size.minimum, size.preferred, size.flexible};
        for (int i = 0; i < 3; ++i)
            if (said[i] >= 0 &&
                (priority > priorities[i] || (priority == priorities[i] && said[i] > *values[i])))
            {
                priorities[i] = priority;
                *values[i] = said[i];
            }
    }
    for (float* value : values)
        *value = std::max(*value, 0.0f);
    result.preferred = std::max(result.preferred, result.minimum);
    return result;
}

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
    for (RectTransform* above = RectTransform::Of(rect.parent());
         above && Has(*above, UIElement::Part::LayoutGroup); above = RectTransform::Of(above->parent()))
        root = above;
    if (root == &rect && !Has(rect, UIElement::Part::LayoutGroup) && !Has(rect, UIElement::Part::SizeFitter))
        return;
    if (s_markedIds.insert(root->id()).second)
        s_marked.emplace_back(root);
}

void Layout::MarkGroup(RectTransform& rect)
{
    if (Has(rect, UIElement::Part::LayoutGroup))
        Mark(rect);
}

void Layout::Measure(Transform& at, int axis)
{
    if (!at.sceneObject()->activeInHierarchy())
        return;
    for (int i = 0; i < at.childCount(); ++i)
        Measure(*at.GetChild(i), axis);
    if (const RectTransform* rect = RectTransform::Of(&at))
        for (std::size_t i = 0; i < rect->elements().size(); ++i)
            rect->elements()[i]->MeasureLayout(axis);
}

void Layout::ApplyParts(const RectTransform& rect, UIElement::Part part, int axis)
{
    for (std::size_t i = 0; i < rect.elements().size(); ++i)
        if (rect.elements()[i]->m_part == part)
            Log::Guard([&] { rect.elements()[i]->ApplyLayout(axis); });
}

void Layout::Apply(Transform& at, int axis)
{
    if (!at.sceneObject()->activeInHierarchy())
        return;
    if (const RectTransform* rect = RectTransform::Of(&at))
    {
        ApplyParts(*rect, UIElement::Part::SizeFitter, axis);
        if (Has(*rect, UIElement::Part::LayoutGroup))
        {
            // A group that leaves its children their sizes needs to know them.
            for (Transform* child : at.children())
                if (const RectTransform* below = RectTransform::Of(child))
                    ApplyParts(*below, UIElement::Part::SizeFitter, axis);
            ApplyParts(*rect, UIElement::Part::LayoutGroup, axis);
        }
    }
    for (int i = 0; i < at.childCount(); ++i)
        Apply(*at.GetChild(i), axis);
}

void Layout::Rebuild(RectTransform& rect)
{
    RectTransform* before = std::exchange(s_current, &rect);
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
        auto marked = std::exchange(s_marked, {});
        s_markedIds = {}; // clearing one that was large once takes long for ever
        std::stable_sort(marked.begin(), marked.end(),
                         [&](const auto& a, const auto& b) { return depth(a) < depth(b); });
        for (const Ref<RectTransform>& rect : marked)
            if (rect && rect->sceneObject())
                Rebuild(*rect);
    }
}
