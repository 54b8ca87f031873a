/*
 * Invokes one event for an accepted click and for a submit alike; listeners attach to its public
 * field.
 */
#pragma once

#include "engine/objects/Event.h"
#include "engine/ui/Selectable.h"

class Button : public Selectable, public PointerClickHandler, public SubmitHandler
{
    REGISTERED(Button)

public:
    Ref<Event<>> onClick = New<Event<>>();

    void OnPointerClick(PointerEvent& event) override;
    void OnSubmit(PointerEvent& event) override;
};
