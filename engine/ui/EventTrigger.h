#pragma once

#include "engine/objects/Event.h"
#include "engine/ui/EventSystem.h"

/// Calls listeners for the kinds of events in its list, and ignores all others.
class EventTrigger : public Component
{
    REGISTERED(EventTrigger)

public:
    class Entry : public Counted
    {
        REGISTERED(Entry)

    public:
        EventKind kind = EventKind::PointerClick;
        Ref<Event<Ref<PointerEvent>>> callback = New<Event<Ref<PointerEvent>>>();
    };
    std::vector<Ref<Entry>> triggers;

    /// Entry for a kind of event, created if it is missing.
    Event<Ref<PointerEvent>>& On(EventKind kind);

    /// Called by the event system.
    bool Handle(EventKind kind, PointerEvent* event);
};
