/*
 * Lays out children one after another along `m_along` and side by side on the other axis.
 * `MeasureLayout` combines the sizes of the children into `m_sizes`, which `ApplyLayout` then
 * reads to divide the real room along the row, so an axis has to be measured before it is applied.
 * Both get their sizes from `SizeOfChild`, which keeps them in agreement about control and
 * expansion.
 */
#include "engine/ui/LinearLayoutGroup.h"

#include "engine/objects/Register.h"
#include "engine/ui/Layout.h"

REGISTER(LinearLayoutGroup, LayoutGroup)
{
    using Group = LinearLayoutGroup;
    c.Property<&Group::spacing, &Group::setSpacing>("spacing", Marks::All);
    c.Property<&Group::childControlWidth, &Group::setChildControlWidth>("childControlWidth", Marks::All);
    c.Property<&Group::childControlHeight, &Group::setChildControlHeight>("childControlHeight", Marks::All);
    c.Property<&Group::childForceExpandWidth, &Group::setChildForceExpandWidth>("childForceExpandWidth",
                                                                                Marks::All);
    c.Property<&Group::childForceExpandHeight, &Group::setChildForceExpandHeight>("childForceExpandHeight",
                                                                                  Marks::All);
}

REGISTER(HorizontalLayoutGroup, LinearLayoutGroup) {}
REGISTER(VerticalLayoutGroup, LinearLayoutGroup) {}

LayoutSize LinearLayoutGroup::SizeOfChild(const RectTransform& child, int axis) const
{
    // A child that is not controlled counts with its present size as both minimum and preferred,
    // so it cannot be squeezed.
    LayoutSize size = m_controls[axis] ? Layout::SizeOf(child, axis)
                                       : LayoutSize{child.size()[axis], child.size()[axis], 0};
    // Expansion gives even a child without a flexible size a share of 1; larger shares stay.
    if (m_expands[axis])
        size.flexible = std::max(size.flexible, 1.0f);
    return size;
}

void LinearLayoutGroup::MeasureLayout(int axis)
{
    LayoutSize total{0, 0, 0};
    const auto& children = CollectChildren();
    for (const RectTransform* child : children)
    {
        LayoutSize size = SizeOfChild(*child, axis);
        if (axis == m_along)
            total = {total.minimum + size.minimum, total.preferred + size.preferred,
                     total.flexible + size.flexible};
        else
            total = {std::max(total.minimum, size.minimum), std::max(total.preferred, size.preferred),
                     std::max(total.flexible, size.flexible)};
    }
    float around = PaddingOf(axis);
    // The check for no children matters: the unsigned count minus 1 would wrap around to a huge
    // number.
    if (axis == m_along && !children.empty())
        around += m_spacing * static_cast<float>(children.size() - 1);
    total.minimum += around;
    // Children with minimums 20 and 30, preferred sizes 50 and 40, spacing 5 and padding 10 give a
    // minimum of 65 and a preferred size of 105.
    total.preferred = std::max(total.preferred + around, total.minimum);
    m_sizes[axis] = total;
}

void LinearLayoutGroup::ApplyLayout(int axis)
{
    const auto& children = CollectChildren();
    float room = rectTransform()->size()[axis];
    auto place = [&](RectTransform& child, float start, float size)
    {
        // A child that is not controlled is aligned within its slot instead: one of 40 in a slot
        // of 100 moves by 30 when centered.
        if (m_controls[axis])
            Place(child, axis, start, size);
        else
            Place(child, axis, start + (size - child.size()[axis]) * AlignmentOn(axis));
    };
    if (axis != m_along)
    {
        for (RectTransform* child : children)
        {
            LayoutSize size = SizeOfChild(*child, axis);
            // Never below the minimum, as `std::clamp` needs ordered bounds. With room 100 and
            // padding 10, a child preferring 50 gets 50, or 90 if it is flexible; its minimum
            // holds even where it does not fit.
            float most = std::max(size.flexible > 0 ? room : size.preferred, size.minimum);
            float given = std::clamp(room - PaddingOf(axis), size.minimum, most);
            place(*child, StartOf(axis, given), given);
        }
        return;
    }
    const LayoutSize& total = m_sizes[axis];
    float surplus = std::max(room - total.preferred, 0.0f);
    float start = PaddingBefore(axis);
    // Nobody takes the surplus, so the row is aligned as a block. `StartOf` subtracts the padding
    // itself, so it is taken out of the total here.
    if (surplus > 0 && total.flexible <= 0)
        start = StartOf(axis, total.preferred - PaddingOf(axis));
    float share = total.flexible > 0 ? surplus / total.flexible : 0;
    // Too little room takes from each what it wants beyond its minimum, in proportion.
    float wish = total.preferred - total.minimum;
    // For the total of 65 to 105 above, room 85 grants 20 / 40 = 0.5: both children get 35, and
    // with spacing and padding that fills 85. With room to spare it is 1.
    float granted = wish > 0 ? Clamp01((room - total.minimum) / wish) : 0;
    for (RectTransform* child : children)
    {
        LayoutSize size = SizeOfChild(*child, axis);
        float given = Lerp(size.minimum, size.preferred, granted) + size.flexible * share;
        place(*child, start, given);
        start += given + m_spacing;
    }
}
