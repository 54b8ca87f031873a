#pragma once

#include "engine/ui/EventHandlers.h"
#include "engine/ui/Image.h"
#include "engine/ui/PointerEvent.h"

/// Base of controls that can be pressed.
class Selectable : public UIElement,
                   public PointerDownHandler,
                   public PointerUpHandler,
                   public PointerEnterHandler,
                   public PointerExitHandler,
                   public SelectHandler,
                   public DeselectHandler
{
    REGISTERED(Selectable)

public:
    /// Visual change between states.
    enum class Transition : std::uint8_t
    {
        None,
        Tint,
        Sprite
    };
    enum class State : std::uint8_t
    {
        Normal,
        Pressed,
        Disabled
    };

    bool interactable() const { return m_interactable; }
    void setInteractable(bool interactable);
    /// Whether it is interactable, and so are all fade groups above it.
    bool IsInteractable() const;

    /// Graphic that shows the state; by default the one on its object.
    Graphic* targetGraphic() const { return m_targetGraphic; }
    void setTargetGraphic(Ref<Graphic> graphic);
    Transition transition() const { return m_transition; }
    void setTransition(Transition transition);

    Color normalColor = c_white;
    Color pressedColor{0.78f, 0.78f, 0.78f, 1};
    Color disabledColor{0.78f, 0.78f, 0.78f, 0.5f};
    float fadeDuration = 0.1f; ///< in seconds of real time
    Ref<Sprite> pressedSprite;
    Ref<Sprite> disabledSprite;

    State state() const;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void OnSelect(PointerEvent&) override {}
    void OnDeselect(PointerEvent&) override {}

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnCanvasGroupChanged() override;

    virtual void ShowState(State state, bool instant);
    /// True for the left button, on an active control that is interactable.
    bool Takes(const PointerEvent& event) const;

private:
    bool m_interactable = true;
    Transition m_transition = Transition::Tint;
    Ref<Graphic> m_targetGraphic;
    bool m_isDown = false;
    bool m_isInside = false;
};

ENUMERATION(Selectable::Transition)
ENUMERATION(Selectable::State)
