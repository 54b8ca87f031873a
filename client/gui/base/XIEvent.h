#pragma once

#include "engine/objects/Event.h"

/// Widget that can remove all its listeners, those of scripts included.
class XIEvent
{
public:
    REGISTERED_VALUE(XIEvent)

    virtual ~XIEvent() = default;
    virtual void ClearEvent() = 0;

protected:
    /// Ends an event of the widget: it has no listeners afterwards, also for code that still holds it.
    template <class... A>
    static void Drop(Ref<Event<A...>>& event)
    {
        if (event)
            event->RemoveAllListeners();
        event = nullptr;
    }
};
