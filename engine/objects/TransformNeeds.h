#pragma once

#include "engine/objects/Class.h"

/// Component classes that work only on a certain kind of transform. Their objects get it in the call that adds the
/// component, hidden or not, so that whoever fills a page before it is shown finds it. What derives from them needs
/// it too.
struct TransformNeeds
{
    /// At program start: TransformNeeds(ClassOf<UIElement>(), ClassOf<RectTransform>()).
    TransformNeeds(const Class& component, const Class& transform);

    /// None when any transform will do.
    static const Class* Of(const Class& component);
};
