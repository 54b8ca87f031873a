#pragma once

#include "engine/objects/Component.h"

namespace Network
{

/// Sends a keep-alive request every few seconds, and notifies the network manager beside it when the server has been
/// silent for too long. All in unscaled time, since slow motion must not end a connection.
class NetworkHeartbeat : public Component
{
    REGISTERED(NetworkHeartbeat)

public:
    float m_Timeout = 0; ///< whole seconds of silence that are still allowed

    void Reset(); ///< restarts, as after a connect
    void NetSend();
    void OnKeepActive(); ///< any sign of life

protected:
    void OnCreate() override;

private:
    void LoopInvoke();

    double m_TickResponeTime = 0; ///< of the last sign of life
};

} // namespace Network
