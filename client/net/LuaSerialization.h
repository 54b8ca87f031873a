#pragma once

#include "client/net/ByteStream.h"
#include "engine/objects/State.h"

namespace Network
{

/// How scripts and entities speak to the game server: they write the values of a request and send it, and read the
/// values of the reply that is being handled. Main thread only.
class LuaSerialization
{
public:
    REGISTERED_VALUE(LuaSerialization)

    /// Reply of the newest connection. Null before the first one.
    static inline State<Ref<ByteStream>> s_ReveiverByteStream;

    static void WriteString(std::string_view v);
    static void WriteByte(std::uint8_t v);
    static void WriteSize(std::int32_t v);
    static void WriteBool(bool v);
    static void WriteShort(std::int16_t v);
    static void WriteUShort(std::uint16_t v);
    static void WriteInt(std::int32_t v);
    static void WriteLong(std::int64_t v);
    static void WriteDouble(double v);
    static void WriteFloat(float v);

    static std::string ReadString();
    static std::uint8_t ReadByte();
    static std::int32_t ReadSize();
    static bool ReadBool();
    static std::int16_t ReadShort();
    static std::uint16_t ReadUShort();
    static std::int32_t ReadInt();
    static std::int64_t ReadLong();
    static double ReadDouble();
    static float ReadFloat();
    static std::int32_t ReadPos();

    /// Sends what was written as a request to the server's module and operation, over the active connection.
    /// Without one the request is lost, and the manager calls `onSendInvalid` now and then.
    static void Send(std::string_view identity, std::string_view operation);
    /// `Send` does this by itself.
    static void MakeMessageBodyHead(std::string_view identity, std::string_view operation);
    /// Clears the payload and the reply, unless that is still arriving or being handled. The send id goes on.
    static void Resert();
    static inline State<bool> isReplyInUse = false; ///< set by what reads it from the connection

    /// The id of the next request, which its response will carry.
    static std::int32_t messageSendId() { return s_MessageSendId; }

    /// Empties the payload for a request of the program itself, and restores what a script has begun to write.
    class SetAside
    {
    public:
        SetAside();
        ~SetAside();
        SetAside(const SetAside&) = delete;

    private:
        ByteStream m_begun;
    };

    /// How far the next request is written.
    struct Progress
    {
        std::int32_t sendId;
        std::int32_t length;
    };
    static Progress progress();
    /// Drops what has been written since, such as half a request of a handler that failed.
    static void GoBack(Progress before);

private:
    static void Send(const ByteStream& frame);
    static void Encrypt(ByteStream& os, const ByteStream& msgBodyHead);
    static std::uint8_t getMaskRandom();

    static State<std::int32_t> s_MessageSendId;
};

} // namespace Network
