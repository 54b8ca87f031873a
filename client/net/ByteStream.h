#pragma once

#include "engine/io/Bytes.h"
#include "engine/objects/Ref.h"

#include <bit>
#include <cstring>
#include <string>

namespace Network
{

/// The growing buffer in which the game protocol is written and read. Main thread only.
///
/// Scripts may set its positions to anything, so each use checks them. A read past the end of the buffer is an
/// error; one past the write position gives what the buffer holds there.
class ByteStream : public Counted
{
    REGISTERED(ByteStream)

public:
    static constexpr std::int32_t BUFFER_MAX =
        5840; ///< the usual size, to which `Clear` shrinks a larger one

    explicit ByteStream(std::int32_t capacity = BUFFER_MAX);

    std::int32_t readpos() const { return m_Readpos; }
    void setReadpos(std::int32_t position) { m_Readpos = position; }
    std::int32_t writepos() const { return m_Writepos; }
    void setWritepos(std::int32_t position) { m_Writepos = position; }
    std::vector<std::uint8_t>& buffer() { return m_Buffer; } ///< all of it, not a copy

    std::int8_t ReadInt8() { return Read<std::int8_t>(); }
    std::uint8_t ReadUint8() { return Read<std::uint8_t>(); }
    std::int16_t ReadInt16() { return Read<std::int16_t>(); }
    std::uint16_t ReadUint16() { return Read<std::uint16_t>(); }
    std::int32_t ReadInt32() { return Read<std::int32_t>(); }
    std::uint32_t ReadUint32() { return Read<std::uint32_t>(); }
    std::int64_t ReadInt64() { return Read<std::int64_t>(); }
    std::uint64_t ReadUint64() { return Read<std::uint64_t>(); }
    float ReadFloat() { return Read<float>(); }
    double ReadDouble() { return Read<double>(); }
    /// A length: one byte below 255, else the byte 255 and four more.
    std::int32_t ReadSize();
    bool HoldsSize() const; ///< what is unread begins with a whole length
    std::string ReadString();

    void WriteInt8(std::int8_t value) { Write(value); }
    void WriteUint8(std::uint8_t value) { Write(value); }
    void WriteInt16(std::int16_t value) { Write(value); }
    void WriteUint16(std::uint16_t value) { Write(value); }
    void WriteInt32(std::int32_t value) { Write(value); }
    void WriteUint32(std::uint32_t value) { Write(value); }
    void WriteInt64(std::int64_t value) { Write(value); }
    void WriteUint64(std::uint64_t value) { Write(value); }
    void WriteFloat(float value) { Write(value); }
    void WriteDouble(double value) { Write(value); }
    void WriteSize(std::int32_t size);
    void WriteString(std::string_view text);
    void WriteBytes(ByteView bytes, std::uint32_t offset, std::uint32_t size);
    /// The offset counts from the start of the other one's buffer, whatever has been read of it.
    void WriteBytes(const ByteStream& stream, std::uint32_t offset, std::uint32_t size);

    std::uint32_t Space() const;  ///< bytes left to write without growing
    std::uint32_t Length() const; ///< bytes written and not yet read
    ByteView Unread() const;      ///< those bytes, until the next write
    std::string GetBuffer() const { return std::string(Unread().text()); }
    /// The unread bytes as decimal numbers; of 200 or more only the last ones.
    std::string ToString() const;

    void Clear();
    /// Makes room for a packet that announces so many bytes. An error, and no change, beyond 1 MiB.
    void adjustSize(std::int32_t size = 1);

private:
    static_assert(std::endian::native == std::endian::little, "the protocol's byte order is the host's");

    template <class T>
    T Read()
    {
        T value;
        std::memcpy(&value, Take(sizeof value), sizeof value);
        return value;
    }
    template <class T>
    void Write(T value)
    {
        std::memcpy(MakeRoom(sizeof value), &value, sizeof value);
    }
    const std::uint8_t* Take(std::int32_t count);
    std::uint8_t* MakeRoom(std::size_t count);
    std::size_t CheckedWritepos() const;

    std::int32_t m_Readpos = 0;
    std::int32_t m_Writepos = 0;
    std::vector<std::uint8_t> m_Buffer;
};

} // namespace Network
