/*
 * Resizes a rectangle to the minimum or preferred size of its content, separately for each axis.
 * Setters, enabling and changes of the rectangle only mark it for layout; the size itself is set
 * in ApplyLayout.
 */
#include "engine/ui/ContentSizeFitter.h"

#include "engine/objects/Register.h"
#include "engine/ui/Layout.h"

REGISTER_ENUM(ContentSizeFitter::Fit)
{
    c.Value("Off", ContentSizeFitter::Fit::Off);
    c.Value("Minimum", ContentSizeFitter::Fit::Minimum);
    c.Value("Preferred", ContentSizeFitter::Fit::Preferred);
}

REGISTER(ContentSizeFitter, UIElement)
{
    using Fitter = ContentSizeFitter;
    c.Property<&Fitter::horizontalFit, &Fitter::setHorizontalFit>("horizontalFit", Marks::All);
    c.Property<&Fitter::verticalFit, &Fitter::setVerticalFit>("verticalFit", Marks::All);
}

void ContentSizeFitter::Set(int axis, Fit fit)
{
    // Stored even while disabled, since OnEnable marks the rectangle anyway.
    m_fits[axis] = fit;
    if (isActiveAndEnabled())
        Layout::Mark(*rectTransform());
}

void ContentSizeFitter::OnEnable()
{
    UIElement::OnEnable();
    Layout::Mark(*rectTransform());
}

void ContentSizeFitter::OnRectChanged()
{
    Layout::Mark(*rectTransform());
}

void ContentSizeFitter::ApplyLayout(int axis)
{
    if (m_fits[axis] == Fit::Off)
        return;
    RectTransform& rect = *rectTransform();
    LayoutSize wanted = Layout::SizeOf(rect, axis);
    float size = m_fits[axis] == Fit::Minimum ? wanted.minimum : wanted.preferred;
    // A size that already fits is left alone. Setting it regardless could come back through
    // OnRectChanged as a new mark, and the layout would not settle.
    if (rect.size()[axis] != size)
        rect.SetSizeWithCurrentAnchors(axis, size);
}
