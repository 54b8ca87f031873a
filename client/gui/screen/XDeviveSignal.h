#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

class Ping;

namespace XGUI
{

/// Measures the round-trip time to the game server for the signal display.
class XDeviveSignal : public Component
{
    REGISTERED(XDeviveSignal)

public:
    XDeviveSignal();
    ~XDeviveSignal() override;

    /// Timeout in seconds; must be above 0.
    int Timeout() const { return s_timeout; }
    void setTimeout(int seconds);

    /// Prepares a measurement for the server of the active connection. Does nothing without a connection.
    void CreatePing(Action<int> callback);
    /// Measures the time and calls back with milliseconds: 0 without a network, -1 after a timeout.
    void StartPing();
    void CleanPing();

private:
    Ref<Routine> Poll();

    static inline State<int> s_timeout = 2;
    std::unique_ptr<Ping> m_ping;
    Action<int /*milliseconds*/> m_callback;
    Ref<Routine> m_poll;
};

} // namespace XGUI
