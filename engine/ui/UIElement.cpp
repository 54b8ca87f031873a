/*
 * Enters an element in its rectangle's list while it is enabled and looks up its canvas on demand.
 * Enabling, disabling and a new parent are each reported to CanvasContent.
 */
#include "engine/ui/UIElement.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/TransformNeeds.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasContent.h"

REGISTER(UIElement, Component)
{
    c.Property<&UIElement::rectTransform>("rectTransform");
    c.Property<&UIElement::canvas>("canvas");
}

static const TransformNeeds s_needs(ClassOf<UIElement>(), ClassOf<RectTransform>());

Canvas* UIElement::canvas() const
{
    // Without a scene object there is nowhere to search, so the result is null.
    if (m_canvas || !sceneObject())
        return m_canvas;
    auto* found = sceneObject()->GetComponentInParent<Canvas>(true);
    if (isActiveAndEnabled()) // before it is first shown, it is not notified of a new parent
        m_canvas = found;
    return found;
}

void UIElement::OnEnable()
{
    rectTransform()->m_elements.push_back(this);
    CanvasContent::Change();
}

void UIElement::OnDisable()
{
    std::erase(rectTransform()->m_elements, this);
    CanvasContent::Change();
}

void UIElement::OnParentChanged()
{
    // The next canvas() call then searches from the new parent.
    m_canvas = nullptr;
    CanvasContent::Change();
}
