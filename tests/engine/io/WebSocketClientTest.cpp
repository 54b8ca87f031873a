/*
 * Runs a WebSocket client against a server in the same process. The fixture's callbacks write what
 * they hear into events as short texts, and Events runs the calls posted to the main thread until
 * enough have come, then hands them over. The tests follow state() from 3 at rest to 0 while
 * connecting, 1 when open, 2 while closing and back to 3, and check which events each course may
 * produce, also when it is broken off or the client is destroyed.
 */
#include "engine/io/WebSocketClient.h"

#include "engine/io/Threads.h"
#include "tools/server/WebSocketServer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace
{

struct WebSocketClientTest : testing::Test
{
    // Stands before the client, which needs its address to be built and is destroyed before it.
    WebSocketServer server;
    WebSocketClient client{server.address() + "/websocket/player1"};
    std::vector<std::string> events;

    void SetUp() override
    {
        client.onOpen = [this] { events.push_back("open"); };
        client.onMessage = [this](const std::string& message, bool isBinary)
        { events.push_back((isBinary ? "bytes " : "text ") + message); };
        client.onError = [this](const std::string&) { events.push_back("error"); };
        client.onClose = [this](int code, const std::string& reason)
        { events.push_back("close " + std::to_string(code) + " " + reason); };
    }

    // Posted calls may still lead to the callbacks above, which use this fixture, so they must not
    // run in a later test.
    void TearDown() override { MainThread::DropPosted(); }

    /// Runs frames until so many events have come.
    std::vector<std::string> Events(size_t count)
    {
        // Gives up after about 1000 waits of 10 ms and returns what there is, so that a missing
        // event shows as a failed comparison. A count of 0 returns without running a frame.
        for (int i = 0; i < 1000 && events.size() < count; i++)
        {
            MainThread::WaitForPost(10ms);
            MainThread::RunPosted();
        }
        // Leaves the list empty for the next call; events beyond the count are returned too, so a
        // surplus one does not go unnoticed.
        return std::exchange(events, {});
    }

    using List = std::vector<std::string>;
};

TEST_F(WebSocketClientTest, CarriesTextsAndBytesBothWays)
{
    EXPECT_EQ(client.state(), 3);
    // Nothing is connected yet, so this text is dropped: the server's messages at the end do not
    // contain it.
    client.SendText("lost");
    client.ConnectAsync();
    EXPECT_EQ(client.state(), 0);
    EXPECT_EQ(Events(1), List{"open"});
    EXPECT_EQ(client.state(), 1);

    const std::string large(300'000, 'x');
    client.SendText("你好");
    client.SendBytes(std::string("\0\xFF", 2));
    client.SendBytes(large);
    server.Send("{\"cmd\":\"boss_key\"}");
    server.Send(large, true);
    server.Send("");
    EXPECT_EQ(Events(3), (List{"text {\"cmd\":\"boss_key\"}", "bytes " + large, "text "}));

    client.CloseAsync(); // what was sent before still arrives
    EXPECT_EQ(client.state(), 2);
    // The reason is empty, which leaves the blank at the end.
    EXPECT_EQ(Events(1), List{"close 1000 "});
    EXPECT_EQ(client.state(), 3);
    EXPECT_EQ(server.paths(), List{"/websocket/player1"});
    using Message = WebSocketServer::Message;
    for (int i = 0; i < 500 && server.messages().size() < 3; ++i) // a busy machine takes its time
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_EQ(server.messages(),
              (std::vector<Message>{{"你好", false}, {std::string("\0\xFF", 2), true}, {large, true}}));
}

TEST_F(WebSocketClientTest, EndsBeforeAMessageFillsTheMemory)
{
    client.ConnectAsync();
    EXPECT_EQ(Events(1), List{"open"});
    // 17 << 20 is 17825792 bytes. The client ends the connection with 1009, the protocol's code
    // for a message too big, and delivers none of it.
    server.Send(std::string(17 << 20, 'x'), true);
    EXPECT_EQ(Events(1), List{"close 1009 "});
}

TEST_F(WebSocketClientTest, ConnectsAgain)
{
    client.ConnectAsync();
    // A second call while connecting must not lead to a second "open", which would turn up in one
    // of the next lists.
    client.ConnectAsync();
    EXPECT_EQ(Events(1), List{"open"});
    server.Close(4001, "enough");
    EXPECT_EQ(Events(1), List{"close 4001 enough"});
    for (int round = 0; round < 20; round++)
    {
        client.ConnectAsync();
        EXPECT_EQ(Events(1), List{"open"});
        client.CloseAsync();
        const bool isAwaited = round % 2; // else it connects while it still closes
        // The flag serves as the count, 1 or 0. In even rounds the next connection begins at once,
        // and the close of the old one must then stay unheard, since the next round expects "open"
        // alone.
        EXPECT_EQ(Events(isAwaited), isAwaited ? List{"close 1000 "} : List{});
    }
}

TEST_F(WebSocketClientTest, ClosesWhileItConnects)
{
    for (int round = 0; round < 50; round++)
    {
        client.ConnectAsync();
        // Grows from 0 to 980 microseconds, so that the close meets the connection at different
        // stages.
        std::this_thread::sleep_for(std::chrono::microseconds(round * 20));
        client.CloseAsync();
        EXPECT_EQ(client.state(), 2);
        // No frame has run since ConnectAsync, so even a connection that was made in time is not
        // reported: the close is all that may be heard.
        const List heard = Events(1);
        ASSERT_EQ(heard.size(), 1u);
        EXPECT_THAT(heard[0], testing::StartsWith("close "));
        EXPECT_EQ(client.state(), 3);
    }
}

TEST_F(WebSocketClientTest, FailuresAreAnErrorAndAClose)
{
    std::string closed;
    {
        // Lives just long enough to get an address at which nobody listens afterwards.
        const WebSocketServer gone;
        closed = gone.address();
    }
    for (const std::string& address : {closed, std::string("http://127.0.0.1:1/"), std::string("nonsense"),
                                       closed + "/" + std::string(100000, 'x')})
    {
        WebSocketClient lonely(address);
        lonely.onError = client.onError;
        lonely.onClose = client.onClose;
        lonely.ConnectAsync();
        // 1006 is the code for an end without a closing handshake; the error has to come before
        // it.
        EXPECT_EQ(Events(2), (List{"error", "close 1006 "})) << address;
        EXPECT_EQ(lonely.state(), 3);
    }
}

TEST_F(WebSocketClientTest, SilentOnceDestroyed)
{
    for (int round = 0; round < 50; round++)
    {
        auto other = std::make_unique<WebSocketClient>(server.address());
        other->onOpen = [&]
        {
            events.push_back("open");
            // Destroys the client from inside its own callback, which it must survive.
            other.reset();
        };
        other->onClose = client.onClose;
        other->ConnectAsync();
        if (round % 2)
            EXPECT_EQ(Events(1), List{"open"});
        else
            std::this_thread::sleep_for(std::chrono::microseconds(round * 20));
        other.reset();
        // Runs what the client had posted before its end; none of it may reach the callbacks.
        MainThread::RunPosted();
        EXPECT_EQ(events, List{});
    }
}

} // namespace
