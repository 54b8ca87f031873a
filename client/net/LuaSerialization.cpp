/*
 * Builds masked request frames for the server out of values written one at a time, and reads
 * values back from the newest connection's reply stream. The Write methods append to one shared
 * payload stream; Send puts a head before it, masks the result, frames it and passes it to the
 * active connection, then empties the streams and moves the send id on. Scripts and the program
 * share these streams, so a request made while another is half written has to be wrapped in a
 * SetAside. The progress and GoBack pair lets a caller drop what a failed writer left behind.
 */
#include "client/net/LuaSerialization.h"

#include "client/core/XLogger.h"
#include "client/net/NetworkInterface.h"
#include "client/net/NetworkManager.h"
#include "client/net/NetworkProfiler.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

#include <random>

REGISTER(Network::LuaSerialization)
{
    c.Static<&LuaSerialization::s_ReveiverByteStream>("s_ReveiverByteStream");
    c.Operation<&LuaSerialization::WriteString>("WriteString");
    c.Operation<&LuaSerialization::WriteByte>("WriteByte");
    c.Operation<&LuaSerialization::WriteSize>("WriteSize");
    c.Operation<&LuaSerialization::WriteBool>("WriteBool");
    c.Operation<&LuaSerialization::WriteShort>("WriteShort");
    c.Operation<&LuaSerialization::WriteUShort>("WriteUShort");
    c.Operation<&LuaSerialization::WriteInt>("WriteInt");
    c.Operation<&LuaSerialization::WriteLong>("WriteLong");
    c.Operation<&LuaSerialization::WriteDouble>("WriteDouble");
    c.Operation<&LuaSerialization::WriteFloat>("WriteFloat");
    c.Operation<&LuaSerialization::ReadString>("ReadString");
    c.Operation<&LuaSerialization::ReadByte>("ReadByte");
    c.Operation<&LuaSerialization::ReadSize>("ReadSize");
    c.Operation<&LuaSerialization::ReadBool>("ReadBool");
    c.Operation<&LuaSerialization::ReadShort>("ReadShort");
    c.Operation<&LuaSerialization::ReadUShort>("ReadUShort");
    c.Operation<&LuaSerialization::ReadInt>("ReadInt");
    c.Operation<&LuaSerialization::ReadLong>("ReadLong");
    c.Operation<&LuaSerialization::ReadDouble>("ReadDouble");
    c.Operation<&LuaSerialization::ReadFloat>("ReadFloat");
    c.Operation<&LuaSerialization::ReadPos>("ReadPos");
    // Overload picks the public form with two strings; the private Send takes a frame that is
    // already finished.
    c.Operation<Overload<std::string_view, std::string_view>(&LuaSerialization::Send)>("Send");
    c.Operation<&LuaSerialization::MakeMessageBodyHead>("MakeMessageBodyHead");
    c.Operation<&LuaSerialization::Resert>("Resert");
    c.Property<&LuaSerialization::messageSendId>("messageSendId");
}

namespace Network
{

namespace
{
constexpr std::int32_t c_firstSendId = 1001;
constexpr std::uint8_t c_requestFrame = 0x12;
constexpr double c_noticePause = 5; ///< whole seconds that must have passed before the next notice

// Reused for every request, one for each step from the payload to the finished frame.
ByteStream s_LuaByteStream(512);
ByteStream s_MakeBodyHeadStream(512);
ByteStream s_EncryptStream(1024);
ByteStream s_FinishStream(1024);

// Empty until the first request, which starts the pause even when it goes out.
State<std::optional<double>> s_TickTime; ///< of the last notice that nothing can be sent

// Each step appends to its stream, so bytes left in any of the four would end up in the next
// frame.
void ClearRequest()
{
    for (ByteStream* stream : {&s_LuaByteStream, &s_MakeBodyHeadStream, &s_EncryptStream, &s_FinishStream})
        stream->Clear();
}

// The Read methods all fetch the stream here, so reading too early gives an exception instead of a
// null dereference.
ByteStream& Reply()
{
    if (ByteStream* reply = LuaSerialization::s_ReveiverByteStream)
        return *reply;
    throw std::logic_error("There is no reply to read before a connection");
}
} // namespace

State<std::int32_t> LuaSerialization::s_MessageSendId = c_firstSendId;

void LuaSerialization::WriteString(std::string_view v)
{
    s_LuaByteStream.WriteString(v);
}
void LuaSerialization::WriteByte(std::uint8_t v)
{
    s_LuaByteStream.WriteUint8(v);
}
void LuaSerialization::WriteSize(std::int32_t v)
{
    s_LuaByteStream.WriteSize(v);
}
void LuaSerialization::WriteBool(bool v)
{
    // The bool converts to 1 or 0, which is what ReadBool compares with.
    s_LuaByteStream.WriteUint8(v);
}
void LuaSerialization::WriteShort(std::int16_t v)
{
    s_LuaByteStream.WriteInt16(v);
}
void LuaSerialization::WriteUShort(std::uint16_t v)
{
    s_LuaByteStream.WriteUint16(v);
}
void LuaSerialization::WriteInt(std::int32_t v)
{
    s_LuaByteStream.WriteInt32(v);
}
void LuaSerialization::WriteLong(std::int64_t v)
{
    s_LuaByteStream.WriteInt64(v);
}
void LuaSerialization::WriteDouble(double v)
{
    s_LuaByteStream.WriteDouble(v);
}
void LuaSerialization::WriteFloat(float v)
{
    s_LuaByteStream.WriteFloat(v);
}

std::string LuaSerialization::ReadString()
{
    return Reply().ReadString();
}
std::uint8_t LuaSerialization::ReadByte()
{
    return Reply().ReadUint8();
}
std::int32_t LuaSerialization::ReadSize()
{
    return Reply().ReadSize();
}
bool LuaSerialization::ReadBool()
{
    // Any byte other than 1 counts as false, 2 and 255 included.
    return Reply().ReadUint8() == 1;
}
std::int16_t LuaSerialization::ReadShort()
{
    return Reply().ReadInt16();
}
std::uint16_t LuaSerialization::ReadUShort()
{
    return Reply().ReadUint16();
}
std::int32_t LuaSerialization::ReadInt()
{
    return Reply().ReadInt32();
}
std::int64_t LuaSerialization::ReadLong()
{
    return Reply().ReadInt64();
}
double LuaSerialization::ReadDouble()
{
    return Reply().ReadDouble();
}
float LuaSerialization::ReadFloat()
{
    return Reply().ReadFloat();
}
std::int32_t LuaSerialization::ReadPos()
{
    return Reply().readpos();
}

// Appends to the head stream without clearing it. Since Send makes this call as well, a separate
// call beforehand would put two heads into the same request.
void LuaSerialization::MakeMessageBodyHead(std::string_view identity, std::string_view operation)
{
    s_MakeBodyHeadStream.WriteUint8(0);
    // The id is written before Send raises it, so the first request carries 1001.
    s_MakeBodyHeadStream.WriteInt32(s_MessageSendId);
    s_MakeBodyHeadStream.WriteUint8(1);
    s_MakeBodyHeadStream.WriteString(identity);
    s_MakeBodyHeadStream.WriteString(operation);
    s_MakeBodyHeadStream.WriteInt32(0);
    s_MakeBodyHeadStream.WriteUint8(0);
}

void LuaSerialization::Send(std::string_view identity, std::string_view operation)
{
    MakeMessageBodyHead(identity, operation);
    s_MakeBodyHeadStream.WriteBytes(s_LuaByteStream, 0, s_LuaByteStream.Length());
    Encrypt(s_EncryptStream, s_MakeBodyHeadStream);
    s_FinishStream.WriteUint8(c_requestFrame);
    // Counts the three mask bytes, the masked size and the body, but not the frame byte or this
    // length. With 40 bytes in the encrypted stream the finished frame has 1 + 4 + 40 = 45.
    s_FinishStream.WriteUint32(s_EncryptStream.Length());
    s_FinishStream.WriteBytes(s_EncryptStream, 0, s_EncryptStream.Length());

    // Taken now because ClearRequest empties the stream before the profiler is told.
    auto size = static_cast<std::int32_t>(s_FinishStream.Length());
    Send(s_FinishStream);
    ClearRequest();
    // The id moves on even when no connection took the frame, so a lost request leaves a gap in
    // the ids. The profiler gets the old value, the one in the head.
    std::int32_t sendId = s_MessageSendId++;
    if (NetworkProfiler::Enabled)
        NetworkProfiler::BeginProfilerInvoke(sendId, identity, operation, size);
}

void LuaSerialization::Send(const ByteStream& frame)
{
    double now = Clock::unscaledTime();
    if (!s_TickTime)
        s_TickTime = now;
    NetworkManager& manager = *NetworkManager::Instance();
    if (Ref<NetworkInterface> connection = manager.activeNetworkInterface();
        connection && connection->Valid())
    {
        connection->Send(frame);
        return;
    }
    // The gap is rounded down and has to exceed 5: after 5.9 seconds it counts as 5 and nothing is
    // raised, after 6.0 the notice goes out.
    if (std::floor(now - *s_TickTime) <= c_noticePause)
        return;
    // Set before the handlers run, so a failing one still has to wait out the pause.
    s_TickTime = now;
    try
    {
        manager.onSendInvalid();
    }
    catch (const std::exception& error)
    {
        // Caught here so that the calling Send still clears the streams and raises the id.
        XLogger::ERROR(error.what());
    }
}

// Writes three random masks in plain, then the size and body XORed with them in turn. XOR undoes
// itself, so the receiver gets the bytes back by applying the same masks in the same order.
void LuaSerialization::Encrypt(ByteStream& os, const ByteStream& msgBodyHead)
{
    const std::array<std::uint8_t, 3> masks = {getMaskRandom(), getMaskRandom(), getMaskRandom()};
    for (std::uint8_t mask : masks)
        os.WriteUint8(mask);
    // Masking begins behind the mask bytes and includes the size. Byte 0 of the size takes mask 0,
    // byte 3 from there takes mask 0 again.
    auto start = static_cast<std::size_t>(os.writepos());
    os.WriteSize(static_cast<std::int32_t>(msgBodyHead.Length()));
    os.WriteBytes(msgBodyHead, 0, msgBodyHead.Length());
    // The span is cut at the write position because the buffer may be longer than what was
    // written.
    std::span<std::uint8_t> masked = std::span(os.buffer()).first(static_cast<std::size_t>(os.writepos()));
    masked = masked.subspan(start);
    for (std::size_t i = 0; i < masked.size(); ++i)
        masked[i] ^= masks[i % masks.size()];
}

std::uint8_t LuaSerialization::getMaskRandom()
{
    // Seeded once, at the first call, from the low 32 bits of the clock's ticks; later calls
    // continue the same sequence. Both bounds are inclusive, so a mask lies between 0 and 199.
    static std::minstd_rand rd(static_cast<std::uint32_t>(Clock::utcTicks()));
    return static_cast<std::uint8_t>(std::uniform_int_distribution(0, 199)(rd));
}

void LuaSerialization::Resert()
{
    // While the reader is receiving or handling a body, clearing would pull the bytes from under
    // it.
    if (s_ReveiverByteStream && !isReplyInUse)
        s_ReveiverByteStream->Clear();
    ClearRequest();
}

LuaSerialization::Progress LuaSerialization::progress()
{
    return {s_MessageSendId, s_LuaByteStream.writepos()};
}

void LuaSerialization::GoBack(Progress before)
{
    // A changed id means a request went out meanwhile and emptied the payload, so all that is
    // there now came later and goes. From {1001, 8}, a handler that wrote up to 20 returns to 8;
    // if it sent 1001 first, to 0.
    const std::int32_t left = before.sendId == s_MessageSendId ? before.length : 0;
    // The smaller value is taken because the payload may have been cleared since, and the position
    // must not move forward over stale bytes.
    s_LuaByteStream.setWritepos(std::min(left, s_LuaByteStream.writepos()));
}

// The copy is made in the initializer, before the body clears the stream.
LuaSerialization::SetAside::SetAside() : m_begun(s_LuaByteStream)
{
    s_LuaByteStream.Clear();
}

LuaSerialization::SetAside::~SetAside()
{
    // Replaces whatever the inner request left, sent or not, so this object must outlive the Send
    // it protects.
    s_LuaByteStream = m_begun;
}

} // namespace Network
