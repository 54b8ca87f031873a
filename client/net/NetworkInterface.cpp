/*
 * Runs one TCP connection whose attempt to connect completes on a pool thread while the rest of
 * its state changes on the main thread. Connect starts the attempt, and its completion clears a
 * flag, dispatches an event and logs. Update then delivers the events, which create the receiver
 * or close the connection, and lets the receiver read. CloseLater leads through an event to
 * OnCloseInternal and Close, while Reset ends the connection silently. Close and Reset both finish
 * with Drop, which leaves the object idle.
 */
#include "client/net/NetworkInterface.h"

#include "client/core/XLogger.h"
#include "client/net/NetworkDefine.h"
#include "client/net/NetworkReceiver.h"
#include "client/net/NetworkSender.h"
#include "engine/device/Device.h"
#include "engine/io/Addresses.h"
#include "engine/io/OrThrow.h"
#include "engine/io/TcpSocket.h"
#include "engine/lua/LoopGuard.h"
#include "engine/lua/Protected.h"
#include "engine/objects/Register.h"

REGISTER(Network::NetworkInterface, Counted)
{
    c.Property<[](NetworkInterface& self) { return self.isConnecting.load(); }>("isConnecting");
    c.Field<&NetworkInterface::internetReachability>("internetReachability", Marks::Read);
    c.Property<&NetworkInterface::isDispose>("isDispose");
    c.Property<&NetworkInterface::connected>("connected");
    c.Property<&NetworkInterface::remotePort>("remotePort");
    c.Property<&NetworkInterface::remoteAddress>("remoteAddress");
    c.Property<&NetworkInterface::networkReceiver>("networkReceiver");
    c.Property<&NetworkInterface::netEvent>("netEvent");
    // To scripts a socket is its text.
    c.Property<[](NetworkInterface& self)
               { return self.m_Socket ? std::optional(self.endPoint()) : std::nullopt; }>("socket");
}

namespace Network
{

namespace
{
constexpr std::chrono::seconds c_timeout(5); ///< for a blocked send or receive

std::int32_t s_number = 0;

/// A silent name server counts as any wait of a script: else one that goes on asking would keep the game standing.
std::string Resolve(const std::string& host)
{
    if (LuaState::isOpen())
        lua::Protected([](lua_State* L) { LoopGuard::WaitingTime(L); });
    const auto start = std::chrono::steady_clock::now();
    const Result<std::vector<std::string>> addresses = ResolveAddresses(host);
    // Counted before OrThrow, so that a lookup that fails after a long wait is accounted for as
    // well.
    LoopGuard::CountWaiting(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    return OrThrow(addresses).front();
}
} // namespace

NetworkInterface::NetworkInterface() : m_number(++s_number) {}

NetworkInterface::~NetworkInterface()
{
    XLogger::DEBUG_Format("NetworkInterface{0}::~NetworkInterface(), destructed!!!", m_number);
    Reset();
}

bool NetworkInterface::connected() const
{
    return m_Socket && m_Socket->connected();
}

std::string NetworkInterface::endPoint() const
{
    return m_RemoteAddress + ":" + std::to_string(m_RemotePort);
}

// The reachability starts at 0 and is filled in by Update, so even a connected socket is not valid
// before that.
bool NetworkInterface::Valid() const
{
    return connected() && internetReachability != 0;
}

void NetworkInterface::Connect(const std::string& ip, std::int32_t port)
{
    if (Valid())
        throw std::logic_error("Have already connected!");
    // A failed lookup throws here, while address, port and socket are still as they were.
    m_RemoteAddress = Resolve(ip);
    m_RemotePort = port;

    // A socket left from an earlier attempt is used again. The handlers must not be added a second
    // time with it, or one CONNECT would make two receivers.
    if (!m_Socket)
    {
        auto add = [this](NetworkEventType type, void (NetworkInterface::*handler)(const NetworkEventData&))
        {
            // This object owns m_Event, so a strong reference in the handler would form a cycle
            // and neither would be destroyed.
            m_Event->Add(type,
                         [self = Weak<NetworkInterface>(this), handler](const NetworkEventData& data)
                         {
                             if (self)
                                 (self.get()->*handler)(data);
                         });
        };
        add(NetworkEventType::CONNECT, &NetworkInterface::OnConnectInternal);
        add(NetworkEventType::DISCONNECT_INTERNAL, &NetworkInterface::OnCloseInternal);
        m_Socket = std::make_shared<TcpSocket>();
        m_Socket->SetBufferSizes(NetworkDefine::RecvBufferSize, NetworkDefine::SendBufferSize);
        m_Socket->SetTimeouts(c_timeout, c_timeout);
        m_Socket->SetNoDelay(true);
    }

    XLogger::DEBUG_Format("NetworkInterface{0}::Connect() connect to {1} ...", m_number, endPoint());
    // Set before the call: the completion may run on another thread at once, and its false must
    // come last.
    isConnecting = true;
    m_Socket->ConnectAsync(m_RemoteAddress, port,
                           [self = Weak<NetworkInterface>(this)](std::error_code error)
                           {
                               if (Ref<NetworkInterface> connection = self.Lock())
                                   connection->OnAsyncConnect(error);
                           });
}

/// On a thread of the pool.
void NetworkInterface::OnAsyncConnect(std::error_code error)
{
    if (error == std::errc::operation_canceled)
        return; // reset or closed meanwhile
    isConnecting = false;
    if (!error)
    {
        m_Event->Dispatch(NetworkEventType::CONNECT);
        XLogger::DEBUG_Format("NetWorkInterface{0}::OnAsyncConnect(): connect to '{1}:{2}' succeed!",
                              m_number, m_RemoteAddress, m_RemotePort);
        return;
    }
    m_Event->Dispatch(NetworkEventType::CONNECT, {error.message()});
    XLogger::ERROR_Format("NetWorkInterface{0}::OnAsyncConnect(), connect to '{1}:{2}' fault! error = '{3}'",
                          m_number, m_RemoteAddress, m_RemotePort, error.message());
}

// NetworkManager adds its CONNECT handler before it calls Connect, so this one runs after the
// scripts were told. A failed attempt brings an error text and gets no receiver.
void NetworkInterface::OnConnectInternal(const NetworkEventData& data)
{
    // A script that has just heard of the connection may have ended it.
    if (data.ToString().empty() && m_Socket)
        m_NetworkReceiver = New<NetworkReceiver>(*this);
}

// The reason is stored first, because Close passes it on with the DISCONNECTED event. If reading
// the rest leads to a Reset, the socket is gone and Close dispatches nothing.
void NetworkInterface::OnCloseInternal(const NetworkEventData& data)
{
    m_DisconnectError = data.ToString();
    // Only what a peer has sent before it left: after any other end, scripts get no more messages.
    if (Ref<NetworkReceiver> receiver = m_NetworkReceiver; receiver && m_Socket && m_Socket->endOfStream())
        receiver->ReadRest();
    Close();
}

bool NetworkInterface::Send(const ByteStream& stream)
{
    if (!Valid())
    {
        XLogger::ERROR_Format("NetworkInterface{0}::Send() invalid socket!", m_number);
        return false;
    }
    if (!m_NetworkSender)
        m_NetworkSender = New<NetworkSender>(m_Socket, endPoint(), m_Event);
    return m_NetworkSender->Send(stream);
}

void NetworkInterface::Update()
{
    // Comes first, because Valid needs this frame's value when handlers or Send ask for it. Events
    // come before reading, so a receiver made by CONNECT reads in the same frame.
    internetReachability = static_cast<std::int32_t>(Device::facts.reachability);
    m_Event->Update();
    // The local reference keeps the receiver alive if what it reads leads to Drop.
    if (Ref<NetworkReceiver> receiver = m_NetworkReceiver)
        receiver->Update();
}

void NetworkInterface::Reset()
{
    XLogger::DEBUG_Format("NetworkInterface{0}::Reset()", m_number);
    if (Valid())
        XLogger::DEBUG_Format("NetworkInterface{0}::Reset(), close socket from '{1}'", m_number, endPoint());
    if (m_Socket)
        m_Socket->Close();
    m_Event->Clear();
    Drop();
}

// A second call finds no socket and dispatches nothing. The event has to be dispatched before
// EndDispatch, which shuts out later ones, and before Drop, which clears the error text.
void NetworkInterface::Close(bool dispatch)
{
    XLogger::DEBUG_Format("NetworkInterface{0}::Close()", m_number);
    if (m_Socket)
    {
        m_Socket->Close();
        if (dispatch)
            m_Event->Dispatch(NetworkEventType::DISCONNECTED, {m_DisconnectError});
        // A connect that succeeded at this very moment must not be heard of after the end.
        m_Event->EndDispatch();
    }
    m_IsDispose = true;
    Drop();
}

void NetworkInterface::CloseLater(std::string error)
{
    m_Event->Dispatch(NetworkEventType::DISCONNECT_INTERNAL, {std::move(error)});
}

void NetworkInterface::Drop()
{
    isConnecting = false;
    m_Socket = nullptr;
    m_DisconnectError.clear();
    m_NetworkSender = nullptr;
    // Taken out of the member first, so that anything Dispose calls already finds no receiver
    // here.
    if (Ref<NetworkReceiver> receiver = std::exchange(m_NetworkReceiver, nullptr))
        receiver->Dispose();
}

} // namespace Network
