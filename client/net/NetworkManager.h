#pragma once

#include "client/net/NetworkEvent.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

namespace Network
{

class NetworkHeartbeat;
class NetworkInterface;

/// The scripts' way to the game servers: first to the login server, then to the gate server. One connection at a time
/// is active; requests go out over it, and its events, responses and pushes reach the callbacks below.
class NetworkManager : public Component
{
    REGISTERED(NetworkManager)

public:
    enum class InterfaceType : std::int32_t
    {
        LOGIN = 0,
        GATE = 1
    };

    /// The states of a response.
    static constexpr std::int32_t c_normal = 0, c_error = 2;

    /// Made at the first use.
    static NetworkManager* Instance();

    Action<InterfaceType, NetworkEventData> onConnectEvent; ///< a connect has worked, or failed with an error
    Action<InterfaceType, NetworkEventData> onErrorEvent;
    Action<InterfaceType, NetworkEventData> onDisconnectedEvent;
    Action<> onSendInvalid; ///< a request found no connection; called now and then
    /// A response. Its state is 0, or 2 when it tells an error.
    Action<std::int32_t /*state*/, std::int32_t /*sendId*/> onMessageInvoke;
    Action<> onMessage; ///< a push
    Action<bool /*isPaused*/> onApplicationPause;

    /// Ends the connection of the same kind without an event. Errors of the address are the caller's.
    void ConnectLogin(const std::string& ip, std::int32_t port);
    /// Ends the login connection, too.
    void ConnectGate(const std::string& ip, std::int32_t port);
    bool IsConnecting() const; ///< in fact: is connected

    /// Sends what was written; one of the actions gets the response in place of `onMessageInvoke`.
    void NetworkInvoke(std::string_view identity, std::string_view operation, Action<> normalAction = {},
                       Action<> errorAction = {});
    void OnMessageInvoke(std::int32_t state, std::int32_t sendId);
    void OnMessage();
    /// Tells the scripts, who decide what becomes of the connection.
    void HeartbeatTimeOut();
    /// Ends all connections without an event.
    void Reset();
    /// Closes all connections.
    void OnDisable() override;

    const Ref<NetworkInterface>& loginNetworkInterface() const { return m_LoginNetworkInterface; }
    const Ref<NetworkInterface>& gateNetworkInterface() const { return m_GateNetworkInterface; }
    const Ref<NetworkInterface>& activeNetworkInterface() const { return m_ActiveNetworkInterface; }

protected:
    void Start() override;
    void Update() override;
    void OnPause(bool paused) override;
    void OnDestroy() override;

private:
    using ActionsById = std::unordered_map<std::int32_t, Action<>>;

    void Connect(Ref<NetworkInterface>& connection, const std::string& ip, std::int32_t port);
    InterfaceType activeType() const;
    void OnConnected(NetworkEventData data);
    void OnError(NetworkEventData data);
    void OnDisconnected(NetworkEventData data);
    Ref<Routine> TellPause(bool paused);

    Ref<NetworkInterface> m_LoginNetworkInterface;
    Ref<NetworkInterface> m_GateNetworkInterface;
    Ref<NetworkInterface> m_ActiveNetworkInterface;
    ActionsById m_NormalActions; ///< by send id
    ActionsById m_ErrorActions;
    Ref<NetworkHeartbeat> m_NetworkHeartbeat;
    Ref<Routine> m_tellingPause;

    static inline State<Ref<NetworkManager>> m_Instance;
};

} // namespace Network

ENUMERATION(Network::NetworkManager::InterfaceType)
