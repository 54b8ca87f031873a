#pragma once

#include "client/net/ByteStream.h"

class TcpSocket;

namespace Network
{

class NetworkInterface;

/// Splits what a connection receives into replies, and hands each response and push to the network manager. Its
/// stream is the one that `LuaSerialization` reads. However damaged a reply is, it ends the connection at worst.
class MessageReader : public Counted
{
public:
    explicit MessageReader(NetworkInterface& connection);

    ByteStream& byteStream() const { return *m_ByteStream; }

    /// Handles all that waits on the socket, without waiting for more.
    void ProcessNotThread();

private:
    /// A packet's header: a byte that is not used, and the length of the body.
    static constexpr std::int32_t PACKAGE_LEN = 5;

    bool ReceiveHeader(TcpSocket& socket, std::size_t& waiting);
    bool ReceiveBody(TcpSocket& socket, std::size_t& waiting);
    std::int32_t Receive(TcpSocket& socket, std::size_t& waiting, std::int32_t offset, std::int32_t count,
                         const char* step);

    /// Where one message of a body lies, and the last id that was read in that body.
    struct Message
    {
        std::int32_t prefix; ///< where its length starts
        std::int32_t start;  ///< where the message itself starts, with its type
        std::int32_t size;
        std::int32_t end() const { return start + size; }
        std::int32_t& msgId;
    };
    void OnMessages();
    void OnPush(const Message& message);
    void OnResponse(const Message& message);
    void CheckHandled(const Message& message, std::int32_t spare, std::string_view warning,
                      std::string_view line);
    bool MayComplain();
    void EndAfter(const std::string& error);
    std::int32_t ReadSize();
    std::int32_t ReadPushId(const Message& message);
    bool IsReset() const;

    Weak<NetworkInterface> m_NetworkInterface;
    Ref<ByteStream> m_ByteStream = New<ByteStream>();
    std::int32_t m_MsgLen = 0;     ///< of the body that is arriving; 0 between packets
    std::int32_t m_ExpectSize = 0; ///< bytes of it that have arrived
    std::int32_t m_complaints = 0; ///< about what has arrived for this frame
    bool m_isBroken = false;       ///< lost its place in the stream, or failed at a reply
};

} // namespace Network
