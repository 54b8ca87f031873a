#include "engine/objects/TransformNeeds.h"

namespace
{
/// Components with their transforms. Made at first use, since others register before main runs.
std::vector<std::pair<const Class*, const Class*>>& All()
{
    static std::vector<std::pair<const Class*, const Class*>> s_all;
    return s_all;
}
} // namespace

TransformNeeds::TransformNeeds(const Class& component, const Class& transform)
{
    All().emplace_back(&component, &transform);
}

const Class* TransformNeeds::Of(const Class& component)
{
    for (auto [needing, transform] : All())
        if (component.Is(*needing))
            return transform;
    return nullptr;
}
