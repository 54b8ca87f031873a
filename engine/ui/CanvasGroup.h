#pragma once

#include "engine/ui/UIElement.h"

/// Sets the opacity of everything below it, and whether that takes input. Several on one object multiply.
class CanvasGroup : public UIElement
{
    REGISTERED(CanvasGroup)

public:
    CanvasGroup() : UIElement(Part::Group) {}

    float alpha = 1;
    bool blocksRaycasts = true; ///< false: pointers pass through to the elements behind
    bool ignoreParentGroups = false;

    bool interactable() const { return m_interactable; }
    void setInteractable(bool interactable);

    /// Combined effect of all groups on the object and above it.
    struct Effect
    {
        float alpha = 1;
        bool interactable = true;
        bool blocksRaycasts = true;
    };
    static Effect On(const Transform& transform);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Tell();

    bool m_interactable = true;
};
