/*
 * Drops the callbacks of all triggers; the list is emptied first, so it holds no entry while they
 * go.
 */
#include "client/gui/touch/XEventTrigger.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XEventTrigger, EventTrigger)
{
    c.Interface<XIEvent>();
    c.Operation<&XEventTrigger::ClearEvent>("ClearEvent");
}

void XEventTrigger::ClearEvent()
{
    for (const Ref<Entry>& entry : std::exchange(triggers, {}))
        if (entry)
            Drop(entry->callback);
}
