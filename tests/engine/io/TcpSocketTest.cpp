/*
 * Tests sockets, address lookup and Ping over the loopback interface against Listener, which runs
 * a handler for its peers, and against SilentPort, where connecting hangs. Connecting is
 * asynchronous; StartConnecting turns its callback into a future and Connect waits for it.
 * Conditions that depend on the other side are polled with Until, as they come true at no fixed
 * moment.
 */
#include "engine/io/TcpSocket.h"

#include "engine/io/Addresses.h"
#include "engine/io/Ping.h"
#include "engine/io/Threads.h"
#include "tools/server/Listener.h"

#include <future>

#include <arpa/inet.h>
#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/socket.h>

using namespace std::chrono_literals;

namespace
{

std::shared_ptr<TcpSocket> NewSocket()
{
    auto socket = std::make_shared<TcpSocket>();
    socket->SetTimeouts(5s, 5s);
    return socket;
}

// The callback shares ownership of the promise, so it stays valid whenever the callback runs. A
// promise takes one value, so a second call would throw.
std::future<std::error_code> StartConnecting(TcpSocket& socket, int port, const std::string& address)
{
    auto result = std::make_shared<std::promise<std::error_code>>();
    socket.ConnectAsync(address, port,
                        [result](std::error_code error)
                        {
                            EXPECT_FALSE(MainThread::IsCurrent());
                            result->set_value(error);
                        });
    return result->get_future();
}

// The error code tests false on success, so ASSERT_FALSE(Connect(...)) means that the connection
// stands.
std::error_code Connect(TcpSocket& socket, int port, const std::string& address = "127.0.0.1")
{
    return StartConnecting(socket, port, address).get();
}

// Tries up to 5000 times with a millisecond's sleep after each failure, so it gives up after five
// seconds or more. A condition that already holds costs no wait.
testing::AssertionResult Until(const std::function<bool()>& condition)
{
    for (int i = 0; i < 5000; i++, std::this_thread::sleep_for(1ms))
        if (condition())
            return testing::AssertionSuccess();
    return testing::AssertionFailure() << "waited too long";
}

// One Receive may return fewer bytes than asked for, so this repeats until count is reached. On an
// error or the end of the stream it returns the shorter text.
std::string Read(TcpSocket& socket, size_t count)
{
    std::string text;
    uint8_t buffer[1000];
    while (text.size() < count)
    {
        const Result<size_t> got = socket.Receive({buffer, std::min(sizeof buffer, count - text.size())});
        if (!got || *got == 0)
            break;
        text.append(reinterpret_cast<char*>(buffer), *got);
    }
    return text;
}

/// A port that takes connections into a queue that is full, so that further ones hang.
class SilentPort
{
public:
    SilentPort()
    {
        sockaddr_in own = {};
        own.sin_family = AF_INET;
        own.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof own;
        auto* address = reinterpret_cast<sockaddr*>(&own);
        // The port is still 0 here, so the system picks a free one. getsockname then writes it
        // into own, which address points to, and so the fillers below connect to the right port.
        bind(m_socket.descriptor(), address, size);
        listen(m_socket.descriptor(), 0);
        getsockname(m_socket.descriptor(), address, &size);
        port = ntohs(own.sin_port);
        for (TcpSocket& filler : m_fillers)
        {
            // Without this, a filler that finds the queue full would block the constructor. Nobody
            // accepts, so the queue stays occupied.
            fcntl(filler.descriptor(), F_SETFL, O_NONBLOCK);
            connect(filler.descriptor(), address, size);
        }
    }

    int port = 0;

private:
    TcpSocket m_socket;
    TcpSocket m_fillers[3];
};

TEST(TcpSocketTest, ConnectsSendsAndReceives)
{
    Listener echo(0,
                  [](TcpSocket& peer)
                  {
                      uint8_t buffer[100];
                      // ValueOr(0) makes an error end the loop just as the end of the stream does.
                      while (const size_t count = peer.Receive(buffer).ValueOr(0))
                          (void)peer.Send({buffer, count});
                  });
    const auto socket = NewSocket();
    EXPECT_FALSE(socket->connected());
    EXPECT_EQ(socket->remoteEndPoint(), "");
    ASSERT_EQ(Connect(*socket, echo.port()), std::error_code());
    EXPECT_TRUE(socket->connected());
    EXPECT_TRUE(socket->writable());
    EXPECT_EQ(socket->remoteEndPoint(), "127.0.0.1:" + std::to_string(echo.port()));

    EXPECT_EQ(*socket->Send("hello"), 5u);
    ASSERT_TRUE(Until([&] { return socket->waitingBytes() == 5; }));
    EXPECT_EQ(Read(*socket, 5), "hello");
    EXPECT_EQ(socket->waitingBytes(), 0u);
    EXPECT_FALSE(socket->endOfStream());
}

TEST(TcpSocketTest, TheEndOfTheStreamShowsWhileBytesWait)
{
    Listener farewell(0, [](TcpSocket& peer) { (void)peer.Send("bye"); });
    const auto socket = NewSocket();
    ASSERT_FALSE(Connect(*socket, farewell.port()));
    ASSERT_TRUE(Until([&] { return socket->endOfStream(); }));
    // The end is reported although three bytes are unread, so a reader must go on until Receive
    // returns 0 rather than stop at endOfStream.
    EXPECT_EQ(socket->waitingBytes(), 3u);
    EXPECT_EQ(Read(*socket, 10), "bye");
    uint8_t rest[1];
    EXPECT_EQ(*socket->Receive(rest), 0u);
}

TEST(TcpSocketTest, SaysWhyItCannotConnect)
{
    // The temporary Listener is destroyed at the end of this line, which leaves a port number that
    // nobody listens on.
    const int closedPort = Listener(0, [](TcpSocket&) {}).port();
    EXPECT_EQ(Connect(*NewSocket(), closedPort), std::errc::connection_refused);
    // ConnectAsync takes numeric addresses; names have to go through ResolveAddresses first.
    EXPECT_EQ(Connect(*NewSocket(), closedPort, "localhost"), std::errc::invalid_argument);
    // Cut to 16 bits, 70000 would become the valid port 4464, so the range must be checked before
    // the conversion.
    EXPECT_EQ(Connect(*NewSocket(), 70000), std::errc::invalid_argument);
}

TEST(TcpSocketTest, TimesOut)
{
    Listener silent(0, [](TcpSocket& peer) { Until([&] { return peer.endOfStream(); }); });
    const auto socket = NewSocket();
    // Small buffers, set before connecting, fill up quickly.
    socket->SetBufferSizes(4096, 4096);
    socket->SetTimeouts(20ms, 20ms);
    ASSERT_FALSE(Connect(*socket, silent.port()));
    uint8_t buffer[1];
    EXPECT_EQ(socket->Receive(buffer).error(), "timed out");

    // The peer reads nothing, so what it and the system keep for it fills up.
    const std::string much(1 << 20, 'x');
    // A timeout after part of the data went out is no error: Send returns the count sent so far.
    // Once it can place nothing at all, it reports "timed out".
    EXPECT_LT(*socket->Send(much), much.size());
    EXPECT_TRUE(Until([&] { return socket->Send(much).error() == "timed out" && !socket->writable(); }));
    EXPECT_TRUE(socket->connected());
}

// Close has to wake a blocked Send and a pending connect, while the descriptor stays reserved
// until the last owner lets go of the socket.
TEST(TcpSocketTest, ClosingFreesWhoeverWaitsAndKeepsTheDescriptor)
{
    const SilentPort silent;
    Listener listener(0, [](TcpSocket& peer) { Until([&] { return peer.endOfStream(); }); });
    for (int round = 0; round < 20; round++)
    {
        auto socket = NewSocket();
        ASSERT_FALSE(Connect(*socket, listener.port()));
        const int descriptor = socket->descriptor();
        std::thread sender(
            [held = socket]
            {
                const std::string much(1 << 20, 'x');
                while (held->Send(much))
                    ;
                EXPECT_FALSE(held->connected());
            });
        socket->Close();
        EXPECT_FALSE(socket->connected());
        const std::weak_ptr<TcpSocket> watched = socket;
        socket.reset();
        // If the sender still holds the socket, its descriptor number must not be given to a new
        // one, or the sender could write into a foreign connection. Holding still keeps this true
        // during the check.
        if (const auto still = watched.lock())
        {
            EXPECT_NE(TcpSocket().descriptor(), descriptor);
        }
        sender.join();
        EXPECT_TRUE(
            Until([&] { return watched.expired(); })); // the pool drops the connect job a moment later

        // While it connects: before, during and after the system's call.
        const auto hanging = NewSocket();
        std::future<std::error_code> result = StartConnecting(*hanging, silent.port, "127.0.0.1");
        // The 20 rounds wait 0 to 950 microseconds, so that Close meets the connect at different
        // stages.
        std::this_thread::sleep_for(std::chrono::microseconds(round * 50));
        hanging->Close();
        // The callback must run with an error even though the socket was closed, or this would
        // wait forever.
        EXPECT_TRUE(result.get());
        EXPECT_FALSE(hanging->connected());
    }
}

TEST(TcpSocketTest, LooksUpAddresses)
{
    EXPECT_EQ(*ResolveAddresses("127.0.0.1"), std::vector<std::string>{"127.0.0.1"});
    EXPECT_THAT(*ResolveAddresses("localhost"), testing::Contains("127.0.0.1"));
    EXPECT_THAT(ResolveAddresses("no such host").error(), testing::StartsWith("no such host: "));
    const Result<std::vector<std::string>> own = OwnAddresses();
    ASSERT_TRUE(own) << own.error();
    // The check also passes for an empty list, as on a machine without a network.
    EXPECT_THAT(*own, testing::Each(testing::MatchesRegex("[0-9]+\\.[0-9]+\\.[0-9]+\\.[0-9]+")));
}

// A refusal proves that the host answered, so it finishes a ping like an accepted connection does.
// Without an answer, isDone stays false and the time stays -1.
TEST(PingTest, AnAnswerOfAnyKindCounts)
{
    Listener open(0, [](TcpSocket&) {});
    const int closedPort = Listener(0, [](TcpSocket&) {}).port();
    for (const int port : {open.port(), closedPort})
    {
        const Ping ping("127.0.0.1", port);
        ASSERT_TRUE(Until([&] { return ping.isDone(); }));
        EXPECT_LT(ping.time(), 1000);
    }

    const SilentPort silent;
    const Ping ping("127.0.0.1", silent.port);
    std::this_thread::sleep_for(50ms);
    EXPECT_FALSE(ping.isDone());
    EXPECT_EQ(ping.time(), -1);
}

} // namespace
