#include "engine/io/Ping.h"

#include "engine/io/TcpSocket.h"

Ping::Ping(const std::string& address, int port)
    : m_time(std::make_shared<std::atomic<int>>(-1))
    , m_socket(std::make_shared<TcpSocket>())
{
    using Clock = std::chrono::steady_clock;
    m_socket->ConnectAsync(address, port,
                           [time = m_time, start = Clock::now()](std::error_code error)
                           {
                               if (error && error != std::errc::connection_refused)
                                   return;
                               const auto taken = Clock::now() - start;
                               *time = static_cast<int>(
                                   std::chrono::round<std::chrono::milliseconds>(taken).count());
                           });
}

Ping::~Ping()
{
    m_socket->Close(); // frees the pool thread that waits for the answer
}
