/*
 * Turns four pointer handlers into one callback with a number; details of the event, such as its
 * position, are not passed on.
 */
#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/ui/EventHandlers.h"

/// Reports pointer events of the voice button: 1 pressed, 2 released, 3 left, 4 entered.
class XVoiceClickDown : public Component,
                        public PointerDownHandler,
                        public PointerUpHandler,
                        public PointerExitHandler,
                        public PointerEnterHandler
{
    REGISTERED(XVoiceClickDown)

public:
    // Listeners get nothing but the number, so the existing numbers must stay when handlers are
    // added.
    Action<std::int32_t> onEventType;

    void OnPointerDown(PointerEvent&) override { onEventType(1); }
    void OnPointerUp(PointerEvent&) override { onEventType(2); }
    void OnPointerExit(PointerEvent&) override { onEventType(3); }
    void OnPointerEnter(PointerEvent&) override { onEventType(4); }
};
