#pragma once

#include "engine/ui/UIElement.h"

/// Calculates sizes and positions of rectangles from their content.
class Layout
{
public:
    REGISTERED_VALUE(Layout)

    /// Combined layout size of the elements on the rectangle; never negative.
    static LayoutSize SizeOf(const RectTransform& rect, int axis);

    /// Call it after the size or the requested size of the rectangle has changed. The topmost affected group
    /// is laid out in the rebuild pass.
    static void Mark(RectTransform& rect);
    /// Call it after changes of its children, which only matter when the rectangle has a group.
    static void MarkGroup(RectTransform& rect);
    /// Lays out all below the rectangle at once, whether or not it is shown. Only what is switched off by itself below
    /// it keeps its place.
    static void Rebuild(RectTransform& rect);
    /// Called by the rebuild pass.
    static void RebuildMarked();

private:
    template <class F>
    static void ForEachElement(const RectTransform& rect, F&& visit);
    static void Measure(Transform& at, int axis);
    static void Apply(Transform& at, int axis);
    static bool Has(const RectTransform& rect, UIElement::Part part);
    static void ApplyParts(const RectTransform& rect, UIElement::Part part, int axis);
};
