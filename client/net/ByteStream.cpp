/*
 * Keeps a byte buffer with separate read and write positions. Fixed-size reads go through Take and
 * fixed-size writes through MakeRoom; both check the position, advance it and return where to
 * copy. WriteBytes grows the buffer itself because its source may be that same buffer. The
 * vector's size is capacity, not content: the unread data lies between the two positions. Bad
 * positions and excessive sizes end in exceptions.
 */
#include "client/net/ByteStream.h"

#include "engine/objects/Register.h"

#include <limits>

using Network::ByteStream;

REGISTER(Network::ByteStream, Counted)
{
    c.Constructor<std::int32_t>({std::int64_t(BUFFER_MAX)});
    c.Constant("BUFFER_MAX", std::int64_t(BUFFER_MAX));
    c.Property<&ByteStream::readpos, &ByteStream::setReadpos>("readpos");
    c.Property<&ByteStream::writepos, &ByteStream::setWritepos>("writepos");
    c.Property<&ByteStream::buffer>("buffer");
    c.Operation<&ByteStream::ReadInt8>("ReadInt8");
    c.Operation<&ByteStream::ReadUint8>("ReadUint8");
    c.Operation<&ByteStream::ReadInt16>("ReadInt16");
    c.Operation<&ByteStream::ReadUint16>("ReadUint16");
    c.Operation<&ByteStream::ReadInt32>("ReadInt32");
    c.Operation<&ByteStream::ReadUint32>("ReadUint32");
    c.Operation<&ByteStream::ReadInt64>("ReadInt64");
    c.Operation<&ByteStream::ReadUint64>("ReadUint64");
    c.Operation<&ByteStream::ReadFloat>("ReadFloat");
    c.Operation<&ByteStream::ReadDouble>("ReadDouble");
    c.Operation<&ByteStream::ReadSize>("ReadSize");
    c.Operation<&ByteStream::ReadString>("ReadString");
    c.Operation<&ByteStream::WriteInt8>("WriteInt8");
    c.Operation<&ByteStream::WriteUint8>("WriteUint8");
    c.Operation<&ByteStream::WriteInt16>("WriteInt16");
    c.Operation<&ByteStream::WriteUint16>("WriteUint16");
    c.Operation<&ByteStream::WriteInt32>("WriteInt32");
    c.Operation<&ByteStream::WriteUint32>("WriteUint32");
    c.Operation<&ByteStream::WriteInt64>("WriteInt64");
    c.Operation<&ByteStream::WriteUint64>("WriteUint64");
    c.Operation<&ByteStream::WriteFloat>("WriteFloat");
    c.Operation<&ByteStream::WriteDouble>("WriteDouble");
    c.Operation<&ByteStream::WriteSize>("WriteSize");
    c.Operation<&ByteStream::WriteString>("WriteString");
    // Scripts hold bytes as a text, or as a list such as another stream's `buffer`.
    c.Operation<[](ByteStream& self, std::string_view bytes, std::uint32_t offset, std::uint32_t size)
                { self.WriteBytes(bytes, offset, size); }>("WriteBytes");
    c.Operation<[](ByteStream& self, const std::vector<std::uint8_t>& bytes, std::uint32_t offset,
                   std::uint32_t size) { self.WriteBytes(bytes, offset, size); }>("WriteBytes");
    c.Operation<Overload<const ByteStream&, std::uint32_t, std::uint32_t>(&ByteStream::WriteBytes)>(
        "WriteBytes");
    c.Operation<&ByteStream::Space>("Space");
    c.Operation<&ByteStream::Length>("Length");
    c.Operation<&ByteStream::GetBuffer>("GetBuffer");
    c.Operation<&ByteStream::ToString>("ToString");
    c.Operation<&ByteStream::Clear>("Clear");
    c.Operation<&ByteStream::adjustSize>("adjustSize", {std::int64_t(1)});
}

namespace Network
{

namespace
{
constexpr std::uint8_t c_longSize = 255; ///< says that four bytes with the length follow
constexpr std::size_t growthCell = 512;
constexpr std::size_t max_message_size = 1 << 20;
// Also well below the int32 limit, so a size that passes CheckSize fits the write position.
constexpr std::size_t c_maxBytes = std::size_t(1) << 28; ///< far beyond any message or file

// Rounds up to a multiple of 512: 0 stays 0, 1 and 512 give 512, 513 gives 1024.
std::size_t WholeCells(std::size_t count)
{
    return (count + growthCell - 1) / growthCell * growthCell;
}

void CheckSize(std::size_t size)
{
    if (size > c_maxBytes)
        throw std::length_error("ByteStream: too many bytes");
}
} // namespace

ByteStream::ByteStream(std::int32_t capacity)
{
    // Tested before the cast, which would turn a negative number into a huge one. Zero is allowed;
    // the first write then grows the buffer.
    if (capacity < 0)
        throw std::invalid_argument("ByteStream: negative capacity");
    CheckSize(static_cast<std::size_t>(capacity));
    m_Buffer.resize(static_cast<std::size_t>(capacity));
}

// The position moves even when the read fails: with 10 bytes, position 8 and count 4, it becomes
// 12 and the call throws. The 64-bit sum cannot overflow. The returned pointer lasts until the
// buffer is reallocated.
const std::uint8_t* ByteStream::Take(std::int32_t count)
{
    std::int64_t start = m_Readpos, end = start + count;
    m_Readpos =
        static_cast<std::int32_t>(std::min<std::int64_t>(end, std::numeric_limits<std::int32_t>::max()));
    if (start < 0 || count < 0 || end > static_cast<std::int64_t>(m_Buffer.size()))
        throw std::out_of_range("ByteStream: read past the end of the buffer");
    return m_Buffer.data() + start;
}

std::size_t ByteStream::CheckedWritepos() const
{
    if (m_Writepos < 0 || static_cast<std::size_t>(m_Writepos) > m_Buffer.size())
        throw std::out_of_range("ByteStream: the write position is outside the buffer");
    return static_cast<std::size_t>(m_Writepos);
}

// Grows by the missing bytes in whole cells. With 5840 bytes, position 5838 and count 4, two are
// missing, so the size becomes 6352 and the position 5842. The position changes only after the
// resize, so an exception leaves the stream as it was.
std::uint8_t* ByteStream::MakeRoom(std::size_t count)
{
    std::size_t start = CheckedWritepos(), room = m_Buffer.size() - start;
    if (room < count)
    {
        std::size_t size = m_Buffer.size() + WholeCells(count - room);
        CheckSize(size);
        m_Buffer.resize(size);
    }
    m_Writepos = static_cast<std::int32_t>(start + count);
    return m_Buffer.data() + start;
}

std::int32_t ByteStream::ReadSize()
{
    std::uint8_t size = ReadUint8();
    return size == c_longSize ? ReadInt32() : size;
}

bool ByteStream::HoldsSize() const
{
    ByteView bytes = Unread();
    // Five bytes hold either form of length; fewer suffice only if the first is not the marker. A
    // lone 7 is whole, while 255 with three bytes after it is not.
    return bytes.size() > sizeof(std::int32_t) || (!bytes.empty() && bytes[0] != c_longSize);
}

void ByteStream::WriteSize(std::int32_t size)
{
    // 254 is the largest one-byte length. 255 itself needs the long form, since that byte is the
    // marker: it is written as 255, 255, 0, 0, 0.
    if (size < c_longSize)
        return WriteUint8(static_cast<std::uint8_t>(size));
    WriteUint8(c_longSize);
    WriteInt32(size);
}

std::string ByteStream::ReadString()
{
    std::int32_t size = ReadSize();
    // Take refuses a negative length, or one beyond the buffer, before any string is allocated.
    const std::uint8_t* text = Take(size);
    return {text, text + size};
}

void ByteStream::WriteString(std::string_view text)
{
    // Comes before the cast to int32 and before the length is written, so a text that is too long
    // leaves nothing behind.
    CheckSize(text.size());
    WriteSize(static_cast<std::int32_t>(text.size()));
    std::copy(text.begin(), text.end(), MakeRoom(text.size()));
}

void ByteStream::WriteBytes(ByteView bytes, std::uint32_t offset, std::uint32_t size)
{
    // Added in 64 bits, as a 32-bit sum could wrap around and pass the test.
    if (std::uint64_t(offset) + size > bytes.size())
        throw std::out_of_range("ByteStream: no such bytes to write");
    std::vector<std::uint8_t> before; // the bytes may be its own, so it stays until they are copied
    std::size_t start = CheckedWritepos();
    if (m_Buffer.size() - start < size)
    {
        // Adds twice the written size: 5840 bytes at position 5800 with 100 to write become 6040.
        std::size_t larger = m_Buffer.size() + 2 * std::size_t(size);
        CheckSize(larger);
        before = std::exchange(m_Buffer, std::vector<std::uint8_t>(larger));
        // Only what precedes the write position is carried over; the rest of the new buffer is
        // zero until written.
        std::copy_n(before.begin(), start, m_Buffer.begin());
    }
    // Without growth, source and target may overlap in one buffer, hence memmove.
    if (size > 0)
        std::memmove(m_Buffer.data() + start, bytes.data() + offset, size);
    m_Writepos += static_cast<std::int32_t>(size);
}

// Bounds are those of the other stream's whole buffer, not of its written part.
void ByteStream::WriteBytes(const ByteStream& stream, std::uint32_t offset, std::uint32_t size)
{
    WriteBytes(stream.m_Buffer, offset, size);
}

std::uint32_t ByteStream::Space() const
{
    // A write position past the end gives 0, a negative one the full size.
    auto size = static_cast<std::int64_t>(m_Buffer.size());
    return static_cast<std::uint32_t>(std::clamp<std::int64_t>(size - m_Writepos, 0, size));
}

std::uint32_t ByteStream::Length() const
{
    return static_cast<std::uint32_t>(std::max<std::int64_t>(std::int64_t(m_Writepos) - m_Readpos, 0));
}

// Throws on a negative read position or a write position outside the buffer; a read position at or
// past the write position gives an empty view.
ByteView ByteStream::Unread() const
{
    if (m_Readpos < 0)
        throw std::out_of_range("ByteStream: the read position is outside the buffer");
    return m_Readpos < static_cast<std::int64_t>(CheckedWritepos())
               ? ByteView(m_Buffer.data() + m_Readpos, Length())
               : ByteView();
}

std::string ByteStream::ToString() const
{
    constexpr std::size_t c_line = 200; // each byte that completes one restarts the text
    ByteView bytes = Unread();
    // 199 bytes are all shown. 450 bytes make two full lines, so the text starts at index 399 and
    // shows 51.
    std::size_t lines = bytes.size() / c_line;
    std::string text;
    for (std::uint8_t byte : bytes.subspan(lines ? lines * c_line - 1 : 0))
        text += std::to_string(byte) + " ";
    return text;
}

void ByteStream::Clear()
{
    // The old bytes stay in a buffer that is not replaced, and smaller buffers keep their size.
    m_Readpos = m_Writepos = 0;
    if (m_Buffer.size() > BUFFER_MAX)
        m_Buffer = std::vector<std::uint8_t>(BUFFER_MAX);
}

void ByteStream::adjustSize(std::int32_t size)
{
    if (size < 0)
        return;
    // Adds to the present size whatever space is left: 5840 bytes and a request for 100 give 6352.
    // The limit applies to the whole buffer.
    std::size_t larger = m_Buffer.size() + WholeCells(static_cast<std::size_t>(size));
    if (larger > max_message_size)
        throw std::length_error("序列化错误，数组过大 " + std::to_string(larger));
    m_Buffer.resize(larger);
}

} // namespace Network
