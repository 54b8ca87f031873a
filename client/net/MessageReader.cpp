/*
 * Takes packets off a connection's socket, cuts each body into messages and passes these to the
 * network manager. ProcessNotThread alternates between ReceiveHeader and ReceiveBody, with
 * m_MsgLen telling which is due, and both keep their progress in members so that a body can arrive
 * over several calls. A complete body goes to OnMessages, which sends each message to OnPush or
 * OnResponse. Handlers read from the same stream through LuaSerialization, so the read position is
 * shared with them and is set anew after each message. Socket errors and exceptions from responses
 * end in ProcessNotThread, which marks the reader broken and asks for the connection to be closed.
 */
#include "client/net/MessageReader.h"

#include "client/core/XLogger.h"
#include "client/net/LuaSerialization.h"
#include "client/net/NetworkDefine.h"
#include "client/net/NetworkInterface.h"
#include "client/net/NetworkManager.h"
#include "client/net/NetworkProfiler.h"
#include "engine/io/TcpSocket.h"
#include "engine/objects/Log.h"

namespace Network
{

namespace
{
constexpr std::uint8_t c_response = 1;
constexpr std::uint8_t c_push = 4;
constexpr std::int32_t c_responseHead = 11; ///< type, send id, state and 5 bytes that are not used

// Sets a failed receive apart from other exceptions and carries the name of the step for the
// report. The step is kept as a bare pointer, so it must outlive the exception, as the string
// literals passed here do.
class SocketError : public std::runtime_error
{
public:
    SocketError(const std::string& error, const char* step) : runtime_error(error), step(step) {}
    const char* step;
};

/// Runs a handler. When it fails, half a request that it has written must not go out with the next one.
template <class F>
void Handle(F&& handler)
{
    // Must be noted before the handler runs, since it marks where an earlier writer's half request
    // ends.
    const LuaSerialization::Progress before = LuaSerialization::progress();
    try
    {
        handler();
    }
    catch (...)
    {
        LuaSerialization::GoBack(before);
        // Passed on because the callers differ: OnPush logs the failure, OnResponse lets it end
        // the connection.
        throw;
    }
}
} // namespace

// The newest reader takes over the shared reply. The flag is reset too, as an earlier reader may
// have stopped in the middle of a body.
MessageReader::MessageReader(NetworkInterface& connection) : m_NetworkInterface(&connection)
{
    LuaSerialization::s_ReveiverByteStream = m_ByteStream;
    LuaSerialization::isReplyInUse = false;
}

void MessageReader::ProcessNotThread()
{
    NetworkInterface& connection = *m_NetworkInterface;
    // This shared pointer keeps the socket alive if a handler closes the connection while the loop
    // still uses it.
    std::shared_ptr<TcpSocket> socket = connection.socket();
    if (!socket || m_isBroken)
        return;
    m_complaints = 0;
    std::string text;
    try
    {
        // No more than waits now, so that a flood cannot hold up the frame. A handler may end the connection.
        std::size_t waiting = socket->waitingBytes();
        // The socket is compared each round because a handler may have closed or replaced it;
        // going on would mix two connections in one stream.
        while (!m_isBroken && connection.socket() == socket &&
               (m_MsgLen > 0 ? ReceiveBody(*socket, waiting) : ReceiveHeader(*socket, waiting)))
        {
        }
        return;
    }
    catch (const SocketError& error)
    {
        text =
            Format("MessageReader::ProcessNotThread(): receive error, disconnect from '{0}'! error = '{1}'",
                   connection.endPoint(), error.what());
        XLogger::ReportException(error.step, text, "");
        NetworkDefine::WriteLog(text);
    }
    catch (const std::exception& error)
    {
        Log::Exception(error);
        NetworkDefine::WriteLogFormat(
            "MessageReader::ProcessNotThread() 接取消息报错error:{0} <ex.Message={1}>", error.what());
        text =
            Format("NetworkReceiver::ProcessNotThread(): receive error, disconnect from '{0}'! error = '{1}'",
                   connection.endPoint(), error.what());
    }
    // From here on ProcessNotThread returns at once, as the position in the byte stream is no
    // longer known.
    m_isBroken = true;
    LuaSerialization::isReplyInUse = false;
    // A handler has already closed or replaced the connection, so there is nothing left to close,
    // and a new one must not be hit.
    if (connection.socket() != socket)
        return;
    XLogger::ERROR(text);
    connection.CloseLater(text);
}

/// False until a header with something behind it has arrived.
bool MessageReader::ReceiveHeader(TcpSocket& socket, std::size_t& waiting)
{
    // With exactly 5 bytes waiting it holds off; from 6 on it reads the header. The header bytes
    // stay in the socket until then.
    if (waiting <= PACKAGE_LEN)
        return false;
    m_ByteStream->Clear();
    std::int32_t received = Receive(socket, waiting, 0, PACKAGE_LEN, "MessageReader.ProcessNotThread_Head");
    NetworkDefine::WriteLogFormat("MessageReader::ProcessNotThread() 接取消息头head:{0} <m_ExpectSize={1}>",
                                  received);
    // Skips the unused first byte, so the length is read from bytes 1 to 4.
    m_ByteStream->setReadpos(1);
    m_ByteStream->setWritepos(received);
    // A negative length is taken as 0, which means no body: the next round then looks for another
    // header.
    m_MsgLen = std::max(m_ByteStream->ReadInt32(), 0);
    m_ExpectSize = 0;
    // Set as soon as a body is due, so that Resert leaves the stream alone between the frames in
    // which its parts arrive.
    LuaSerialization::isReplyInUse = m_MsgLen > 0;
    // Widened before adding, because a length close to the 32-bit maximum would overflow with the
    // 5 bytes of the header.
    if (std::int64_t(m_MsgLen) + PACKAGE_LEN > static_cast<std::int64_t>(m_ByteStream->buffer().size()))
        m_ByteStream->adjustSize(m_MsgLen);
    return true;
}

/// Reads what has arrived, and handles a whole body. False when nothing waits.
bool MessageReader::ReceiveBody(TcpSocket& socket, std::size_t& waiting)
{
    if (waiting == 0)
        return false;
    bool isFirst = m_ExpectSize == 0;
    // Appends behind the part already there and asks for no more than is missing, so the next
    // packet stays in the socket. With 40 of 100 bytes present it reads up to 60 at offset 45.
    m_ExpectSize +=
        Receive(socket, waiting, PACKAGE_LEN + m_ExpectSize, m_MsgLen - m_ExpectSize,
                isFirst ? "MessageReader.ProcessNotThread_Body" : "MessageReader.ProcessNotThread_Other");
    if (isFirst)
        NetworkDefine::WriteLogFormat(
            "MessageReader::ProcessNotThread() 接取消息尾tail:{0} <m_ExpectSize={1}> 消息长度:{2}",
            m_ExpectSize, m_MsgLen);
    else
        NetworkDefine::WriteLogFormat(
            "MessageReader::ProcessNotThread() 接取剩下消息remain:{0} <m_ExpectSize={1}>", m_ExpectSize);
    // True lets the loop try again; it stops once nothing is counted as waiting, and the next call
    // resumes here.
    if (m_ExpectSize < m_MsgLen)
        return true;
    m_ByteStream->setReadpos(PACKAGE_LEN);
    // The length is zeroed before the handlers run, so the reader already stands between packets
    // and a header is due next.
    m_ByteStream->setWritepos(PACKAGE_LEN + std::exchange(m_MsgLen, 0));
    OnMessages();
    // Released after the last handler, since until then they still read from the stream.
    LuaSerialization::isReplyInUse = false;
    return true;
}

std::int32_t MessageReader::Receive(TcpSocket& socket, std::size_t& waiting, std::int32_t offset,
                                    std::int32_t count, const char* step)
{
    // Fetched at each call, as the buffer may have been resized since the last part arrived.
    std::span<std::uint8_t> buffer = m_ByteStream->buffer();
    auto from = static_cast<std::size_t>(offset), most = static_cast<std::size_t>(count);
    if (from + most > buffer.size())
        throw std::out_of_range("The reply's buffer was changed while it arrived");
    Result<std::size_t> received = socket.Receive(buffer.subspan(from, most));
    if (!received)
        throw SocketError(received.error(), step);
    // Treated as a failure, because the caller asked for at least one byte and would otherwise
    // loop without progress.
    if (*received == 0)
        throw std::runtime_error("Socket接受数据异常");
    // More may have arrived since the bytes were counted, so a receive can exceed the count; the
    // minimum keeps the unsigned value from wrapping around.
    waiting -= std::min(waiting, *received);
    NetworkProfiler::m_TotalReceiverBytes += static_cast<std::int64_t>(*received);
    return static_cast<std::int32_t>(*received);
}

// Walks through a body made of messages, each with its length in front. An empty one is skipped,
// while a length that does not fit gives up the rest of the body but keeps the connection. An
// overrun or an unknown type ends the connection.
void MessageReader::OnMessages()
{
    ByteStream& stream = *m_ByteStream;
    std::int32_t msgId = -1;
    // Tests for inequality, so that a read position beyond the end reaches the check below instead
    // of passing for a finished body. After a reset the positions mean nothing, hence the second
    // test.
    while (stream.readpos() != stream.writepos() && !IsReset())
    {
        std::int32_t prefix = stream.readpos(), writepos = stream.writepos();
        if (prefix > writepos)
        {
            XLogger::ERROR_Format(
                "MessageReader::OnMessages() 消息处理异常序列化错误 readpos={0} writepos={1}", prefix,
                writepos);
            NetworkDefine::WriteLogFormat(
                "MessageReader::OnMessages() 消息处理异常序列化错误:{0} <readpos={1} writepos={2}>", prefix,
                writepos);
            return EndAfter("");
        }
        std::int32_t size = ReadSize(), start = stream.readpos(), left = writepos - start;
        // With start at 41 and the end at 50, a size of 9 fits and 10 does not. A size of -1 means
        // that the length itself was cut off.
        if (size < 0 || size > left)
        {
            XLogger::DEBUG_Format("MessageReader::OnMessages() msgSize > m_ByteStream.Length()  readpos={0}  "
                                  "writepos={1} msgSize={2} Length={3}",
                                  start, writepos, size, left);
            return stream.setReadpos(prefix);
        }
        if (size == 0)
        {
            if (MayComplain())
                XLogger::WARNING_Format("MessageReader::OnMessages() 消息为空 readpos={0}", start);
            continue;
        }
        // The message refers to msgId instead of copying it, so an id read by a handler method is
        // still known for the messages after it.
        Message message{prefix, start, size, msgId};
        switch (std::uint8_t type = stream.ReadUint8())
        {
        case c_push:
            OnPush(message);
            break;
        case c_response:
            OnResponse(message);
            break;
        default:
            std::string text =
                Format("MessageReader::OnMessages() 序列化处理消息类型不存在 msgType={0} ", type);
            NetworkDefine::WriteLogFormat(
                "MessageReader::OnMessages() 序列化处理消息类型不存在:{0} <msgType={1}>", type);
            XLogger::ERROR(text);
            return EndAfter(text);
        }
        // Moves to the declared end whatever the handler has read, so that one bad reader does not
        // shift the messages behind it.
        stream.setReadpos(message.end());
    }
}

// Lets the manager handle a push and logs its failure without ending the connection. The id is
// read just for the profiler; with that off, warnings show the last id read in this body, or -1.
void MessageReader::OnPush(const Message& message)
{
    // Remembered for the whole call, so that the begin and end calls match even if a handler
    // switches the profiler.
    bool isCounted = NetworkProfiler::Enabled;
    if (isCounted)
    {
        message.msgId = ReadPushId(message);
        std::int32_t head = m_ByteStream->readpos() - message.prefix;
        // Back to just behind the type byte, where the handler expects to start, as ReadPushId has
        // moved ahead.
        m_ByteStream->setReadpos(message.start + 1);
        NetworkProfiler::BeginProfilerCall(message.msgId, message.size + head - 4);
    }
    try
    {
        Handle([] { NetworkManager::Instance()->OnMessage(); });
    }
    catch (const std::exception& error)
    {
        if (MayComplain())
            XLogger::ERROR(error.what());
    }
    // One byte may be left over.
    CheckHandled(message, 1,
                 "MessageReader::OnMessages() 下推消息序列化异常 msgId={0} msgSize={1} handleSize={2}",
                 "MessageReader::OnMessages 下推消息序列化异常:{0} <msgId={1} msgSize={2} handleSize={3}>");
    if (isCounted)
        NetworkProfiler::EndProfilerCall(message.msgId);
}

// Reads the fixed head and hands the state and id to the manager. A response that is too short or
// has an unknown state is dropped with a warning, without its handler being called, and the next
// message goes on as usual.
void MessageReader::OnResponse(const Message& message)
{
    if (message.size < c_responseHead)
    {
        if (MayComplain())
            XLogger::WARNING_Format("MessageReader::OnMessages() 回调消息长度不足 msgSize={0}", message.size);
        return;
    }
    message.msgId = m_ByteStream->ReadInt32();
    std::uint8_t state = m_ByteStream->ReadUint8();
    // The type is byte 0, the id bytes 1 to 4 and the state byte 5; bytes 6 to 10 are skipped, so
    // the data begins at 11.
    m_ByteStream->setReadpos(message.start + c_responseHead);
    if (state != NetworkManager::c_normal && state != NetworkManager::c_error)
    {
        if (!MayComplain())
            return;
        XLogger::ERROR_Format("MessageReader::OnMessages() 序列化处理消息回调状态不存在 state={0} ", state);
        NetworkDefine::WriteLogFormat(
            "MessageReader::OnMessages() 序列化处理消息回调状态不存在:{0} <state={1}>", state);
        return;
    }
    bool isCounted = NetworkProfiler::Enabled;
    if (isCounted)
        NetworkProfiler::BeginProfilerInvokeResponse(message.msgId, message.size + message.start -
                                                                        message.prefix + PACKAGE_LEN);
    // What a handler throws ends the connection: the game would go on without the answer.
    Handle([&] { NetworkManager::Instance()->OnMessageInvoke(state, message.msgId); });
    CheckHandled(message, 0,
                 "MessageReader::OnMessages() 回调消息序列化异常 msgId={0} msgSize={1} handleSize={2}",
                 "MessageReader::OnMessages 回调消息序列化异常:{0} <msgId={1} msgSize={2} handleSize={3}>");
    if (isCounted)
        NetworkProfiler::EndProfilerInvoke(message.msgId);
}

/// Warns when a handler has not read what its message holds; the next one is read from its own start all the same.
void MessageReader::CheckHandled(const Message& message, std::int32_t spare, std::string_view warning,
                                 std::string_view line)
{
    // With start 20 and size 30, a read position of 49 gives 29: accepted for a push, which has
    // one spare byte, but reported for a response.
    std::int64_t handled = std::int64_t(m_ByteStream->readpos()) - message.start;
    // MayComplain stands last because it counts at each call, and a message that was read properly
    // must not use up a warning.
    if (handled == message.size || handled == message.size - spare || IsReset() || !MayComplain())
        return;
    XLogger::WARNING_Format(warning, message.msgId, message.size, handled);
    NetworkDefine::WriteLogFormat(line, message.msgId, message.size, handled);
}

/// A damaged server can send a million messages at once, but the log only needs the first few.
bool MessageReader::MayComplain()
{
    constexpr std::int32_t c_max = 10;
    // Nine complaints per call of ProcessNotThread get through; the tenth is replaced by this
    // closing line and later ones stay silent. The different kinds of warning share the count.
    if (++m_complaints == c_max)
        XLogger::WARNING("MessageReader::OnMessages() the rest of what has arrived goes without warnings");
    return m_complaints < c_max;
}

/// What follows cannot be trusted.
void MessageReader::EndAfter(const std::string& error)
{
    // Stops the receive loop at once, while the close itself is left to CloseLater.
    m_isBroken = true;
    m_NetworkInterface->CloseLater(error);
}

/// -1 when the body holds no whole length.
std::int32_t MessageReader::ReadSize()
{
    return m_ByteStream->HoldsSize() ? m_ByteStream->ReadSize() : -1;
}

/// A push's data begins with its id, two bytes and a length. -1 when it is too short for that.
std::int32_t MessageReader::ReadPushId(const Message& message)
{
    std::int32_t writepos = m_ByteStream->writepos();
    // Lowers the end to that of this message, so that HoldsSize cannot count bytes of the next
    // one; the old end is put back before returning.
    m_ByteStream->setWritepos(message.end()); // no further
    std::int32_t id = ReadSize();
    // May step past the lowered end in a short push, which is why HoldsSize is asked before the
    // length is read. The position is left behind that length, and OnPush measures the head from
    // it.
    m_ByteStream->setReadpos(m_ByteStream->readpos() + 2);
    bool isWhole = m_ByteStream->HoldsSize();
    if (isWhole)
        m_ByteStream->ReadSize();
    m_ByteStream->setWritepos(writepos);
    return isWhole ? id : -1;
}

/// A handler has reset the manager, and the reply with it.
bool MessageReader::IsReset() const
{
    // Both are needed: a closed connection may still have messages to go through in this body.
    return !m_NetworkInterface->socket() && m_ByteStream->writepos() == 0;
}

} // namespace Network
