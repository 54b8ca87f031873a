#pragma once

#include "engine/ui/LayoutGroup.h"

/// Places children in a row or a column.
class LinearLayoutGroup : public LayoutGroup
{
    REGISTERED(LinearLayoutGroup)

public:
    float spacing() const { return m_spacing; }
    void setSpacing(float spacing) { Set(m_spacing, spacing); }
    /// Whether children get their requested size; otherwise they keep their own.
    bool childControlWidth() const { return m_controls[0]; }
    void setChildControlWidth(bool control) { Set(m_controls[0], control); }
    bool childControlHeight() const { return m_controls[1]; }
    void setChildControlHeight(bool control) { Set(m_controls[1], control); }
    /// Whether children share all of the remaining space.
    bool childForceExpandWidth() const { return m_expands[0]; }
    void setChildForceExpandWidth(bool expand) { Set(m_expands[0], expand); }
    bool childForceExpandHeight() const { return m_expands[1]; }
    void setChildForceExpandHeight(bool expand) { Set(m_expands[1], expand); }

protected:
    explicit LinearLayoutGroup(int along) : m_along(along) {}

    void MeasureLayout(int axis) override;
    void ApplyLayout(int axis) override;

private:
    LayoutSize SizeOfChild(const RectTransform& child, int axis) const;

    int m_along; ///< axis of the row
    float m_spacing = 0;
    std::array<bool, 2> m_controls{true, true};
    std::array<bool, 2> m_expands{true, true};
};

class HorizontalLayoutGroup : public LinearLayoutGroup
{
    REGISTERED(HorizontalLayoutGroup)

public:
    HorizontalLayoutGroup() : LinearLayoutGroup(0) {}
};

class VerticalLayoutGroup : public LinearLayoutGroup
{
    REGISTERED(VerticalLayoutGroup)

public:
    VerticalLayoutGroup() : LinearLayoutGroup(1) {}
};
