/*
 * Gives layout groups their shared parts: choosing the children that take part, aligning content
 * and writing positions and sizes to the children. Changes of settings, rectangle or parent go
 * through `SetDirty`, which marks the rectangle only while the group is active and enabled. All
 * placing measures from the upper left corner, one axis at a time.
 */
#include "engine/ui/LayoutGroup.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LayoutElement.h"

REGISTER_ENUM(Anchor)
{
    c.Value("UpperLeft", Anchor::UpperLeft);
    c.Value("UpperCenter", Anchor::UpperCenter);
    c.Value("UpperRight", Anchor::UpperRight);
    c.Value("MiddleLeft", Anchor::MiddleLeft);
    c.Value("MiddleCenter", Anchor::MiddleCenter);
    c.Value("MiddleRight", Anchor::MiddleRight);
    c.Value("LowerLeft", Anchor::LowerLeft);
    c.Value("LowerCenter", Anchor::LowerCenter);
    c.Value("LowerRight", Anchor::LowerRight);
}

REGISTER(Padding)
{
    c.Constructor<float, float, float, float>();
    c.Field<&Padding::left>("left");
    c.Field<&Padding::right>("right");
    c.Field<&Padding::top>("top");
    c.Field<&Padding::bottom>("bottom");
}

REGISTER(LayoutGroup, UIElement)
{
    c.Property<&LayoutGroup::padding, &LayoutGroup::setPadding>("padding", Marks::All);
    c.Property<&LayoutGroup::childAlignment, &LayoutGroup::setChildAlignment>("childAlignment", Marks::All);
}

void LayoutGroup::SetDirty()
{
    if (isActiveAndEnabled())
        Layout::Mark(*rectTransform());
}

void LayoutGroup::OnEnable()
{
    UIElement::OnEnable();
    SetDirty();
}

void LayoutGroup::OnDisable()
{
    UIElement::OnDisable();
    Layout::Mark(*rectTransform());
}

void LayoutGroup::OnRectChanged()
{
    SetDirty();
}

void LayoutGroup::OnParentChanged()
{
    UIElement::OnParentChanged();
    SetDirty();
}

// Refills one member vector, so the returned reference holds the new list only until the next
// call. A `LayoutElement` that is disabled cannot exclude its child, even with `ignoreLayout` set.
const std::vector<RectTransform*>& LayoutGroup::CollectChildren()
{
    m_children.clear();
    for (Transform* child : transform()->children())
    {
        RectTransform* rect = RectTransform::Of(child);
        if (!rect || !rect->sceneObject()->activeSelf())
            continue;
        auto* element = rect->sceneObject()->GetComponent<LayoutElement>();
        if (!element || !element->enabled() || !element->ignoreLayout())
            m_children.push_back(rect);
    }
    return m_children;
}

float LayoutGroup::AlignmentOn(int axis) const
{
    int place = static_cast<int>(m_childAlignment);
    // Relies on the order of `Anchor`, three to a row: `MiddleRight` is 5, so 5 % 3 = 2 gives 1
    // across and 5 / 3 = 1 gives 0.5 down.
    return (axis ? place / 3 : place % 3) / 2.0f;
}

float LayoutGroup::StartOf(int axis, float size) const
{
    // With a width of 100, paddings of 10 and 20 and content of 40, 30 is left; centered content
    // starts at 10 + 15 = 25. Content that is too large makes this negative and, unless aligned to
    // the near edge, moves it into the padding.
    float left = rectTransform()->size()[axis] - size - PaddingOf(axis);
    return PaddingBefore(axis) + left * AlignmentOn(axis);
}

void LayoutGroup::Place(RectTransform& child, int axis, float start)
{
    child.setAnchorMin({0, 1});
    child.setAnchorMax({0, 1});
    Vector2 position = child.anchoredPosition();
    float size = child.size()[axis], pivot = child.pivot()[axis];
    // Vertical positions grow upwards from the upper edge, hence the minus: start 10, size 20 and
    // pivot 0.5 give -20.
    position[axis] = axis ? -start - size * (1 - pivot) : start + size * pivot;
    if (position != child.anchoredPosition())
        child.setAnchoredPosition(position);
}

void LayoutGroup::Place(RectTransform& child, int axis, float start, float size)
{
    child.setAnchorMin({0, 1});
    child.setAnchorMax({0, 1});
    Vector2 delta = child.sizeDelta();
    delta[axis] = size;
    if (delta != child.sizeDelta())
        child.setSizeDelta(delta);
    // Comes after the size, which the position is calculated from.
    Place(child, axis, start);
}
