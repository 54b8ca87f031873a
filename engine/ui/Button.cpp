#include "engine/ui/Button.h"

#include "engine/objects/Register.h"

REGISTER(Button, Selectable)
{
    c.Field<&Button::onClick>("onClick");
    c.Operation<&Button::OnPointerClick>("OnPointerClick");
    c.Operation<&Button::OnSubmit>("OnSubmit");
    c.Operation<[](Button& self) { self.ShowState(self.state(), false); }>("EndSubmit");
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
    Invoke("EndSubmit", fadeDuration, 0, true);
    if (onClick)
        onClick->Invoke();
}
