#pragma once

#include "client/net/ByteStream.h"
#include "client/net/NetworkEvent.h"

class TcpSocket;

namespace Network
{

/// Takes finished frames into a ring, out of which a thread of the pool writes them to the socket, so that the
/// frame loop never waits for the network.
class NetworkSender : public Counted
{
public:
    NetworkSender(std::shared_ptr<TcpSocket> socket, std::string peer, Ref<NetworkEvent> events);

    /// Main thread. False when the ring has no room for the unread bytes. That ends the connection, and nothing more
    /// is taken, so that the server never sees a gap.
    bool Send(const ByteStream& stream);

private:
    void AsyncSend();

    const std::shared_ptr<TcpSocket> m_socket;
    const std::string m_peer; ///< a broken socket no longer knows it
    const Ref<NetworkEvent> m_events;
    std::vector<std::uint8_t> m_Buffer;     ///< ring buffer; a count modulo its length is an index
    std::atomic<std::int64_t> m_written{0}; ///< bytes so far; only the main thread adds to it
    std::atomic<std::int64_t> m_sent{0};    ///< only the sending thread adds to it
    bool m_isOver = false;                  ///< the ring was full, and the connection is given up
    std::atomic<bool> m_isSending{false};   ///< a thread of the pool has the ring's other end
};

} // namespace Network
