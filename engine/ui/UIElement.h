#pragma once

#include "engine/ui/RectTransform.h"

class Canvas;

/// What a rectangle wants to be along one axis. Negative values say nothing.
struct LayoutSize
{
    float minimum = -1;
    float preferred = -1;
    float flexible = -1; ///< its share of what is left over
};

/// Base of all that works on a rectangle, which its object has from the call on that adds the element. A class that
/// overrides a step calls its base's too.
class UIElement : public Component
{
    REGISTERED(UIElement)

public:
    RectTransform* rectTransform() const { return RectTransform::Of(transform()); }
    /// The nearest one, on the object or above it, switched on or not.
    Canvas* canvas() const;

    // Layout, for one axis at a time: 0 for the width, 1 for the height.

    virtual LayoutSize GetLayoutSize(int /*axis*/) const { return {}; }
    /// Among the elements of an object, the higher ones hold.
    virtual int layoutPriority() const { return 0; }

protected:
    /// What the canvas must tell apart quickly.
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

    /// The rectangle has another size or pivot. Only while enabled, as what follows.
    virtual void OnRectChanged() {}
    /// A canvas on the way up has come, gone, or changed how it sorts.
    virtual void OnCanvasHierarchyChanged() {}
    /// A fade group on the way up takes input or no longer does.
    virtual void OnCanvasGroupChanged() {}

    /// Works out what `GetLayoutSize` says; the children have done so already.
    virtual void MeasureLayout(int /*axis*/) {}
    /// Sets sizes and places, its own or its children's. Parents come first, widths before heights.
    virtual void ApplyLayout(int /*axis*/) {}

private:
    friend class RectTransform;
    friend class Canvas;
    friend class CanvasContent;
    friend class CanvasGroup;
    friend class Layout;

    Part m_part;
    mutable Ref<Canvas> m_canvas; ///< as last looked up; none looks again
};
