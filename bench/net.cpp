// uses client/net tools/server
// The game-server connection against bare calls and bare sockets.

#include "bench/Measure.h"
#include "client/core/XLogger.h"
#include "client/net/LuaSerialization.h"
#include "client/net/NetworkDefine.h"
#include "client/net/NetworkManager.h"
#include "client/net/NetworkProfiler.h"
#include "engine/io/Threads.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/Frame.h"
#include "tests/client/net/FedConnection.h"
#include "tools/server/GameServer.h"

using namespace Network;

namespace
{
/// Bytes around the payload of a long request whose names have one letter each.
constexpr std::int64_t c_around = 5 + 3 + 5 + 15;

/// A server that only counts what it gets, and reads no further when told.
class Sink
{
public:
    int port() const { return m_listener.port(); }
    // Written where the connection is served and read by the thread that waits, hence atomic.
    std::atomic<std::int64_t> received = 0;
    std::atomic<bool> isDeaf = false;

    // Takes a total since the sink was made, not a number of further bytes. Callers add what they
    // are about to send to what has been received, and it does not return before all of that is
    // there.
    void WaitFor(std::int64_t bytes) const
    {
        while (received < bytes)
            std::this_thread::yield();
    }

private:
    // Declared last, so that the counter and the switch exist before a connection can use them and
    // are still there while the listener ends.
    Listener m_listener{0, [this](TcpSocket& socket)
                        {
                            std::vector<std::uint8_t> buffer(64 << 10);
                            // An error counts as 0 bytes and ends the loop just as the end of the
                            // connection does.
                            while (std::size_t count = socket.Receive(buffer).ValueOr(0))
                            {
                                received += static_cast<std::int64_t>(count);
                                // Not reading lets the buffers between both ends fill up until the
                                // sender is stuck. A closed socket ends the wait, so that a deaf
                                // sink can still finish.
                                while (isDeaf && !socket.closed())
                                    std::this_thread::sleep_for(std::chrono::milliseconds(1));
                            }
                        }};
};

void Connect(int port)
{
    NetworkManager& manager = *NetworkManager::Instance();
    manager.ConnectLogin("127.0.0.1", port);
    // Frames go on while the connection is made, and nothing is sent before it is valid.
    while (!manager.loginNetworkInterface()->Valid())
        Frame::Run(0.001);
}

void Pushes()
{
    constexpr int c_count = 400; // of them fill a packet of the usual size
    // The message handler reads the values in the order in which the packet holds them. Both
    // functions add to the same sum, so that the two sides differ only in how the values reach
    // Lua.
    LuaState::Run(R"(
        local S = native.Network.LuaSerialization
        local ReadInt, ReadFloat, ReadShort = S.ReadInt, S.ReadFloat, S.ReadShort
        sum = 0
        function handle(a, b, c) sum = sum + a + b + c end
        native.Network.NetworkManager.Instance.onMessage = function()
            sum = sum + ReadInt() + ReadFloat() + ReadShort()
        end)",
                  "=bench");
    std::string body;
    // The ten bytes are the integer 7, the float 1.0 and the short 5, lowest byte first, the same
    // values that the bare calls pass. The length must be given, since the text would otherwise
    // end at its first zero.
    for (int i = 0; i < c_count; ++i)
        body += GameServer::PushMessage(std::string("\7\0\0\0\0\0\x80\x3F\5\0", 10));
    const std::string packet = GameServer::Packet(body);
    auto connection = New<FedConnection>();
    auto handle = LuaState::Get<Action<std::int32_t, float, std::int16_t>>("handle");
    double ratio = Ratio([&] { connection->Feed(packet); },
                         [&]
                         {
                             for (int i = 0; i < c_count; ++i)
                                 handle(7, 1.0f, 5);
                         });
    Report("a push of three values, against calling its handler with them", ratio, 3);
    ReportAllocations("400 pushes", AllocationsOf([&] { connection->Feed(packet); }));
}

void Requests()
{
    Sink sink;
    Connect(sink.port());
    LuaState::Run(R"(
        local S = native.Network.LuaSerialization
        local text = ('x'):rep(90)
        function request(count)
            for i = 1, count do
                S.WriteInt(i) S.WriteFloat(i) S.WriteString(text)
                S.Send('IWorldSceneEntity', 'moveTo')
            end
        end)",
                  "=bench");
    auto request = LuaState::Get<Action<std::int32_t>>("request");

    // Until the sender is held up, so that only the way into the ring is measured.
    sink.isDeaf = true;
    // The counter may already hold bytes of earlier connections, so only what is added to it
    // counts.
    const std::int64_t start = NetworkProfiler::m_TotalSenderBytes;
    std::int64_t written = 0;
    do
    {
        LuaSerialization::WriteString(std::string(2000, 'x'));
        LuaSerialization::Send("", "");
        // Both names are empty here, which takes 2 from the bytes around: 28 - 2 + 5 + 2000 = 2031
        // for each request.
        written += c_around - 2 + 5 + 2000;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    } while (NetworkProfiler::m_TotalSenderBytes - start == written);
    ReportAllocations("10 requests of 100 bytes from Lua into the ring", AllocationsOf([&] { request(10); }));
    // Lets the sink read again, so that the sender gets rid of what has piled up.
    sink.isDeaf = false;
}

void Throughput()
{
    constexpr int c_count = 2000;
    const std::string payload(1024, 'x');
    constexpr std::int64_t c_frame = c_around + 5 + 1024;
    // A round is 2,000 times 1,057 bytes, about 2.1 million, and the ring holds 4,194,304. It is
    // set before connecting, and the bare socket below takes the same size.
    NetworkDefine::SendBufferSize = 4 << 20; // all of a round fits the ring
    Sink sink;
    Connect(sink.port());
    auto requests = [&]
    {
        // Holds only because the round before waited for all its bytes; late ones would be counted
        // for this round.
        std::int64_t end = sink.received + c_count * c_frame;
        for (int i = 0; i < c_count; ++i)
        {
            LuaSerialization::WriteString(payload);
            LuaSerialization::Send("a", "b");
        }
        sink.WaitFor(end);
    };

    Sink bareSink;
    auto bare = std::make_shared<TcpSocket>();
    // The same buffers as the engine's connection has, so that the comparison is even.
    bare->SetBufferSizes(NetworkDefine::RecvBufferSize, NetworkDefine::SendBufferSize);
    bare->SetNoDelay(true);
    bare->ConnectAsync("127.0.0.1", bareSink.port(), [](std::error_code) {});
    while (!bare->connected())
        std::this_thread::yield();
    const std::string frame(c_frame, 'x');
    auto sends = [&]
    {
        std::int64_t end = bareSink.received + c_count * c_frame;
        // A failed send ends the program, since the wait below would never see its bytes.
        for (int i = 0; i < c_count; ++i)
            if (!bare->Send(frame))
                std::abort();
        bareSink.WaitFor(end);
    };
    Report("requests of 1 KiB, against bare blocking sends", Ratio(requests, sends), 2);
}
} // namespace

int main()
{
    XLogger::s_DebugLevel = XLogger::DebugLevel::WARNING;
    LuaState::Open();
    Pushes();
    Requests();
    Throughput();
    Frame::Reset();
    Threads::Finish();
    // Lua goes last, when the scene and the threads that might still call it are through.
    LuaState::Close();
    return Verdict();
}
