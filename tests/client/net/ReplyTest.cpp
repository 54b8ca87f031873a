// The reply reader alone, fed through a pair of sockets.

#include "client/net/NetworkManager.h"
#include "client/net/NetworkProfiler.h"
#include "tests/client/net/FedConnection.h"
#include "tests/support/Fixture.h"
#include "tests/support/Fuzz.h"
#include "tools/server/GameServer.h"

using namespace Network;

namespace
{
// Four raw bytes for each number, strung together without lengths.
std::string Numbers(std::initializer_list<int> values)
{
    std::string bytes;
    for (std::int32_t value : values)
        bytes.append(reinterpret_cast<char*>(&value), 4);
    return bytes;
}

// Tests feed bytes to a FedConnection, and the handlers add what they read to one string: 'p1' for
// a push of 1, 'r2:1002:3' for a response with state 2, id 1002 and content 3.
class ReplyTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        LuaState::Run(R"(
            local S, manager = native.Network.LuaSerialization, native.Network.NetworkManager.Instance
            heard = ''
            manager.onMessage = function() heard = heard .. 'p' .. S.ReadInt() .. ' ' end
            manager.onMessageInvoke = function(state, id)
                heard = heard .. 'r' .. state .. ':' .. id .. ':' .. S.ReadInt() .. ' '
            end)",
                      "=test");
    }
};
} // namespace

TEST_F(ReplyTest, ArrivesWholeHoweverItIsCut)
{
    using Server = GameServer;
    std::string bytes =
        Server::Packet(Server::PushMessage(Numbers({1})) + Server::ResponseMessage(1001, 0, Numbers({2}))) +
        Server::Packet("") + // no body, nothing to hand on
        Server::Packet(Server::ResponseMessage(1002, 2, Numbers({3}))) +
        Server::Packet(Server::PushMessage(Numbers({4}) + std::string(1, '\0')));
    // Cuts the stream in three, with the first cut at every position. The middle piece is empty,
    // one byte, seven bytes or all the rest, so headers, lengths and contents all get split
    // somewhere.
    for (std::size_t first = 0; first <= bytes.size(); ++first)
        for (std::size_t second : {first, first + 1, first + 7, bytes.size()})
        {
            Lua("heard = ''");
            second = std::min(second, bytes.size());
            // A new connection for each pair of cuts, so no bytes of an earlier round can complete
            // or spoil this one.
            auto connection = New<FedConnection>();
            connection->Feed(std::string_view(bytes).substr(0, first));
            connection->Feed(std::string_view(bytes).substr(first, second - first));
            connection->Feed(std::string_view(bytes).substr(second));
            ASSERT_EQ(Lua("return heard"), "p1 r0:1001:2 r2:1002:3 p4 ") << first << ' ' << second;
        }
}

TEST_F(ReplyTest, AHandlerMayResetWhatItHasRead)
{
    using Server = GameServer;
    // Wraps the handler from SetUp and calls Resert after it. The second push of the same packet
    // must still be readable then.
    Lua("local S, manager = native.Network.LuaSerialization, native.Network.NetworkManager.Instance "
        "local hear = manager.onMessage "
        "manager.onMessage = function() hear() S.Resert() end");
    const std::string large(20'000, 'x'); // more than the reply's usual buffer
    const std::string bytes =
        Server::Packet(Server::PushMessage(Numbers({1})) + Server::PushMessage(Numbers({2}))) +
        Server::Packet(Server::PushMessage(Numbers({3}) + large));
    auto connection = New<FedConnection>();
    // Holds back 5000 bytes, so the large push is incomplete when Resert is called between the two
    // feeds. What has arrived of it must survive, or 'p3' would be missing.
    connection->Feed(std::string_view(bytes).substr(0, bytes.size() - 5000));
    Lua("native.Network.LuaSerialization.Resert()");
    connection->Feed(std::string_view(bytes).substr(bytes.size() - 5000));
    EXPECT_EQ(Lua("return heard"), "p1 p2 p3 ");
    TakeLog("下推消息序列化异常"); // the rest of the large one is not read
}

TEST_F(ReplyTest, FuzzFindsNothingWorseThanAnEnd)
{
    using Server = GameServer;
    Log::SetSink([](Log::Level, std::string_view) {}); // damaged replies are errors, rightly
    // The first byte of a message picks what the handler does: read values, reset or clear the
    // stream it is reading, or move a position to a number from the input. Kinds 5 and 6 then go
    // on to ReadSize, which starts from wherever that left the stream.
    LuaState::Run(R"(
        local S, manager = native.Network.LuaSerialization, native.Network.NetworkManager.Instance
        local function read()
            local kind = S.ReadByte()
            if kind == 0 then return S.ReadString() end
            if kind == 1 then return S.ReadInt() + S.ReadShort() + S.ReadUShort() + S.ReadLong() end
            if kind == 2 then return S.ReadDouble() + S.ReadFloat(), S.ReadBool() end
            if kind == 3 then return S.Resert() end
            if kind == 4 then return S.s_ReveiverByteStream.buffer:Clear() end
            if kind == 5 then S.s_ReveiverByteStream.writepos = S.ReadInt() end
            if kind == 6 then S.s_ReveiverByteStream.readpos = S.ReadInt() end
            return S.ReadSize()
        end
        manager.onMessage = read
        manager.onMessageInvoke = read)",
                  "=test");
    std::vector<std::string> seeds;
    // One seed for each kind, with 7 falling through to ReadSize. The 16 bytes after the kind hold
    // the string 'hello' for kind 0 and just suffice for kind 1, which reads 4 + 2 + 2 + 8.
    for (char kind = 0; kind < 8; ++kind)
    {
        std::string data = std::string(1, kind) + std::string("\x05hello\0\0\0\0\0\0\0\0\0\0", 16);
        seeds.push_back(Server::Packet(Server::PushMessage(data) + Server::ResponseMessage(1001, 0, data)) +
                        Server::Packet(Server::PushMessage(data + std::string(300, 'x'))));
    }
    Fuzz("game-replies", seeds,
         [](const std::string& input)
         {
             // The parity of the length switches the profiler, so both settings are tried and the
             // same input meets the same one again.
             NetworkProfiler::Enabled = input.size() % 2;
             auto connection = New<FedConnection>();
             connection->Feed(std::string_view(input).substr(0, input.size() / 2));
             connection->Feed(std::string_view(input).substr(input.size() / 2));
             connection->Feed("");
         });
}
