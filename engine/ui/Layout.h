#pragma once

#include "engine/ui/UIElement.h"

/// Gives rectangles their sizes and places after what is in them.
class Layout
{
public:
    REGISTERED_VALUE(Layout)

    /// What the elements on the rectangle say together; never negative.
    static LayoutSize SizeOf(const RectTransform& rect, int axis);

    /// The rectangle wants another size, or has one. The topmost group that this concerns is laid out in the
    /// rebuild pass.
    static void Mark(RectTransform& rect);
    /// The same for what only matters when there is a group on the rectangle: its children.
    static void MarkGroup(RectTransform& rect);
    /// Lays out all below the rectangle at once, whether or not it is shown. Only what is switched off by itself below
    /// it keeps its place.
    static void Rebuild(RectTransform& rect);
    /// For the rebuild pass.
    static void RebuildMarked();

private:
    template <class F>
    static void ForEachElement(const RectTransform& rect, F&& visit);
    static void Measure(Transform& at, int axis);
    static void Apply(Transform& at, int axis);
    static bool Has(const RectTransform& rect, UIElement::Part part);
    static void ApplyParts(const RectTransform& rect, UIElement::Part part, int axis);
};
