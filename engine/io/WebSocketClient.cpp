/*
 * Connects clients on the main thread with one service thread that runs libwebsockets for all of
 * them. A client's calls become orders to that thread, where a session per connection carries them
 * out; what the session learns is posted back and runs the client's handlers. The client's state
 * changes only on the main thread, and the session's connection fields only on the service thread,
 * so neither needs a lock. Clearing a session's owner cuts the client off from its later news.
 */
#include "engine/io/WebSocketClient.h"

#include "engine/io/StartThread.h"
#include "engine/io/TaskQueue.h"
#include "engine/io/Threads.h"

#include <libwebsockets.h>

namespace
{

// From the web socket standard. 1005 and 1006 never travel in a close frame; they only tell the
// local side what happened.
constexpr int c_normalClose = 1000;
constexpr int c_closeWithoutCode = 1005;
constexpr int c_connectionLost = 1006;
constexpr int c_tooBig = 1009;

constexpr std::size_t c_largestMessage = 16 << 20;

int OnEvent(lws* socket, lws_callback_reasons event, void*, void* data, std::size_t size);

/// The thread that serves all web sockets.
class Service
{
public:
    static Service& Get()
    {
        // Never destroyed: objects that end later may still give orders, which then go nowhere.
        static Service& s_service = *new Service;
        static const struct EndAtExit
        {
            ~EndAtExit() { s_service.End(); }
        } s_endAtExit;
        return s_service;
    }

    void Do(std::function<void()> order)
    {
        // The order is queued before the wake-up; the other way round the thread could go back to
        // waiting without seeing it.
        m_tasks.Add(std::move(order));
        lws_cancel_service(m_context);
    }

    lws_context* context() const { return m_context; }

private:
    Service()
    {
        lws_set_log_level(0, nullptr);
        // The library keeps this pointer as long as the context lives, hence static. The empty
        // entry ends the list.
        static const lws_protocols s_protocols[] = {{"", OnEvent, 0, 0, 0, nullptr, 0}, {}};
        lws_context_creation_info info = {};
        info.port = CONTEXT_PORT_NO_LISTEN;
        info.protocols = s_protocols;
        info.options = LWS_SERVER_OPTION_VALIDATE_UTF8;
        m_context = lws_create_context(&info);
        m_thread = StartThread([this] { Run(); });
    }

    void End()
    {
        // Set by an order, so that only the service thread touches the flag and its wait is broken
        // off.
        Do([this] { m_isEnding = true; });
        m_thread.join();
    }

    void Run()
    {
        while (!m_isEnding)
        {
            lws_service(m_context, 0);
            m_tasks.Run();
        }
    }

    lws_context* m_context = nullptr;
    TaskQueue m_tasks;
    bool m_isEnding = false;
    std::thread m_thread;
};

} // namespace

/// One connection of a client. All but the owner belongs to the service thread.
class WebSocketSession : public std::enable_shared_from_this<WebSocketSession>
{
public:
    explicit WebSocketSession(WebSocketClient& client) : owner(&client), m_address(client.address()) {}

    WebSocketClient* owner; ///< main thread only; none when the client has moved on

    /// The one that the library means by that number; null once it has ended. The library speaks of an address that was too
    /// long for it many seconds after it has refused it.
    static std::shared_ptr<WebSocketSession> Find(std::uintptr_t number)
    {
        const auto found = s_connected.find(number);
        return found == s_connected.end() ? nullptr : found->second;
    }

    void Connect()
    {
        // The parser cuts the text up and takes the leading "/" of the path away.
        std::string text = m_address;
        // They point into text, which must therefore last until the connect call.
        const char *scheme = "", *host = "", *path = "";
        int port = 0;
        if (lws_parse_uri(text.data(), &scheme, &host, &port, &path) != 0 || scheme != std::string_view("ws"))
            return End(c_connectionLost, "not a web socket address: " + m_address);
        const std::string fullPath = "/" + std::string(path);

        lws_client_connect_info info = {};
        info.context = Service::Get().context();
        info.address = info.host = info.origin = host;
        info.port = port;
        info.path = fullPath.c_str();
        info.pwsi = &m_socket;
        static std::uintptr_t s_last = 0;
        m_number = ++s_last;
        // A number, not a pointer: a late event of an ended session finds no entry rather than
        // dead memory. Numbers begin at 1, so 0 stands for none.
        info.opaque_user_data = reinterpret_cast<void*>(m_number);
        // Entered before the call, which may already bring events. The entry also keeps the
        // session alive until End removes it.
        s_connected[m_number] = shared_from_this();
        if (!lws_client_connect_via_info(&info))
            End(c_connectionLost, "cannot connect");
    }

    void Send(std::string message, bool isBinary)
    {
        m_leaving.emplace_back(std::move(message), isBinary);
        if (m_socket)
            lws_callback_on_writable(m_socket);
    }

    // On an open connection the waiting messages still go out before Write closes it. One that is
    // still connecting is killed, and the library reports that through an event. Without a socket
    // there is nothing left to close.
    void Close()
    {
        m_isClosing = true;
        if (!m_socket)
            return;
        if (m_isOpen)
            lws_callback_on_writable(m_socket);
        else
            lws_set_timeout(m_socket, PENDING_TIMEOUT_AWAITING_CONNECT_RESPONSE, LWS_TO_KILL_ASYNC);
    }

    /// What the library tells. Nonzero makes it close the connection.
    int OnEvent(lws* socket, lws_callback_reasons event, std::string_view data)
    {
        m_socket = socket;
        switch (event)
        {
        case LWS_CALLBACK_CLIENT_CONNECTION_ERROR:
            End(c_connectionLost, data.empty() ? "cannot connect" : std::string(data));
            break;
        case LWS_CALLBACK_CLIENT_ESTABLISHED:
            m_isOpen = true;
            Post(
                [](WebSocketClient& client)
                {
                    if (client.m_state != WebSocketClient::Connecting)
                        return; // it has been told to close
                    client.m_state = WebSocketClient::Open;
                    Call(client.onOpen);
                });
            lws_callback_on_writable(m_socket);
            break;
        case LWS_CALLBACK_CLIENT_RECEIVE:
            // The limit is on the whole message: with 15 MiB gathered, a piece of 2 MiB ends the
            // connection, and the code for onClose becomes 1009.
            if (m_arriving.size() + data.size() > c_largestMessage)
            {
                m_closeCode = c_tooBig;
                return -1;
            }
            m_arriving += data;
            // A frame may come in pieces and a message in several frames; only the last piece of
            // the final frame completes it.
            if (lws_is_final_fragment(m_socket) && lws_remaining_packet_payload(m_socket) == 0)
                Post([message = std::exchange(m_arriving, {}), isBinary = lws_frame_is_binary(m_socket) != 0](
                         WebSocketClient& client) { Call(client.onMessage, message, isBinary); });
            break;
        case LWS_CALLBACK_CLIENT_WRITEABLE:
            return Write();
        case LWS_CALLBACK_WS_PEER_INITIATED_CLOSE:
            // The code comes high byte first: 0x03 0xE8 is 3 * 256 + 232 = 1000. A shorter payload
            // has no code and counts as 1005.
            m_closeCode =
                data.size() < 2 ? c_closeWithoutCode : std::uint8_t(data[0]) << 8 | std::uint8_t(data[1]);
            m_closeReason = data.substr(std::min<std::size_t>(data.size(), 2));
            break;
        case LWS_CALLBACK_CLIENT_CLOSED:
        case LWS_CALLBACK_WSI_DESTROY: // all that comes when it is closed while it connects
            End(m_closeCode, {});
            break;
        default:
            break;
        }
        return 0;
    }

private:
    // Takes the handler as a copy, since it may destroy the client or replace the handler while it
    // runs. The types come from the handler alone, so the values convert to them.
    template <class... Values>
    static void Call(std::function<void(Values...)> event, const std::type_identity_t<Values>&... values)
    {
        if (event)
            event(values...);
    }

    void Post(std::function<void(WebSocketClient&)> news)
    {
        MainThread::Post(
            [self = shared_from_this(), news = std::move(news)]
            {
                // Asked only now, on the main thread: the client may have left since the news was
                // posted.
                if (self->owner)
                    news(*self->owner);
            });
    }

    int Write()
    {
        // One message for each event; the library calls again when the socket can take more.
        if (!m_leaving.empty())
        {
            const auto [message, isBinary] = std::move(m_leaving.front());
            m_leaving.pop_front();
            std::string framed(LWS_PRE, '\0'); // the library writes its header in front
            framed += message;
            auto* start = reinterpret_cast<unsigned char*>(framed.data()) + LWS_PRE;
            if (lws_write(m_socket, start, message.size(), isBinary ? LWS_WRITE_BINARY : LWS_WRITE_TEXT) < 0)
                return -1;
            lws_callback_on_writable(m_socket);
            return 0;
        }
        // Reached only with an empty queue, so messages sent before CloseAsync leave first.
        if (!m_isClosing)
            return 0;
        m_closeCode = c_normalClose;
        lws_close_reason(m_socket, LWS_CLOSE_STATUS_NORMAL, nullptr, 0);
        return -1;
    }

    void End(int code, const std::string& error)
    {
        if (std::exchange(m_isEnded, true))
            return;
        m_socket = nullptr;
        // The error is left out if the client asked for the close: an attempt it broke off itself
        // did not fail.
        Post(
            [code, error = m_isClosing ? std::string() : error, reason = m_closeReason,
             self = shared_from_this()](WebSocketClient& client)
            {
                client.m_state = WebSocketClient::Closed;
                if (!error.empty())
                    Call(client.onError, error);
                // The error's handler may have connected again or destroyed the client.
                if (self->owner && client.m_state == WebSocketClient::Closed)
                    Call(client.onClose, code, reason);
            });
        s_connected.erase(m_number);
    }

    static inline std::unordered_map<std::uintptr_t, std::shared_ptr<WebSocketSession>> s_connected;

    const std::string m_address;
    std::uintptr_t m_number = 0;
    lws* m_socket = nullptr;
    std::deque<std::pair<std::string, bool>> m_leaving; ///< messages, binary or not
    std::string m_arriving;
    std::string m_closeReason;
    int m_closeCode = c_connectionLost;
    bool m_isOpen = false;
    bool m_isClosing = false;
    bool m_isEnded = false;
};

namespace
{

int OnEvent(lws* socket, lws_callback_reasons event, void*, void* data, std::size_t size)
{
    const auto session = WebSocketSession::Find(
        socket ? reinterpret_cast<std::uintptr_t>(lws_get_opaque_user_data(socket)) : 0);
    return session ? session->OnEvent(socket, event, {static_cast<const char*>(data), data ? size : 0}) : 0;
}

} // namespace

WebSocketClient::~WebSocketClient()
{
    Leave();
}

void WebSocketClient::ConnectAsync()
{
    if (m_state == Connecting || m_state == Open)
        return;
    // The old connection may still be closing; its end must not set the new one's state to Closed.
    Leave();
    m_state = Connecting;
    m_session = std::make_shared<WebSocketSession>(*this);
    Service::Get().Do([session = m_session] { session->Connect(); });
}

void WebSocketClient::CloseAsync()
{
    if (m_state != Connecting && m_state != Open)
        return;
    m_state = Closing;
    Service::Get().Do([session = m_session] { session->Close(); });
}

void WebSocketClient::Send(std::string message, bool isBinary)
{
    if (m_state == Open)
        Service::Get().Do([session = m_session, message = std::move(message), isBinary]
                          { session->Send(message, isBinary); });
}

/// What the present connection still has to say is never heard.
void WebSocketClient::Leave()
{
    if (!m_session)
        return;
    // Takes effect at once, as posted news looks at the owner on this same thread.
    m_session->owner = nullptr;
    Service::Get().Do([session = std::exchange(m_session, nullptr)] { session->Close(); });
}
