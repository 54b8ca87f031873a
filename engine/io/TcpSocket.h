#pragma once

#include "engine/io/Bytes.h"
#include "engine/io/Result.h"

#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <string>
#include <system_error>

/// IPv4 TCP connection. All functions may be called from any thread.
///
/// Held in shared pointers: Close() ends the traffic at once, but the descriptor stays until the last
/// holder goes, so that a thread still sending never writes into a connection opened later.
class TcpSocket : public std::enable_shared_from_this<TcpSocket>
{
public:
    TcpSocket();
    explicit TcpSocket(int connected); ///< takes over the descriptor of an accepted connection
    ~TcpSocket();
    TcpSocket(const TcpSocket&) = delete;

    void SetBufferSizes(int receive, int send);
    void SetTimeouts(std::chrono::milliseconds receive, std::chrono::milliseconds send);
    void SetNoDelay(bool noDelay);

    /// Connects on a pool thread, which then calls `done`, also after Close(). No error means connected.
    void ConnectAsync(const std::string& address, int port, std::function<void(std::error_code)> done);

    void Close();

    Result<std::size_t> Send(ByteView bytes);                    ///< blocks; number of bytes sent
    Result<std::size_t> Receive(std::span<std::uint8_t> buffer); ///< blocks; 0 at the end of the stream

    bool connected() const { return m_connected; }
    bool closed() const { return m_closed; } ///< by this side
    std::size_t waitingBytes() const;        ///< number of bytes that Receive returns without blocking
    bool writable() const;

    /// Whether the peer has closed. Bytes may still wait: ask first, then read them all, then act on it.
    bool endOfStream() const;

    std::string remoteEndPoint() const; ///< "127.0.0.1:8080"; empty when not connected

    int descriptor() const { return m_descriptor; }

private:
    std::error_code Connect(const std::string& address, int port);
    Result<std::size_t> Moved(ssize_t count);

    const int m_descriptor;
    std::atomic<bool> m_connected = false;
    std::atomic<bool> m_closed = false;
};
