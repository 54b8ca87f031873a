#include "engine/ui/Button.h"

#include "engine/objects/Register.h"

REGISTER(Button, Selectable)
{
    c.Field<&Button::onClick>("onClick");
    c.Operation<&Button::OnPointerClick>("OnPointerClick");
    c.Operation<&Button::OnSubmit>("OnSubmit");
}

void Button::OnPointerClick(PointerEvent& event)
{
    if (Takes(event) && onClick)
        onClick->Invoke();
}

void Button::OnSubmit(PointerEvent&)
{
    if (!isActiveAndEnabled() || !IsInteractable())
        return;
    // Nobody holds it down, so it shows for a moment that it was pressed.
    ShowState(State::Pressed, true);
    ShowState(state(), false);
    if (onClick)
        onClick->Invoke();
}
