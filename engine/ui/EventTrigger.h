#pragma once

#include "engine/objects/Event.h"
#include "engine/ui/EventSystem.h"

/// Calls listeners for the kinds of events that are in its list, and takes part in no others.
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

    /// The entry for the kind, made when there is none.
    Event<Ref<PointerEvent>>& On(EventKind kind);

    /// For the event system.
    bool Handle(EventKind kind, PointerEvent* event);
};
