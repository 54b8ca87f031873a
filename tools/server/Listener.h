#pragma once

#include "engine/io/TcpSocket.h"

#include <functional>
#include <list>
#include <memory>
#include <mutex>
#include <thread>

/// Accepts connections on the loopback address and serves each on a thread of its own.
class Listener
{
public:
    /// `serve` owns the connection until it returns. Port 0 takes a free one. Throws when the port is taken.
    Listener(int port, std::function<void(TcpSocket&)> serve);
    ~Listener(); ///< closes all connections and waits until they are no longer served
    Listener(const Listener&) = delete;

    int port() const { return m_port; }

private:
    struct Connection
    {
        std::unique_ptr<TcpSocket> socket; ///< none once it is over
        std::thread thread;
    };

    void Accept();
    void Serve(Connection& connection);

    const std::function<void(TcpSocket&)> m_serve;
    TcpSocket m_socket;
    int m_port = 0;
    std::mutex m_lock;
    std::list<Connection> m_connections;
    std::thread m_thread;
};
