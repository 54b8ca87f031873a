/*
 * Pairs kinds of pointer events with callbacks in one list: On finds or adds a callback, and
 * Handle invokes the matching ones.
 */
#include "engine/ui/EventTrigger.h"

#include "engine/objects/Register.h"

REGISTER(EventTrigger::Entry, Counted)
{
    c.Field<&Entry::kind>("kind");
    c.Field<&Entry::callback>("callback");
}

REGISTER(EventTrigger, Component)
{
    c.Field<&EventTrigger::triggers>("triggers");
    c.Operation<&EventTrigger::On>("On");
}

Event<Ref<PointerEvent>>& EventTrigger::On(EventKind kind)
{
    for (const Ref<Entry>& entry : triggers)
        if (entry && entry->kind == kind && entry->callback)
            return *entry->callback;
    triggers.push_back(New<Entry>());
    triggers.back()->kind = kind;
    return *triggers.back()->callback;
}

bool EventTrigger::Handle(EventKind kind, PointerEvent* event)
{
    bool handles = false;
    for (std::size_t i = 0; i < triggers.size(); ++i)
    {
        // The copied reference keeps the entry alive while its callback runs, and the index stays
        // usable if a listener adds entries through On.
        Ref<Entry> entry = triggers[i];
        if (!entry || entry->kind != kind)
            continue;
        // Set even without an event, so a call with null only asks whether the kind is listed.
        handles = true;
        if (event && entry->callback)
            entry->callback->Invoke(event);
    }
    return handles;
}
