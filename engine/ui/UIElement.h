#pragma once

#include "engine/ui/RectTransform.h"

class Canvas;

/// Requested size of a rectangle along one axis. Negative values are undefined.
struct LayoutSize
{
    float minimum = -1;
    float preferred = -1;
    float flexible = -1; ///< share of the remaining space
};

/// Base of components that need a rectangle. Their object gets it in the call that adds the element. Derived
/// classes that override a step must call that of the base.
class UIElement : public Component
{
    REGISTERED(UIElement)

public:
    RectTransform* rectTransform() const { return RectTransform::Of(transform()); }
    /// Nearest canvas on the object or above it, enabled or not.
    Canvas* canvas() const;

    // Layout, for one axis at a time: 0 for the width, 1 for the height.

    virtual LayoutSize GetLayoutSize(int /*axis*/) const { return {}; }
    /// The element with the highest priority on an object determines its size.
    virtual int layoutPriority() const { return 0; }

protected:
    /// Type of an element, for quick checks by the canvas.
    enum class Part : std::uint8_t
    {
        Other,
        Graphic,
        Canvas,
        Group,
        LayoutElement,
        LayoutGroup,
        SizeFitter
    };
    explicit UIElement(Part part = Part::Other) : m_part(part) {}

    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;

    /// Called after size or pivot of the rectangle have changed. Like those below, only while enabled.
    virtual void OnRectChanged() {}
    /// Called after a canvas above it was added, removed, or has changed its sorting.
    virtual void OnCanvasHierarchyChanged() {}
    /// Called after a fade group above it has changed whether it takes input.
    virtual void OnCanvasGroupChanged() {}

    /// Calculates the result of `GetLayoutSize`. Children are measured first.
    virtual void MeasureLayout(int /*axis*/) {}
    /// Sets its own size and position, or those of its children. Parents come first, widths before heights.
    virtual void ApplyLayout(int /*axis*/) {}

private:
    friend class RectTransform;
    friend class Canvas;
    friend class CanvasContent;
    friend class CanvasGroup;
    friend class Layout;

    Part m_part;
    mutable Ref<Canvas> m_canvas; ///< from the last look-up; null looks it up again
};
