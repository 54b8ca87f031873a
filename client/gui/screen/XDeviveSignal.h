#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

class Ping;

namespace XGUI
{

/// Measures the time to the game server and back, for the signal display.
class XDeviveSignal : public Component
{
    REGISTERED(XDeviveSignal)

public:
    XDeviveSignal();
    ~XDeviveSignal() override;

    /// Seconds until it gives up; only above 0.
    int Timeout() const { return s_timeout; }
    void setTimeout(int seconds);

    /// Asks the server of the active connection. Nothing without one.
    void CreatePing(Action<int> callback);
    /// Waits for the answer and tells the milliseconds: 0 without a network, -1 when the server stays silent.
    void StartPing();
    void CleanPing();

private:
    Ref<Routine> Poll();

    static inline State<int> s_timeout = 2;
    std::unique_ptr<Ping> m_ping;
    Action<int> m_callback;
    Ref<Routine> m_poll;
};

} // namespace XGUI
