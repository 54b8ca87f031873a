#pragma once

#include "engine/objects/Class.h"

/// Component classes that require a certain kind of transform. Their objects get it in the call that adds the
/// component, hidden or not, so that code that fills a page before it is shown finds it. Derived classes
/// require it too.
struct TransformNeeds
{
    /// At program start: TransformNeeds(ClassOf<UIElement>(), ClassOf<RectTransform>()).
    TransformNeeds(const Class& component, const Class& transform);

    /// Null when any transform will do.
    static const Class* Of(const Class& component);
};
