/*
 * Measures the time to the server in separate steps: CreatePing prepares the ping and the
 * callback, StartPing begins to wait for the answer, and CleanPing ends it all. Poll is the
 * routine that waits and reports the time.
 */
#include "client/gui/screen/XDeviveSignal.h"

#include "client/net/NetworkInterface.h"
#include "client/net/NetworkManager.h"
#include "engine/device/Device.h"
#include "engine/io/Ping.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

using namespace XGUI;

REGISTER(XDeviveSignal, Component)
{
    c.Property<&XDeviveSignal::Timeout, &XDeviveSignal::setTimeout>("Timeout");
    c.Operation<&XDeviveSignal::CreatePing>("CreatePing");
    c.Operation<&XDeviveSignal::StartPing>("StartPing");
    c.Operation<&XDeviveSignal::CleanPing>("CleanPing");
}

// Defined here because the header only declares Ping, and destroying the unique_ptr needs the
// complete type.
XDeviveSignal::XDeviveSignal() = default;
XDeviveSignal::~XDeviveSignal() = default;

void XDeviveSignal::setTimeout(int seconds)
{
    if (seconds > 0)
        s_timeout = seconds;
}

void XDeviveSignal::CreatePing(Action<int> callback)
{
    const Ref<Network::NetworkInterface>& server =
        Network::NetworkManager::Instance()->activeNetworkInterface();
    if (!callback || !server || server->remoteAddress().empty())
        return;
    m_ping = std::make_unique<Ping>(server->remoteAddress(), server->remotePort());
    m_callback = std::move(callback);
}

void XDeviveSignal::StartPing()
{
    if (!m_ping || !sceneObject()->activeInHierarchy())
        return;
    if (Device::facts.reachability == Reachability::None)
        return m_callback.Raise(0);
    // Ends an earlier wait, so that two routines do not both report to the callback.
    StopRoutine(m_poll);
    m_poll = StartRoutine(Poll());
}

void XDeviveSignal::CleanPing()
{
    // The routine must stop before the ping is released, as Poll dereferences m_ping after each
    // wait.
    StopRoutine(m_poll);
    m_poll = nullptr;
    m_callback.Clear();
    m_ping = nullptr;
}

Ref<Routine> XDeviveSignal::Poll()
{
    // With a timeout of 2 seconds, most is 20 and the loop waits at most 22 times, about 2.2
    // seconds.
    const int most = s_timeout * 10;
    for (int waits = 0; !m_ping->isDone() && waits <= most + 1; ++waits)
        co_await Seconds(0.1);
    m_callback.Raise(m_ping->time());
}
