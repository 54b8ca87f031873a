#pragma once

#include "engine/objects/Action.h"

#include <mutex>
#include <optional>

namespace Network
{

enum class NetworkEventType : std::uint8_t
{
    CONNECT,
    DISCONNECTED,
    ERROR,
    DISCONNECT_INTERNAL ///< the connection asks itself to close
};

/// What scripts learn of a connection event.
struct NetworkEventData
{
    std::optional<std::string> error; ///< null or empty means success

    std::string ToString() const { return error.value_or(""); }

    REGISTERED_VALUE(NetworkEventData)
};

/// Carries a connection's events from any thread to the main thread.
class NetworkEvent : public Counted
{
    REGISTERED(NetworkEvent)

public:
    /// Main thread. Handlers of one type are called in the order added, for events dispatched from now on.
    void Add(NetworkEventType type, Action<NetworkEventData> handler);
    /// Any thread. Without a handler the event is dropped.
    void Dispatch(NetworkEventType type, NetworkEventData data = {});
    /// Main thread. What is dispatched meanwhile waits for the next call.
    void Update();
    /// Main thread. Events that wait still arrive, later ones do not.
    void EndDispatch();
    /// Main thread. Nothing arrives any more.
    void Clear();

private:
    /// Other threads only pass handlers on; they never look into them.
    using Handler = std::shared_ptr<const Action<NetworkEventData>>;
    struct EventObject
    {
        Handler action;
        NetworkEventData data;
    };

    std::mutex m_lock; ///< of the handlers and of what waits
    std::array<Handler, 4> m_EventMap;
    std::vector<EventObject> m_WaitThreadSyncEvent;
    std::vector<EventObject> m_ExecuteEvent; ///< being delivered
};

} // namespace Network
