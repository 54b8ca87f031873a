/*
 * Send copies frames into a ring on the caller's thread, and AsyncSend empties it into the socket
 * on a pool thread. They share the running counts m_written and m_sent, whose difference is the
 * number of unsent bytes, and m_isSending, which admits one emptying thread at a time. Send raises
 * m_written only after the bytes are in place, so the other thread never reads a stretch that is
 * still being filled.
 */
#include "client/net/NetworkSender.h"

#include "client/core/XLogger.h"
#include "client/net/NetworkDefine.h"
#include "client/net/NetworkProfiler.h"
#include "engine/io/TcpSocket.h"
#include "engine/io/Threads.h"

namespace Network
{

NetworkSender::NetworkSender(std::shared_ptr<TcpSocket> socket, std::string peer, Ref<NetworkEvent> events)
    : m_socket(std::move(socket))
    , m_peer(std::move(peer))
    , m_events(std::move(events))
    , m_Buffer(static_cast<std::size_t>(std::max<std::int32_t>(NetworkDefine::SendBufferSize, 1)))
{
}

bool NetworkSender::Send(const ByteStream& stream)
{
    ByteView frame = stream.Unread();
    if (frame.empty() || m_isOver)
        return !m_isOver;
    // One byte always stays free.
    std::int64_t written = m_written, used = written - m_sent;
    // In a ring of 8 with 5 bytes unsent, a frame of 2 fits (7 < 8), but one of 3 is refused.
    if (frame.size() + static_cast<std::size_t>(used) >= m_Buffer.size())
    {
        m_isOver = true;
        // The scripts hear of the end without a reason.
        XLogger::ERROR_Format(
            "NetworkSender::Send(): no room for {0} bytes behind {1} unsent ones, disconnect from '{2}'!",
            frame.size(), used, m_peer);
        m_events->Dispatch(NetworkEventType::DISCONNECT_INTERNAL);
        return false;
    }
    // A frame may wrap round the end. With a ring of 8, 14 bytes written and a frame of 5, two
    // bytes go to index 6 and three to index 0.
    std::size_t start = static_cast<std::size_t>(written) % m_Buffer.size();
    std::size_t first = std::min(frame.size(), m_Buffer.size() - start);
    std::copy_n(frame.begin(), first, m_Buffer.begin() + static_cast<std::ptrdiff_t>(start));
    std::copy(frame.begin() + static_cast<std::ptrdiff_t>(first), frame.end(), m_Buffer.begin());
    m_written += static_cast<std::int64_t>(frame.size());
    if (!m_isSending.exchange(true))
        Threads::Run([self = Ref<NetworkSender>(this)] { self->AsyncSend(); });
    return true;
}

void NetworkSender::AsyncSend()
{
    // Leaving early keeps m_isSending set, so Send starts no further thread for a socket that is
    // gone.
    if (m_socket->closed()) // by the client itself
        return;
    if (!m_socket->connected())
        return XLogger::WARNING("NetworkSender::AsyncSend(): network interface invalid!");
    do
    {
        for (std::int64_t sent = m_sent, end; sent < (end = m_written);)
        {
            std::size_t start = static_cast<std::size_t>(sent) % m_Buffer.size();
            std::size_t count = std::min(static_cast<std::size_t>(end - sent), m_Buffer.size() - start);
            Result<std::size_t> taken = m_socket->Send({m_Buffer.data() + start, count});
            if (!taken)
            {
                // No news when the client itself has closed the connection.
                if (!m_socket->closed())
                    XLogger::ERROR_Format(
                        "NetworkSender::AsyncSend(): send data error, disconnect from '{0}'! error = '{1}'",
                        m_peer, taken.error());
                return m_events->Dispatch(NetworkEventType::DISCONNECT_INTERNAL);
            }
            sent = m_sent += static_cast<std::int64_t>(*taken);
            NetworkProfiler::m_TotalSenderBytes += static_cast<std::int64_t>(*taken);
        }
        // The flag must drop before the counts are compared again. In the other order, a frame
        // written between the two steps would wait until the next Send.
        m_isSending = false;
        // A frame that came in between found the ring taken: it is this thread's, too.
    } while (m_sent < m_written && !m_isSending.exchange(true));
}

} // namespace Network
