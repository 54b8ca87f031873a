/*
 * Shows on a target graphic whether a control is normal, pressed or disabled. Pointer events write
 * m_isDown and m_isInside, state() combines them with IsInteractable, and ShowState turns the
 * outcome into a colour fade or an override sprite. The state itself is not stored, so code that
 * changes one of its inputs has to call ShowState again. Pointer events and setInteractable fade
 * over fadeDuration, whereas enabling, canvas groups and changed properties take effect at once.
 */
#include "engine/ui/Selectable.h"

#include "engine/objects/LiveField.h"
#include "engine/ui/CanvasGroup.h"

REGISTER_ENUM(Selectable::Transition)
{
    c.Value("None", Selectable::Transition::None);
    c.Value("Tint", Selectable::Transition::Tint);
    c.Value("Sprite", Selectable::Transition::Sprite);
}

REGISTER_ENUM(Selectable::State)
{
    c.Value("Normal", Selectable::State::Normal);
    c.Value("Pressed", Selectable::State::Pressed);
    c.Value("Disabled", Selectable::State::Disabled);
}

REGISTER(Selectable, UIElement)
{
    c.Field<&Selectable::m_interactable>("interactable", Marks::Content);
    c.Field<&Selectable::m_transition>("transition", Marks::Content);
    c.Field<&Selectable::m_targetGraphic>("targetGraphic", Marks::Content);
    c.Property<&Selectable::interactable, &Selectable::setInteractable>("interactable");
    c.Property<&Selectable::transition, &Selectable::setTransition>("transition");
    c.Property<&Selectable::targetGraphic, &Selectable::setTargetGraphic>("targetGraphic");
    c.Field<&Selectable::fadeDuration>("fadeDuration");
    constexpr auto c_show = [](Selectable& self)
    {
        // Inactive ones can be skipped, since OnEnable shows the state with the values then set.
        if (self.isActiveAndEnabled())
            self.ShowState(self.state(), true);
    };
    LiveField<&Selectable::normalColor, c_show>(c, "normalColor");
    LiveField<&Selectable::pressedColor, c_show>(c, "pressedColor");
    LiveField<&Selectable::disabledColor, c_show>(c, "disabledColor");
    LiveField<&Selectable::pressedSprite, c_show>(c, "pressedSprite");
    LiveField<&Selectable::disabledSprite, c_show>(c, "disabledSprite");
    c.Operation<&Selectable::IsInteractable>("IsInteractable");
    c.Operation<&Selectable::OnPointerDown>("OnPointerDown");
    c.Operation<&Selectable::OnPointerUp>("OnPointerUp");
    c.Operation<&Selectable::OnPointerExit>("OnPointerExit");
}

void Selectable::OnCreate()
{
    // Keeps an assigned graphic. If none is found either, ShowState does nothing.
    if (!m_targetGraphic)
        m_targetGraphic = GetComponent<Graphic>();
}

void Selectable::OnEnable()
{
    UIElement::OnEnable();
    ShowState(state(), true);
}

void Selectable::OnDisable()
{
    // A release that happens while it is disabled may not arrive here; without the reset it could
    // come back looking pressed.
    m_isDown = m_isInside = false;
    if (m_transition == Transition::Tint && m_targetGraphic)
        m_targetGraphic->CrossFadeColor(c_white, 0, true);
    UIElement::OnDisable();
}

void Selectable::OnCanvasGroupChanged()
{
    ShowState(state(), true);
}

bool Selectable::IsInteractable() const
{
    // The transform is tested before it is dereferenced, so an object without one counts as not
    // interactable.
    return m_interactable && transform() && CanvasGroup::On(*transform()).interactable;
}

bool Selectable::Takes(const PointerEvent& event) const
{
    return event.button == PointerEvent::Left && isActiveAndEnabled() && IsInteractable();
}

Selectable::State Selectable::state() const
{
    // Disabled takes precedence over a held pointer. Moving out while holding shows Normal and
    // moving back in shows Pressed again, because m_isDown lasts until the release.
    return !IsInteractable() ? State::Disabled : m_isDown && m_isInside ? State::Pressed : State::Normal;
}

void Selectable::setInteractable(bool interactable)
{
    // The exchange yields the old value, so setting the same one again does not restart a fade.
    if (std::exchange(m_interactable, interactable) != interactable && isActiveAndEnabled())
        ShowState(state(), false);
}

void Selectable::setTransition(Transition transition)
{
    // Has to come before the assignment, while the old transition is still known. Otherwise its
    // tint would remain on the graphic under a transition that sets no colour.
    if (m_transition == Transition::Tint && m_targetGraphic)
        m_targetGraphic->CrossFadeColor(c_white, 0, true);
    m_transition = transition;
    if (isActiveAndEnabled())
        ShowState(state(), true);
}

void Selectable::setTargetGraphic(Ref<Graphic> graphic)
{
    m_targetGraphic = std::move(graphic);
    if (isActiveAndEnabled())
        ShowState(state(), true);
}

void Selectable::ShowState(State state, bool instant)
{
    if (!m_targetGraphic)
        return;
    bool pressed = state == State::Pressed, disabled = state == State::Disabled;
    if (m_transition == Transition::Tint)
        m_targetGraphic->CrossFadeColor(disabled  ? disabledColor
                                        : pressed ? pressedColor
                                                  : normalColor,
                                        instant ? 0 : fadeDuration, true);
    else if (m_transition == Transition::Sprite)
        if (auto* image = dynamic_cast<Image*>(m_targetGraphic.get()))
            image->setOverrideSprite(disabled ? disabledSprite : pressed ? pressedSprite : nullptr);
}

void Selectable::OnPointerDown(PointerEvent& event)
{
    if (event.button != PointerEvent::Left)
        return;
    // Recorded even while not interactable: state() still gives Disabled, and if the control
    // becomes interactable during the press, it shows Pressed.
    m_isDown = m_isInside = true;
    ShowState(state(), false);
}

void Selectable::OnPointerUp(PointerEvent& event)
{
    if (event.button != PointerEvent::Left)
        return;
    // m_isInside stays set, as the pointer may still be over the control.
    m_isDown = false;
    ShowState(state(), false);
}

void Selectable::OnPointerEnter(PointerEvent&)
{
    m_isInside = true;
    // Without a held press, being inside makes no difference to state(), so nothing needs to be
    // shown.
    if (m_isDown)
        ShowState(state(), false);
}

void Selectable::OnPointerExit(PointerEvent&)
{
    m_isInside = false;
    if (m_isDown)
        ShowState(state(), false);
}
