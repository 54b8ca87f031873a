/*
 * Keeps one delayed call of NetSend pending, which checks for silence, sends a request and then
 * arms the next call. Signs of life only move m_TickResponeTime forward. NetSend does not rearm
 * itself when there is no valid connection or the silence has lasted too long, so Reset must be
 * called to start the beat again.
 */
#include "client/net/NetworkHeartbeat.h"

#include "client/core/XLogger.h"
#include "client/net/LuaSerialization.h"
#include "client/net/NetworkDefine.h"
#include "client/net/NetworkInterface.h"
#include "client/net/NetworkManager.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER(Network::NetworkHeartbeat, Component)
{
    c.Operation<&NetworkHeartbeat::NetSend>("NetSend"); // the delayed call finds it by name
}

namespace Network
{

namespace
{
constexpr float c_period = 5;
} // namespace

void NetworkHeartbeat::OnCreate()
{
    m_Timeout = static_cast<float>(NetworkDefine::HeartbeatTimeout);
    OnKeepActive();
}

void NetworkHeartbeat::Reset()
{
    OnKeepActive();
    LoopInvoke();
}

void NetworkHeartbeat::LoopInvoke()
{
    // Without this, a Reset during a running beat would leave two calls pending.
    CancelInvoke();
    Invoke("NetSend", c_period, 0, true);
}

void NetworkHeartbeat::NetSend()
{
    NetworkManager& manager = *NetworkManager::Instance();
    NetworkInterface* connection = manager.activeNetworkInterface();
    if (!connection || !connection->Valid())
        return;
    // Whole seconds are compared: with m_Timeout at 10, a silence of 10.9 s counts as 10 and
    // passes, one of 11.0 s does not.
    double elapsed = std::floor(Clock::unscaledTime() - m_TickResponeTime);
    if (elapsed > m_Timeout)
    {
        NetworkDefine::WriteLogFormat("NetworkHeartbeat::NetSend():{0} <timeout={1} out={2}>", m_Timeout,
                                      elapsed);
        XLogger::ERROR_Format("NetworkHeartbeat::NetSend() timeout={0}  out={1}", m_Timeout, elapsed);
        return manager.HeartbeatTimeOut();
    }
    {
        LuaSerialization::SetAside aside;
        manager.NetworkInvoke("IKeepActive", "keepActive", {this, &NetworkHeartbeat::OnKeepActive});
    }
    LoopInvoke();
}

void NetworkHeartbeat::OnKeepActive()
{
    m_TickResponeTime = Clock::unscaledTime();
}

} // namespace Network
