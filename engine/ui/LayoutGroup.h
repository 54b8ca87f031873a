#pragma once

#include "engine/ui/UIElement.h"

/// Alignment in a larger rectangle, row by row from the upper left.
enum class Anchor : std::uint8_t
{
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};

struct Padding
{
    float left = 0, right = 0, top = 0, bottom = 0;

    REGISTERED_VALUE(Padding)
    friend bool operator==(const Padding&, const Padding&) = default;
};

/// Base of components that place the children of their rectangle. Inactive children and those that ignore the
/// layout keep their positions. Derived classes override `ApplyLayout`: the horizontal pass comes first.
class LayoutGroup : public UIElement
{
    REGISTERED(LayoutGroup)

public:
    LayoutGroup() : UIElement(Part::LayoutGroup) {}

    const Padding& padding() const { return m_padding; }
    void setPadding(const Padding& padding) { Set(m_padding, padding); }
    Anchor childAlignment() const { return m_childAlignment; }
    void setChildAlignment(Anchor alignment) { Set(m_childAlignment, alignment); }

    LayoutSize GetLayoutSize(int axis) const override { return m_sizes[axis]; }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnRectChanged() override;
    void OnParentChanged() override;

    template <class T>
    void Set(T& field, T value)
    {
        if (std::exchange(field, value) != value)
            SetDirty();
    }
    void SetDirty();

    /// Children that take part, in order.
    const std::vector<RectTransform*>& CollectChildren();
    /// Sets position and size of a child, from the left or upper edge.
    static void Place(RectTransform& child, int axis, float start, float size);
    static void Place(RectTransform& child, int axis, float start);
    /// Distance from the edge to aligned content of that size, padding included.
    float StartOf(int axis, float size) const;
    float PaddingBefore(int axis) const { return axis ? m_padding.top : m_padding.left; }
    float PaddingOf(int axis) const
    {
        return axis ? m_padding.top + m_padding.bottom : m_padding.left + m_padding.right;
    }
    /// 0 for left or top, 1 for right or bottom.
    float AlignmentOn(int axis) const;

    std::array<LayoutSize, 2> m_sizes; ///< set by `MeasureLayout`

private:
    Padding m_padding;
    Anchor m_childAlignment = Anchor::UpperLeft;
    std::vector<RectTransform*> m_children;
};

ENUMERATION(Anchor)
