/*
 * Makes the event callback and the four pointer handlers of the voice button available to scripts,
 * which can also call the handlers directly.
 */
#include "client/gui/controls/XVoiceClickDown.h"

#include "engine/objects/Register.h"
#include "engine/ui/PointerEvent.h"

REGISTER(XVoiceClickDown, Component)
{
    c.Callback<&XVoiceClickDown::onEventType>("onEventType");
    c.Operation<&XVoiceClickDown::OnPointerDown>("OnPointerDown");
    c.Operation<&XVoiceClickDown::OnPointerUp>("OnPointerUp");
    c.Operation<&XVoiceClickDown::OnPointerExit>("OnPointerExit");
    c.Operation<&XVoiceClickDown::OnPointerEnter>("OnPointerEnter");
}
