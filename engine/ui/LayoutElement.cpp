/*
 * Reports changes of a rectangle's layout settings to the layout. Property setters reach `Tell`
 * when a value really changes, and `Tell` marks the rectangle only while the component is active
 * and enabled. Values set before that are not lost, since `OnEnable` marks the rectangle as well.
 */
#include "engine/ui/LayoutElement.h"

#include "engine/objects/Register.h"
#include "engine/ui/Layout.h"

REGISTER(LayoutElement, UIElement)
{
    c.Property<&LayoutElement::ignoreLayout, &LayoutElement::setIgnoreLayout>("ignoreLayout", Marks::All);
    c.Property<&LayoutElement::minWidth, &LayoutElement::setMinWidth>("minWidth", Marks::All);
    c.Property<&LayoutElement::minHeight, &LayoutElement::setMinHeight>("minHeight", Marks::All);
    c.Property<&LayoutElement::preferredWidth, &LayoutElement::setPreferredWidth>("preferredWidth",
                                                                                  Marks::All);
    c.Property<&LayoutElement::preferredHeight, &LayoutElement::setPreferredHeight>("preferredHeight",
                                                                                    Marks::All);
    c.Property<&LayoutElement::flexibleWidth, &LayoutElement::setFlexibleWidth>("flexibleWidth", Marks::All);
    c.Property<&LayoutElement::flexibleHeight, &LayoutElement::setFlexibleHeight>("flexibleHeight",
                                                                                  Marks::All);
    c.Property<&LayoutElement::layoutPriority, &LayoutElement::setLayoutPriority>("layoutPriority",
                                                                                  Marks::All);
}

void LayoutElement::Tell()
{
    if (isActiveAndEnabled())
        Layout::Mark(*rectTransform());
}

void LayoutElement::OnEnable()
{
    UIElement::OnEnable();
    Tell();
}

void LayoutElement::OnDisable()
{
    UIElement::OnDisable();
    // Marks directly, not through `Tell`, which does nothing for a component that is not active
    // and enabled; the rectangle still has to be laid out again without these sizes.
    Layout::Mark(*rectTransform());
}
