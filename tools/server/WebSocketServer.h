#pragma once

#include "engine/io/TaskQueue.h"

#include <map>
#include <string>
#include <thread>

struct lws;
struct lws_context;

/// A web socket server on the loopback address, in the place of a launcher that commands the game.
class WebSocketServer
{
public:
    struct Message
    {
        std::string content;
        bool isBinary = false;

        bool operator==(const Message&) const = default;
    };

    explicit WebSocketServer(int port = 0); ///< 0 takes a free one
    ~WebSocketServer();
    WebSocketServer(const WebSocketServer&) = delete;

    int port() const { return m_port; }
    std::string address() const { return "ws://127.0.0.1:" + std::to_string(m_port); }

    void Send(std::string content, bool isBinary = false); ///< to all clients
    void Close(int code, std::string reason);              ///< all connections

    std::vector<std::string> paths() const; ///< what the clients so far have connected to
    std::vector<Message> messages() const;  ///< what they have sent

private:
    struct Client
    {
        std::vector<Message> leaving;
        std::string arriving;
        std::string closeReason;
        int closeCode = 0;
    };

    int OnEvent(lws* socket, int event, std::string_view data);
    int Write(lws* socket, Client& client);
    void Do(std::function<void()> order);

    lws_context* m_context = nullptr;
    int m_port = 0;
    TaskQueue m_tasks;
    std::map<lws*, Client> m_clients; ///< of the server's thread
    mutable std::mutex m_lock;
    std::vector<std::string> m_paths;
    std::vector<Message> m_messages;
    bool m_isEnding = false;
    std::thread m_thread;
};
