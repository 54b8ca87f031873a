#pragma once

#include "engine/ui/UIElement.h"

/// Fades all below it and says whether it takes input. Several on one object multiply.
class CanvasGroup : public UIElement
{
    REGISTERED(CanvasGroup)

public:
    CanvasGroup() : UIElement(Part::Group) {}

    float alpha = 1;
    bool blocksRaycasts = true; ///< off: pointers pass through to what lies behind
    bool ignoreParentGroups = false;

    bool interactable() const { return m_interactable; }
    void setInteractable(bool interactable);

    /// What all groups on the object and above it say together.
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
