#pragma once

#include <atomic>
#include <memory>
#include <string>

class TcpSocket;

/// Measures the round-trip time to a host by opening a TCP connection. A refusal is an answer too, so the port need
/// not be open.
class Ping
{
public:
    explicit Ping(const std::string& address, int port = 80); ///< an IPv4 address
    ~Ping();
    Ping(const Ping&) = delete;

    bool isDone() const { return time() >= 0; }
    int time() const { return m_time->load(); } ///< milliseconds, -1 until the host answers

private:
    std::shared_ptr<std::atomic<int>> m_time;
    std::shared_ptr<TcpSocket> m_socket;
};
