/*
 * Carries events from the thread that dispatches them to the one that calls Update. Dispatch
 * queues an event with its handlers under the lock; Update takes the whole queue and raises it
 * after unlocking, so handlers may add or dispatch, and new events wait for the next Update.
 */
#include "client/net/NetworkEvent.h"

#include "client/core/XLogger.h"
#include "engine/objects/Register.h"

REGISTER(Network::NetworkEventData)
{
    c.Field<&NetworkEventData::error>("error");
    c.Operation<&NetworkEventData::ToString>("ToString");
}

REGISTER(Network::NetworkEvent, Counted) {}

namespace Network
{

void NetworkEvent::Add(NetworkEventType type, Action<NetworkEventData> handler)
{
    std::lock_guard lock(m_lock);
    Handler& present = m_EventMap[static_cast<std::size_t>(type)];
    Action<NetworkEventData> all;
    if (present)
        all.Add(*present);
    all.Add(handler);
    // A new list replaces the old one, so events already queued keep the handlers they were
    // dispatched with.
    present = std::make_shared<const Action<NetworkEventData>>(std::move(all));
}

void NetworkEvent::Dispatch(NetworkEventType type, NetworkEventData data)
{
    std::lock_guard lock(m_lock);
    // Without a handler the event is dropped, not kept for one added later.
    if (const Handler& handler = m_EventMap[static_cast<std::size_t>(type)])
        m_WaitThreadSyncEvent.push_back({handler, std::move(data)});
}

void NetworkEvent::Update()
{
    {
        // The frame never waits for another thread.
        std::unique_lock lock(m_lock, std::try_to_lock);
        // The queue stays as it is for the next Update.
        if (!lock)
            return XLogger::DEBUG("NetworkEvent::Update() Monitor.TryEnte  lock");
        m_ExecuteEvent = std::exchange(m_WaitThreadSyncEvent, {});
    }
    // By index: a handler may clear the queue.
    for (std::size_t i = 0; i < m_ExecuteEvent.size(); ++i)
    {
        // Moved out first, because Clear may destroy the element while its handler runs.
        EventObject event = std::move(m_ExecuteEvent[i]);
        event.action->Raise(std::move(event.data));
    }
    m_ExecuteEvent.clear();
}

void NetworkEvent::EndDispatch()
{
    std::lock_guard lock(m_lock);
    // Queued events hold their own handlers and are still raised, unlike after Clear.
    m_EventMap = {};
}

void NetworkEvent::Clear()
{
    std::lock_guard lock(m_lock);
    m_EventMap = {};
    m_WaitThreadSyncEvent.clear();
    m_ExecuteEvent.clear();
}

} // namespace Network
