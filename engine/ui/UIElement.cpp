#include "engine/ui/UIElement.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(UIElement, Component)
{
    c.Property<&UIElement::rectTransform>("rectTransform");
}

void UIElement::OnCreate()
{
    if (!rectTransform())
        sceneObject()->AddComponent<RectTransform>();
}

void UIElement::OnEnable()
{
    rectTransform()->m_elements.push_back(this);
}

void UIElement::OnDisable()
{
    std::erase(rectTransform()->m_elements, this);
}
