/*
 * Declares a layout group whose cells share one size and spacing. The setters pass changes to Set,
 * while the two overrides do the work: MeasureLayout computes sizes per axis and ApplyLayout
 * positions the children. Both use the constraint to decide how many columns and rows there are.
 */
#pragma once

#include "engine/ui/LayoutGroup.h"

/// Places children in a grid of equal cells.
class GridLayoutGroup : public LayoutGroup
{
    REGISTERED(GridLayoutGroup)

public:
    // The order matters: ApplyLayout compares with LowerLeft to find the corners at the bottom.
    enum class Corner : std::uint8_t
    {
        UpperLeft,
        UpperRight,
        LowerLeft,
        LowerRight
    };
    enum class Axis : std::uint8_t
    {
        Horizontal,
        Vertical
    };
    enum class Constraint : std::uint8_t
    {
        Flexible, ///< as many columns as fit
        FixedColumnCount,
        FixedRowCount
    };

    Vector2 cellSize() const { return m_cellSize; }
    void setCellSize(Vector2 size) { Set(m_cellSize, size); }
    Vector2 spacing() const { return m_spacing; }
    void setSpacing(Vector2 spacing) { Set(m_spacing, spacing); }
    /// Corner of the first child.
    Corner startCorner() const { return m_startCorner; }
    void setStartCorner(Corner corner) { Set(m_startCorner, corner); }
    /// Direction in which cells are filled: rows first, or columns.
    Axis startAxis() const { return m_startAxis; }
    void setStartAxis(Axis axis) { Set(m_startAxis, axis); }
    Constraint constraint() const { return m_constraint; }
    void setConstraint(Constraint constraint) { Set(m_constraint, constraint); }
    int constraintCount() const { return m_constraintCount; }
    // Never below 1 through this setter, because the layout divides by it.
    void setConstraintCount(int count) { Set(m_constraintCount, std::max(count, 1)); }

protected:
    // Axis 0 is horizontal and 1 vertical, and the vertical pass reads the width that the
    // horizontal one left.
    void MeasureLayout(int axis) override;
    void ApplyLayout(int axis) override;

private:
    int CountThatFit(int axis) const;
    float Extent(int axis, int cells) const;

    Vector2 m_cellSize{100};
    Vector2 m_spacing{0};
    Corner m_startCorner = Corner::UpperLeft;
    Axis m_startAxis = Axis::Horizontal;
    Constraint m_constraint = Constraint::Flexible;
    // Columns or rows, depending on the constraint; a flexible grid ignores it.
    int m_constraintCount = 2;
};

ENUMERATION(GridLayoutGroup::Corner)
ENUMERATION(GridLayoutGroup::Axis)
ENUMERATION(GridLayoutGroup::Constraint)
