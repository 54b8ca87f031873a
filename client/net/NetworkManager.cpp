/*
 * Holds a login and a gate connection and passes what happens on the active one to script
 * callbacks. Connect replaces the connection in its slot, adds the manager's handlers and makes it
 * active; Update drives the active connection alone. Requests store their actions by send id, and
 * OnMessageInvoke later picks the matching one or falls back to onMessageInvoke. Successful
 * connects, responses, pushes and resumes all tell the heartbeat that the server is alive.
 */
#include "client/net/NetworkManager.h"

#include "client/core/PersistentObject.h"
#include "client/net/LuaSerialization.h"
#include "client/net/NetworkDefine.h"
#include "client/net/NetworkHeartbeat.h"
#include "client/net/NetworkInterface.h"
#include "engine/device/Device.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

REGISTER_ENUM(Network::NetworkManager::InterfaceType)
{
    c.Value("LOGIN", Network::NetworkManager::InterfaceType::LOGIN);
    c.Value("GATE", Network::NetworkManager::InterfaceType::GATE);
}

REGISTER(Network::NetworkManager, Component)
{
    c.Property<&NetworkManager::Instance>("Instance");
    c.Callback<&NetworkManager::onConnectEvent>("onConnectEvent");
    c.Callback<&NetworkManager::onErrorEvent>("onErrorEvent");
    c.Callback<&NetworkManager::onDisconnectedEvent>("onDisconnectedEvent");
    c.Callback<&NetworkManager::onSendInvalid>("onSendInvalid");
    c.Callback<&NetworkManager::onMessageInvoke>("onMessageInvoke");
    c.Callback<&NetworkManager::onMessage>("onMessage");
    c.Callback<&NetworkManager::onApplicationPause>("onApplicationPause");
    c.Operation<&NetworkManager::ConnectLogin>("ConnectLogin");
    c.Operation<&NetworkManager::ConnectGate>("ConnectGate");
    c.Operation<&NetworkManager::IsConnecting>("IsConnecting");
    c.Operation<&NetworkManager::NetworkInvoke>("NetworkInvoke", {nullptr, nullptr});
    c.Operation<&NetworkManager::OnMessageInvoke>("OnMessageInvoke");
    c.Operation<&NetworkManager::OnMessage>("OnMessage");
    c.Operation<&NetworkManager::HeartbeatTimeOut>("HeartbeatTimeOut");
    c.Operation<&NetworkManager::Reset>("Reset");
    c.Operation<&NetworkManager::OnDisable>("OnDisable");
    c.Property<&NetworkManager::loginNetworkInterface>("loginNetworkInterface");
    c.Property<&NetworkManager::gateNetworkInterface>("gateNetworkInterface");
    c.Property<&NetworkManager::activeNetworkInterface>("activeNetworkInterface");
}

namespace Network
{

namespace
{
constexpr double c_resumeDelay = 1; ///< seconds until scripts are notified that the program goes on
} // namespace

NetworkManager* NetworkManager::Instance()
{
    if (m_Instance)
        return m_Instance;
    SceneObject* object = MakePersistentObject("Network");
    m_Instance = object->AddComponent<NetworkManager>();
    m_Instance->m_NetworkHeartbeat = object->AddComponent<NetworkHeartbeat>();
    if (NetworkDefine::testlog && Device::facts.developmentBuild)
        NetworkDefine::ClearLog();
    return m_Instance;
}

void NetworkManager::Start()
{
    NetworkDefine::isDebug = Device::facts.developmentBuild;
}

void NetworkManager::Update()
{
    // A handler called from within may connect anew or call Reset, which changes the member, so
    // the local reference keeps the connection alive until its Update returns.
    if (Ref<NetworkInterface> active = m_ActiveNetworkInterface)
        active->Update();
}

// The old connection is reset, so its end brings no event. The handlers are added before Connect
// adds its own, so scripts hear of a CONNECT before the receiver exists. If Connect throws, as for
// a name that cannot be looked up, the new connection stays in its slot and active, but without a
// socket.
void NetworkManager::Connect(Ref<NetworkInterface>& connection, const std::string& ip, std::int32_t port)
{
    if (connection)
        connection->Reset();
    connection = New<NetworkInterface>();
    NetworkEvent& events = *connection->netEvent();
    events.Add(NetworkEventType::CONNECT, {this, &NetworkManager::OnConnected});
    events.Add(NetworkEventType::DISCONNECTED, {this, &NetworkManager::OnDisconnected});
    events.Add(NetworkEventType::ERROR, {this, &NetworkManager::OnError});
    m_ActiveNetworkInterface = connection;
    connection->Connect(ip, port);
}

void NetworkManager::ConnectLogin(const std::string& ip, std::int32_t port)
{
    Connect(m_LoginNetworkInterface, ip, port);
}

void NetworkManager::ConnectGate(const std::string& ip, std::int32_t port)
{
    if (Ref<NetworkInterface> login = std::exchange(m_LoginNetworkInterface, nullptr))
        login->Reset();
    Connect(m_GateNetworkInterface, ip, port);
}

// Unlike NetworkInterface::Valid, this ignores whether the device has a network.
bool NetworkManager::IsConnecting() const
{
    return m_ActiveNetworkInterface && m_ActiveNetworkInterface->connected();
}

// GATE is also the answer when nothing is active.
NetworkManager::InterfaceType NetworkManager::activeType() const
{
    return m_ActiveNetworkInterface && m_ActiveNetworkInterface == m_LoginNetworkInterface
               ? InterfaceType::LOGIN
               : InterfaceType::GATE;
}

void NetworkManager::OnConnected(NetworkEventData data)
{
    // A failed connect starts no beat. A successful one must, since the heartbeat does not resume
    // by itself after it has stopped.
    if (data.ToString().empty() && m_NetworkHeartbeat)
        m_NetworkHeartbeat->Reset();
    Log::Guard([&] { onConnectEvent(activeType(), data); });
}

void NetworkManager::OnError(NetworkEventData data)
{
    Log::Guard([&] { onErrorEvent(activeType(), data); });
}

void NetworkManager::OnDisconnected(NetworkEventData data)
{
    NetworkDefine::WriteLogFormat("NetworkManager::OnDisconnected:{0} <gate={1} reson={2}>",
                                  activeType() == InterfaceType::LOGIN ? "LOGIN" : "GATE", data.ToString());
    Log::Guard([&] { onDisconnectedEvent(activeType(), data); });
}

void NetworkManager::NetworkInvoke(std::string_view identity, std::string_view operation,
                                   Action<> normalAction, Action<> errorAction)
{
    // Read before Send, so that the actions are in place under this id before the request leaves.
    // If an action is already stored under the id, try_emplace keeps it and the new one is not
    // used.
    std::int32_t sendId = LuaSerialization::messageSendId();
    if (normalAction)
        m_NormalActions.try_emplace(sendId, std::move(normalAction));
    if (errorAction)
        m_ErrorActions.try_emplace(sendId, std::move(errorAction));
    LuaSerialization::Send(identity, operation);
}

void NetworkManager::OnMessageInvoke(std::int32_t state, std::int32_t sendId)
{
    if (m_NetworkHeartbeat)
        m_NetworkHeartbeat->OnKeepActive();
    // The action is taken out of the map before it is called, so it runs at most once and may
    // itself send requests that change the map. Example: state 2 with sendId 7 looks in
    // m_ErrorActions only; if 7 is not there, onMessageInvoke(2, 7) is called.
    if (state == c_normal || state == c_error)
        if (auto waiting = (state == c_normal ? m_NormalActions : m_ErrorActions).extract(sendId))
            return waiting.mapped()();
    onMessageInvoke(state, sendId);
}

void NetworkManager::OnMessage()
{
    if (m_NetworkHeartbeat)
        m_NetworkHeartbeat->OnKeepActive();
    onMessage();
}

void NetworkManager::HeartbeatTimeOut()
{
    // Takes the same way to the scripts as a real disconnect, but the socket stays open and no
    // DISCONNECTED event is dispatched.
    OnDisconnected({"HeartbeatTimeOut"});
}

void NetworkManager::Reset()
{
    m_ActiveNetworkInterface = nullptr;
    // Each slot is emptied before its connection is reset, so code that runs during the reset
    // finds none.
    for (Ref<NetworkInterface>* connection : {&m_LoginNetworkInterface, &m_GateNetworkInterface})
        if (Ref<NetworkInterface> ended = std::exchange(*connection, nullptr))
            ended->Reset();
    LuaSerialization::isReplyInUse = false;
    LuaSerialization::Resert();
}

void NetworkManager::OnDisable()
{
    // Close leaves a DISCONNECTED event waiting. m_ActiveNetworkInterface is kept, because Update
    // can deliver that event only through it.
    for (Ref<NetworkInterface>* connection : {&m_LoginNetworkInterface, &m_GateNetworkInterface})
        if (Ref<NetworkInterface> ended = std::exchange(*connection, nullptr))
            ended->Close();
}

void NetworkManager::OnDestroy()
{
    OnDisable();
    for (auto* callback : {&onConnectEvent, &onErrorEvent, &onDisconnectedEvent})
        callback->Clear();
    onSendInvalid.Clear();
    onMessageInvoke.Clear();
    onMessage.Clear();
    onApplicationPause.Clear();
}

// Example: the program resumes at 10.0 s and is paused again at 10.4 s. The notice of the resume,
// due at 11.0 s, is stopped, and scripts hear only of the new pause.
void NetworkManager::OnPause(bool paused)
{
    if (const Ref<Routine> before = std::exchange(m_tellingPause, nullptr))
        StopRoutine(before); // the program has not gone on for long
    m_tellingPause = TellPause(paused);
    StartRoutine(m_tellingPause);
}

Ref<Routine> NetworkManager::TellPause(bool paused)
{
    if (!m_ActiveNetworkInterface)
        co_return;
    if (!paused)
    {
        // Restarts the count of silence, so that the time spent paused does not read as a timeout.
        if (m_NetworkHeartbeat)
            m_NetworkHeartbeat->Reset();
        // In unscaled time, which routines do not wait in.
        double end = Clock::unscaledTime() + c_resumeDelay;
        while (!Clock::HasCome(end, Clock::unscaledTime()))
            co_await NextFrame();
    }
    Log::Guard([&] { onApplicationPause(paused); });
}

} // namespace Network
