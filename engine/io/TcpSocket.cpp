#include "engine/io/TcpSocket.h"

#include "engine/io/Threads.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

namespace
{

std::error_code LastError()
{
    return {errno, std::system_category()};
}

/// Which of the events hold now.
short Poll(int descriptor, short events)
{
    pollfd state = {descriptor, events, 0};
    return poll(&state, 1, 0) > 0 ? state.revents : 0;
}

void SetTimeout(int descriptor, int option, std::chrono::milliseconds time)
{
    const timeval value = {time.count() / 1000, time.count() % 1000 * 1000};
    setsockopt(descriptor, SOL_SOCKET, option, &value, sizeof value);
}

} // namespace

TcpSocket::TcpSocket() : m_descriptor(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0))
{
    if (m_descriptor < 0)
        throw std::system_error(LastError(), "socket");
}

TcpSocket::TcpSocket(int connected) : m_descriptor(connected), m_connected(true) {}

TcpSocket::~TcpSocket()
{
    close(m_descriptor);
}

void TcpSocket::SetBufferSizes(int receive, int send)
{
    setsockopt(m_descriptor, SOL_SOCKET, SO_RCVBUF, &receive, sizeof receive);
    setsockopt(m_descriptor, SOL_SOCKET, SO_SNDBUF, &send, sizeof send);
}

void TcpSocket::SetTimeouts(std::chrono::milliseconds receive, std::chrono::milliseconds send)
{
    SetTimeout(m_descriptor, SO_RCVTIMEO, receive);
    SetTimeout(m_descriptor, SO_SNDTIMEO, send);
}

void TcpSocket::SetNoDelay(bool noDelay)
{
    const int value = noDelay;
    setsockopt(m_descriptor, IPPROTO_TCP, TCP_NODELAY, &value, sizeof value);
}

void TcpSocket::ConnectAsync(const std::string& address, int port, std::function<void(std::error_code)> done)
{
    Threads::Run([self = shared_from_this(), address, port, done = std::move(done)]
                 { done(self->Connect(address, port)); });
}

std::error_code TcpSocket::Connect(const std::string& address, int port)
{
    sockaddr_in peer = {};
    peer.sin_family = AF_INET;
    peer.sin_port = htons(std::uint16_t(port));
    if (port < 0 || port > 65535 || inet_pton(AF_INET, address.c_str(), &peer.sin_addr) != 1)
        return std::make_error_code(std::errc::invalid_argument);
    if (m_closed)
        return std::make_error_code(std::errc::operation_canceled);

    if (connect(m_descriptor, reinterpret_cast<sockaddr*>(&peer), sizeof peer) != 0)
    {
        // The time-out for sending breaks off the call, not the attempt, which has no limit but the system's.
        if (errno != EINPROGRESS && errno != EINTR)
            return m_closed ? std::make_error_code(std::errc::operation_canceled) : LastError();
        pollfd state = {m_descriptor, POLLOUT, 0};
        while (poll(&state, 1, -1) < 0 && errno == EINTR)
            ;
        int error = 0;
        socklen_t size = sizeof error;
        getsockopt(m_descriptor, SOL_SOCKET, SO_ERROR, &error, &size);
        if (m_closed) // whatever the system makes of the broken attempt
            return std::make_error_code(std::errc::operation_canceled);
        if (error != 0)
            return {error, std::system_category()};
    }

    m_connected = true;
    if (m_closed)
    {
        // Closed between the test above and the call: that shutdown found nothing to end.
        Close();
        return std::make_error_code(std::errc::operation_canceled);
    }
    return {};
}

void TcpSocket::Close()
{
    m_closed = true;
    m_connected = false;
    shutdown(m_descriptor, SHUT_RDWR);
}

Result<std::size_t> TcpSocket::Send(ByteView bytes)
{
    ssize_t count;
    do
        count = send(m_descriptor, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    while (count < 0 && errno == EINTR);
    return Moved(count);
}

Result<std::size_t> TcpSocket::Receive(std::span<std::uint8_t> buffer)
{
    ssize_t count;
    do
        count = recv(m_descriptor, buffer.data(), buffer.size(), 0);
    while (count < 0 && errno == EINTR);
    return Moved(count);
}

Result<std::size_t> TcpSocket::Moved(ssize_t count)
{
    if (count >= 0)
        return std::size_t(count);
    if (errno == EAGAIN)
        return Failure{"timed out"};
    m_connected = false;
    return Failure{LastError().message()};
}

std::size_t TcpSocket::waitingBytes() const
{
    int count = 0;
    return ioctl(m_descriptor, FIONREAD, &count) == 0 ? std::size_t(count) : 0;
}

bool TcpSocket::writable() const
{
    return Poll(m_descriptor, POLLOUT) & POLLOUT;
}

bool TcpSocket::endOfStream() const
{
    return Poll(m_descriptor, POLLRDHUP) & (POLLRDHUP | POLLHUP | POLLERR);
}

std::string TcpSocket::remoteEndPoint() const
{
    sockaddr_in peer = {};
    socklen_t size = sizeof peer;
    char text[INET_ADDRSTRLEN];
    if (getpeername(m_descriptor, reinterpret_cast<sockaddr*>(&peer), &size) != 0 ||
        !inet_ntop(AF_INET, &peer.sin_addr, text, sizeof text))
        return {};
    return std::string(text) + ":" + std::to_string(ntohs(peer.sin_port));
}
