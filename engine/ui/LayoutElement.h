/*
 * Holds minimum, preferred and flexible sizes for both axes of a rectangle and hands them out
 * through `GetLayoutSize`. Each setter stores its value through `Set`, which calls `Tell` on a
 * real change so that the layout is marked. While `ignoreLayout` is on, the sizes stay stored but
 * a default `LayoutSize` is returned instead.
 */
#pragma once

#include "engine/ui/UIElement.h"

/// Overrides the layout size of its rectangle. Negative values override nothing.
class LayoutElement : public UIElement
{
    REGISTERED(LayoutElement)

public:
    LayoutElement() : UIElement(Part::LayoutElement) {}

    /// Whether layout groups ignore it.
    bool ignoreLayout() const { return m_ignoreLayout; }
    void setIgnoreLayout(bool ignore) { Set(m_ignoreLayout, ignore); }
    float minWidth() const { return m_sizes[0].minimum; }
    void setMinWidth(float width) { Set(m_sizes[0].minimum, width); }
    float minHeight() const { return m_sizes[1].minimum; }
    void setMinHeight(float height) { Set(m_sizes[1].minimum, height); }
    float preferredWidth() const { return m_sizes[0].preferred; }
    void setPreferredWidth(float width) { Set(m_sizes[0].preferred, width); }
    float preferredHeight() const { return m_sizes[1].preferred; }
    void setPreferredHeight(float height) { Set(m_sizes[1].preferred, height); }
    float flexibleWidth() const { return m_sizes[0].flexible; }
    void setFlexibleWidth(float share) { Set(m_sizes[0].flexible, share); }
    float flexibleHeight() const { return m_sizes[1].flexible; }
    void setFlexibleHeight(float share) { Set(m_sizes[1].flexible, share); }
    void setLayoutPriority(int priority) { Set(m_priority, priority); }

    LayoutSize GetLayoutSize(int axis) const override
    {
        return m_ignoreLayout ? LayoutSize() : m_sizes[axis];
    }
    int layoutPriority() const override { return m_priority; }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    template <class T>
    void Set(T& field, T value)
    {
        // Stores first and compares with the old value after, so `Tell` runs with the new state in
        // place and a repeated value causes no layout.
        if (std::exchange(field, value) != value)
            Tell();
    }
    void Tell();

    bool m_ignoreLayout = false;
    // Index 0 is the width, 1 the height, like the axis of `GetLayoutSize`.
    std::array<LayoutSize, 2> m_sizes;
    int m_priority = 1;
};
