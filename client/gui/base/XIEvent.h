#pragma once

#include "engine/objects/Event.h"

/// A widget that can drop every listener it holds, those of scripts too.
class XIEvent
{
public:
    REGISTERED_VALUE(XIEvent)

    virtual ~XIEvent() = default;
    virtual void ClearEvent() = 0;

protected:
    /// Ends an event of the widget. Whoever still holds it calls nobody any more.
    template <class... A>
    static void Drop(Ref<Event<A...>>& event)
    {
        if (event)
            event->RemoveAllListeners();
        event = nullptr;
    }
};
