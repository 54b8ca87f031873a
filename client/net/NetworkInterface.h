#pragma once

#include "client/net/NetworkEvent.h"

#include <atomic>
#include <system_error>

class TcpSocket;

namespace Network
{

class ByteStream;
class NetworkReceiver;
class NetworkSender;

/// Connection to a game server; each connect makes a new one. Main thread only; what other threads find out comes
/// through its events, when it is updated.
class NetworkInterface : public Counted
{
    REGISTERED(NetworkInterface)

public:
    NetworkInterface();
    ~NetworkInterface() override;

    std::atomic<bool> isConnecting = false;
    std::int32_t internetReachability = 0; ///< as of the last update; 0 without a network

    bool isDispose() const { return m_IsDispose; } ///< has been closed
    bool connected() const;
    std::int32_t remotePort() const { return m_RemotePort; }
    const std::string& remoteAddress() const { return m_RemoteAddress; }
    std::string endPoint() const;
    const Ref<NetworkReceiver>& networkReceiver() const { return m_NetworkReceiver; }
    const Ref<NetworkEvent>& netEvent() const { return m_Event; }
    const std::shared_ptr<TcpSocket>& socket() const { return m_Socket; }

    /// An address, or a name, which is looked up here and now. Whether it worked comes as a `CONNECT` event.
    void Connect(const std::string& ip, std::int32_t port);
    /// Hands over a finished frame. False when it cannot be sent.
    bool Send(const ByteStream& stream);
    /// Connected, and the device has a network.
    virtual bool Valid() const;
    /// Once a frame: delivers the events, then reads.
    void Update();
    /// Ends the connection without an event.
    void Reset();
    /// Ends it with a `DISCONNECTED` event the first time, unless `dispatch` is false.
    void Close(bool dispatch = true);
    /// Closes when the next events are delivered. An empty error gives no reason.
    void CloseLater(std::string error);

protected:
    std::shared_ptr<TcpSocket> m_Socket; ///< null while idle; threads that still use it keep it

private:
    void OnAsyncConnect(std::error_code error);
    void OnConnectInternal(const NetworkEventData& data);
    void OnCloseInternal(const NetworkEventData& data);
    void Drop();

    const std::int32_t m_number; ///< for the log
    bool m_IsDispose = false;
    std::int32_t m_RemotePort = 0;
    std::string m_RemoteAddress = "127.0.0.1";
    std::string m_DisconnectError;
    Ref<NetworkReceiver> m_NetworkReceiver;
    Ref<NetworkSender> m_NetworkSender;
    Ref<NetworkEvent> m_Event = New<NetworkEvent>();
};

} // namespace Network
