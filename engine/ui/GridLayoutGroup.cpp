/*
 * Measures and places children in equal cells, one axis per call. MeasureLayout turns the number
 * of children and the constraint into a least and a wanted size; ApplyLayout gives children the
 * cell size in the horizontal pass and places them on both axes in the vertical one. The height of
 * a flexible grid depends on the columns that fit the current width, so the width must be settled
 * before the vertical axis is measured.
 */
#include "engine/ui/GridLayoutGroup.h"

#include "engine/objects/Register.h"

REGISTER_ENUM(GridLayoutGroup::Corner)
{
    c.Value("UpperLeft", GridLayoutGroup::Corner::UpperLeft);
    c.Value("UpperRight", GridLayoutGroup::Corner::UpperRight);
    c.Value("LowerLeft", GridLayoutGroup::Corner::LowerLeft);
    c.Value("LowerRight", GridLayoutGroup::Corner::LowerRight);
}

REGISTER_ENUM(GridLayoutGroup::Axis)
{
    c.Value("Horizontal", GridLayoutGroup::Axis::Horizontal);
    c.Value("Vertical", GridLayoutGroup::Axis::Vertical);
}

REGISTER_ENUM(GridLayoutGroup::Constraint)
{
    c.Value("Flexible", GridLayoutGroup::Constraint::Flexible);
    c.Value("FixedColumnCount", GridLayoutGroup::Constraint::FixedColumnCount);
    c.Value("FixedRowCount", GridLayoutGroup::Constraint::FixedRowCount);
}

REGISTER(GridLayoutGroup, LayoutGroup)
{
    using Grid = GridLayoutGroup;
    c.Property<&Grid::cellSize, &Grid::setCellSize>("cellSize", Marks::All);
    c.Property<&Grid::spacing, &Grid::setSpacing>("spacing", Marks::All);
    c.Property<&Grid::startCorner, &Grid::setStartCorner>("startCorner", Marks::All);
    c.Property<&Grid::startAxis, &Grid::setStartAxis>("startAxis", Marks::All);
    c.Property<&Grid::constraint, &Grid::setConstraint>("constraint", Marks::All);
    c.Property<&Grid::constraintCount, &Grid::setConstraintCount>("constraintCount", Marks::All);
}

int GridLayoutGroup::CountThatFit(int axis) const
{
    // Cell and gap together. If they add up to nothing or less, any number fits, and callers limit
    // the result by the number of children.
    float pitch = m_cellSize[axis] + m_spacing[axis];
    if (pitch <= 0)
        return INT_MAX;
    // A hair more, since sums of fractions may fall just short.
    float room = rectTransform()->size()[axis] - PaddingOf(axis) + m_spacing[axis] + 0.001f;
    // The last cell needs no gap after it, so room has one spacing added. With a width of 320,
    // cells of 100, gaps of 10 and no padding, 330 / 110 gives 3. At least one cell counts as
    // fitting, however narrow the rectangle.
    return std::max(1, static_cast<int>(room / pitch));
}

float GridLayoutGroup::Extent(int axis, int cells) const
{
    // Gaps lie only between cells: 3 cells of 100 with gaps of 10 take 3 * 110 - 10 = 320.
    return static_cast<float>(cells) * (m_cellSize[axis] + m_spacing[axis]) - m_spacing[axis];
}

void GridLayoutGroup::MeasureLayout(int axis)
{
    int count = static_cast<int>(CollectChildren().size());
    // Division rounded up: 7 children with 3 in a line need 6 / 3 + 1 = 3 lines.
    auto linesOf = [count](int inLine) { return (count - 1) / inLine + 1; };
    int least = 1, wanted = 1;
    // True if the constraint fixes the count on the measured axis itself. If it fixes the other
    // axis, the count here follows from the number of children.
    bool fixed = m_constraint == (axis ? Constraint::FixedRowCount : Constraint::FixedColumnCount);
    if (fixed)
        least = wanted = m_constraintCount;
    else if (m_constraint != Constraint::Flexible)
        least = wanted = linesOf(m_constraintCount);
    else if (axis == 0)
        wanted = static_cast<int>(std::ceil(std::sqrt(static_cast<float>(count))));
    else
        least = wanted = linesOf(std::min(CountThatFit(0), std::max(count, 1)));
    // The lower limit of 1 below matters without children, where the computed counts can be 0.
    float around = PaddingOf(axis);
    m_sizes[axis] = {around + Extent(axis, std::max(least, 1)), around + Extent(axis, std::max(wanted, 1)),
                     -1};
}

void GridLayoutGroup::ApplyLayout(int axis)
{
    const auto& children = CollectChildren();
    if (axis == 0)
    {
        // Sizes first; places need both, so that the vertical pass sets them.
        for (RectTransform* child : children)
        {
            child->setAnchorMin({0, 1});
            child->setAnchorMax({0, 1});
            child->setSizeDelta(m_cellSize);
        }
        return;
    }
    int count = static_cast<int>(children.size());
    if (count == 0)
        return;
    int columns = CountThatFit(0), rows = CountThatFit(1);
    if (m_constraint == Constraint::FixedColumnCount)
        rows = (count - 1) / m_constraintCount + 1, columns = m_constraintCount;
    else if (m_constraint == Constraint::FixedRowCount)
        columns = (count - 1) / m_constraintCount + 1, rows = m_constraintCount;

    bool byRows = m_startAxis == Axis::Horizontal;
    // Clamping to the number of children keeps empty cells out of the extent, so a short line is
    // aligned by what it holds. The clamp needs a count of at least 1, hence the return above.
    int inLine = std::clamp(byRows ? columns : rows, 1, count), lines = (count - 1) / inLine + 1;
    int across = byRows ? inLine : lines, down = byRows ? lines : inLine;
    float left = StartOf(0, Extent(0, across)), top = StartOf(1, Extent(1, down));
    bool fromRight = m_startCorner == Corner::UpperRight || m_startCorner == Corner::LowerRight;
    // Relies on both lower corners coming last in the enumeration.
    bool fromBottom = m_startCorner >= Corner::LowerLeft;
    for (int i = 0; i < count; ++i)
    {
        // With 5 children in rows of 3, child 3 gets column 0 and row 1. Starting from the lower
        // right mirrors both, which gives column 2 and row 0.
        int column = byRows ? i % inLine : i / inLine, row = byRows ? i / inLine : i % inLine;
        if (fromRight)
            column = across - 1 - column;
        if (fromBottom)
            row = down - 1 - row;
        Place(*children[i], 0, left + static_cast<float>(column) * (m_cellSize.x + m_spacing.x));
        Place(*children[i], 1, top + static_cast<float>(row) * (m_cellSize.y + m_spacing.y));
    }
}
