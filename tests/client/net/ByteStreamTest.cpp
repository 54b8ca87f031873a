/*
 * Checks the byte layout of the network stream, the growth of its buffer and its limits, mostly
 * through Lua as scripts use it. Values are written, compared as hex text with the exact bytes
 * expected, and read back. Reading and writing have positions of their own over one buffer, so a
 * stream whose reads match its writes ends with a length of zero. Where a position, an offset or a
 * stored size would lead outside the buffer, the tests expect a Lua error that names the stream.
 */
#include "client/net/ByteStream.h"

#include "tests/support/Fixture.h"

using Network::ByteStream;
using testing::HasSubstr;

namespace
{
// Shows the unread bytes without consuming them. A space follows each byte, also the last, so
// expected texts end with one.
std::string Hex(const ByteStream& stream)
{
    std::string text;
    for (std::uint8_t byte : stream.Unread())
    {
        char digits[4];
        std::snprintf(digits, sizeof digits, "%02X ", byte);
        text += digits;
    }
    return text;
}

// Bytes 1, 2, 3 and so on: each value tells its own position, counted from one. Past 255 the
// values would start again at 0.
std::vector<std::uint8_t> Count(int to)
{
    std::vector<std::uint8_t> bytes;
    for (int i = 1; i <= to; ++i)
        bytes.push_back(static_cast<std::uint8_t>(i));
    return bytes;
}

class ByteStreamTest : public FrameTest
{
};
} // namespace

TEST_F(ByteStreamTest, ScriptsWriteAndReadEveryKindOfValue)
{
    struct Case
    {
        const char *kind, *value, *bytes;
    };
    // The low byte comes first: 65534 is FFFE and is stored as FE FF. A size below 255 takes one
    // byte; from 255 on, FF announces four bytes, so 255 itself already needs the long form.
    // Strings carry their size in bytes, not characters, hence 03 for one Chinese character. The
    // value is also the exact text Lua must give back.
    const Case cases[] = {
        {"Int8", "-2", "FE "},
        {"Uint8", "254", "FE "},
        {"Int16", "-2", "FE FF "},
        {"Uint16", "65534", "FE FF "},
        {"Int32", "1", "01 00 00 00 "},
        {"Uint32", "4294967295", "FF FF FF FF "},
        {"Int64", "-9223372036854775808", "00 00 00 00 00 00 00 80 "},
        {"Uint64", "258", "02 01 00 00 00 00 00 00 "},
        {"Float", "1.0", "00 00 80 3F "},
        {"Double", "-0.5", "00 00 00 00 00 00 E0 BF "},
        {"Size", "254", "FE "},
        {"Size", "255", "FF FF 00 00 00 "},
        {"Size", "300", "FF 2C 01 00 00 "},
        {"String", "", "00 "},
        {"String", "中", "03 E4 B8 AD "},
    };
    auto stream = New<ByteStream>(0); // so that every write must make room
    LuaState::Set("stream", stream);
    for (const Case& each : cases)
    {
        std::string value =
            each.kind == std::string("String") ? "'" + std::string(each.value) + "'" : each.value;
        Lua("stream:Write" + std::string(each.kind) + "(" + value + ")");
        EXPECT_EQ(Hex(*stream), each.bytes) << each.kind;
        EXPECT_EQ(Lua("return stream:Read" + std::string(each.kind) + "()"), each.value) << each.kind;
        // The stream is shared by all cases, so a read that took too few bytes would spoil the
        // next one.
        EXPECT_EQ(stream->Length(), 0u) << each.kind;
    }
    Lua("stream:WriteString(nil) stream:WriteString(('x'):rep(300))");
    // Nil is written like an empty string, a single 00. The length of 300 is 12C in hex, stored as
    // 2C 01 00 00, and 78 is the letter x.
    EXPECT_THAT(Hex(*stream), testing::StartsWith("00 FF 2C 01 00 00 78 78 "));
}

TEST_F(ByteStreamTest, GrowsInCellsAndShrinksBack)
{
    ByteStream stream(512);
    stream.setWritepos(510);
    stream.WriteInt32(7);
    // Four bytes at 510 need 514, and the buffer grows by a whole cell of 512.
    EXPECT_EQ(stream.buffer().size(), 1024u);

    ByteStream appended(512);
    appended.setWritepos(100);
    appended.WriteBytes(std::vector<std::uint8_t>(1000), 0, 1000);
    // Grown by 2000, twice the bytes appended; 2512 less the write position of 1100 leaves the
    // 1412 free.
    EXPECT_EQ(appended.buffer().size(), 2512u);
    EXPECT_EQ(appended.writepos(), 1100);
    EXPECT_EQ(appended.Space(), 1412u);

    ByteStream packet;
    packet.adjustSize(5000);
    // The request for 5000 is rounded up to ten cells, 5120, on top of the initial 5840.
    EXPECT_EQ(packet.buffer().size(), 10960u);
    packet.Clear();
    EXPECT_EQ(packet.buffer().size(), 5840u);
    // The most whole cells that still fit under the limit: 2036 of them, 1042432 bytes. One byte
    // more rounds up to another cell and passes it, and the refused call must leave the buffer as
    // it was.
    const std::int32_t largest = (1048576 - 5840) / 512 * 512;
    EXPECT_THROW(packet.adjustSize(largest + 1), std::length_error);
    EXPECT_EQ(packet.buffer().size(), 5840u);
    packet.adjustSize(largest);
    EXPECT_LE(packet.buffer().size(), 1048576u);
}

TEST_F(ByteStreamTest, CopiesBytesFromTextsListsAndStreams)
{
    // Offsets count from zero: 'abcd' from 1 gives 98 99, and the list from 2 gives 3. Room for
    // four bytes is too little for the stream's copy of itself, so the buffer moves while it is
    // the source. The result ends with the byte count, 7, and the third byte, 3.
    EXPECT_EQ(Lua(R"(
        local from, to = native.Network.ByteStream(4), native.Network.ByteStream()
        from:WriteBytes('abcd', 1, 2)
        from:WriteBytes({1, 2, 3}, 2, 1)
        from:WriteBytes(from, 0, 3)         -- grows while it reads itself
        from:WriteBytes(from.buffer, 0, 1)
        from:ReadInt8()                     -- does not move the offset
        to:WriteBytes(from, 0, 7)
        return to:ToString() .. #to:GetBuffer() .. ' ' .. to.buffer[2])"),
              "98 99 3 98 99 3 98 7 3");
}

TEST_F(ByteStreamTest, ShowsLongContentsFromTheLastFullLine)
{
    // Up to 199 bytes are shown from the start; from 200 on, the text begins at the 200th.
    for (auto [count, first] : {std::pair{3, "1 2 3 "}, {199, "1 2 "}, {200, "200 "}, {250, "200 201 "}})
    {
        ByteStream stream;
        stream.WriteBytes(Count(count), 0, static_cast<std::uint32_t>(count));
        EXPECT_THAT(stream.ToString(), testing::StartsWith(first)) << count;
    }
}

TEST_F(ByteStreamTest, NoScriptReachesOutsideTheBuffer)
{
    Lua("s = native.Network.ByteStream(8)");
    // Reads are bounded by the size of the buffer, not by the write position, which is still 0
    // here.
    EXPECT_EQ(Lua("s.buffer[5] = 9 s.readpos = 5 return s:ReadInt8()"), "9"); // written or not
    // Each chunk gets a fresh stream of eight bytes. Besides plain overruns, such as two bytes at
    // 7, there are positions whose sum with the length exceeds 32 bits, and strings whose stored
    // size is negative or larger than what follows. The last one empties the buffer from outside,
    // so its size must be looked at anew for each read.
    for (const char* chunk :
         {"s.readpos = 7 s:ReadInt16()", "s.readpos = -1 s:ReadInt8()",
          "s.readpos = 2147483647 s:ReadInt64()", "s.writepos = 9 s:WriteInt8(1)",
          "s.writepos = -1 s:WriteInt8(1)", "s.writepos = 100 s:GetBuffer()", "s.readpos = -5 s:ToString()",
          "s:WriteBytes('abc', 2, 2)", "s:WriteBytes(s, 4294967295, 4294967295)", "s:WriteBytes(s, 0, 9)",
          "s:WriteInt8(255) s:WriteInt32(-5) s:ReadString()", "s:WriteInt8(9) s:ReadString()",
          "native.Network.ByteStream(-1)", "native.Network.ByteStream(2147483647)",
          "s.buffer:Clear() s:ReadInt8()"})
        EXPECT_THAT(LuaFails(std::string("s = native.Network.ByteStream(8) ") + chunk),
                    HasSubstr("ByteStream"))
            << chunk;
}
