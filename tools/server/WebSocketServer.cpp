/*
 * Runs a libwebsockets server on a thread of its own, which alone touches the clients. Send and
 * Close, called from other threads, queue a task through Do and wake that thread, which then marks
 * the clients and has the library call back when a socket can be written. What clients send is
 * gathered in OnEvent and published under m_lock for paths() and messages().
 */
#include "tools/server/WebSocketServer.h"

#include <libwebsockets.h>

WebSocketServer::WebSocketServer(int port)
{
    // Static because the library keeps using the array while the context lives; the empty entry
    // ends it. The callback cannot capture, so it finds the server through the context's user
    // pointer.
    static const lws_protocols s_protocols[] = {
        {"",
         [](lws* socket, lws_callback_reasons event, void*, void* data, size_t size)
         {
             auto* self = static_cast<WebSocketServer*>(lws_context_user(lws_get_context(socket)));
             return self->OnEvent(socket, event, {static_cast<const char*>(data), data ? size : 0});
         },
         0, 0, 0, nullptr, 0},
        {}};
    lws_set_log_level(0, nullptr);
    lws_context_creation_info info = {};
    info.port = port;
    info.iface = "127.0.0.1";
    info.protocols = s_protocols;
    info.user = this;
    m_context = lws_create_context(&info);
    if (!m_context)
        throw std::runtime_error("web socket server: port " + std::to_string(port));
    // Asks for the real port, as port 0 lets the system choose one. "default" is the library's
    // name for a host that was given none.
    m_port = lws_get_vhost_listen_port(lws_get_vhost_by_name(m_context, "default"));
    m_thread = std::thread(
        [this]
        {
            // The flag needs no lock, since it is set by a task that runs on this same thread.
            while (!m_isEnding)
            {
                lws_service(m_context, 0);
                m_tasks.Run();
            }
        });
}

WebSocketServer::~WebSocketServer()
{
    // Going through Do also wakes the loop, which could otherwise sleep on. The context may go
    // only after the thread that uses it has been joined.
    Do([this] { m_isEnding = true; });
    m_thread.join();
    lws_context_destroy(m_context);
}

void WebSocketServer::Do(std::function<void()> order)
{
    // The task must be queued before the wake-up, or the loop could find nothing and sleep again.
    // lws_cancel_service may be called from other threads.
    m_tasks.Add(std::move(order));
    lws_cancel_service(m_context);
}

void WebSocketServer::Send(std::string content, bool isBinary)
{
    Do(
        [this, message = Message{std::move(content), isBinary}]
        {
            for (auto& [socket, client] : m_clients)
            {
                client.leaving.push_back(message);
                lws_callback_on_writable(socket);
            }
        });
}

void WebSocketServer::Close(int code, std::string reason)
{
    Do(
        [this, code, reason = std::move(reason)]
        {
            // Only marks the clients: Write sends what is still queued before it closes. A code of
            // 0 means no closing.
            for (auto& [socket, client] : m_clients)
            {
                client.closeCode = code;
                client.closeReason = reason;
                lws_callback_on_writable(socket);
            }
        });
}

std::vector<std::string> WebSocketServer::paths() const
{
    const std::lock_guard lock(m_lock);
    return m_paths;
}

std::vector<WebSocketServer::Message> WebSocketServer::messages() const
{
    const std::lock_guard lock(m_lock);
    return m_messages;
}

int WebSocketServer::OnEvent(lws* socket, int event, std::string_view data)
{
    switch (event)
    {
    case LWS_CALLBACK_ESTABLISHED:
    {
        char path[256] = "";
        lws_hdr_copy(socket, path, sizeof path, WSI_TOKEN_GET_URI);
        // Creates the entry, so that Send reaches clients that have not sent anything.
        m_clients[socket];
        const std::lock_guard lock(m_lock);
        m_paths.push_back(path);
        break;
    }
    case LWS_CALLBACK_CLOSED:
        m_clients.erase(socket);
        break;
    case LWS_CALLBACK_RECEIVE:
    {
        std::string& arriving = m_clients[socket].arriving;
        arriving += data;
        // A message can come in several fragments, and a fragment in several calls. It is complete
        // when the last fragment has no bytes left to come.
        if (!lws_is_final_fragment(socket) || lws_remaining_packet_payload(socket) != 0)
            break;
        const std::lock_guard lock(m_lock);
        m_messages.push_back({std::exchange(arriving, {}), lws_frame_is_binary(socket) != 0});
        break;
    }
    case LWS_CALLBACK_SERVER_WRITEABLE:
        return Write(socket, m_clients[socket]);
    default:
        break;
    }
    return 0;
}

int WebSocketServer::Write(lws* socket, Client& client)
{
    // Sends one message for each time the socket is writable, then asks for another call. The call
    // that finds the queue empty gets to the closing below.
    if (!client.leaving.empty())
    {
        const Message message = std::move(client.leaving.front());
        client.leaving.erase(client.leaving.begin());
        std::string framed(LWS_PRE, '\0'); // the library writes its header in front
        framed += message.content;
        auto* start = reinterpret_cast<unsigned char*>(framed.data()) + LWS_PRE;
        lws_write(socket, start, message.content.size(),
                  message.isBinary ? LWS_WRITE_BINARY : LWS_WRITE_TEXT);
        lws_callback_on_writable(socket);
        return 0;
    }
    if (client.closeCode == 0)
        return 0;
    // Returning -1 makes the library close the connection, with the code and reason set just
    // before.
    auto* reason = reinterpret_cast<unsigned char*>(client.closeReason.data());
    lws_close_reason(socket, lws_close_status(client.closeCode), reason, client.closeReason.size());
    return -1;
}
