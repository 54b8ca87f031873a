/*
 * Plays the valley through real connections: Client frames requests for a GameServer, and Valley
 * answers them and pushes the state of everybody. Answers and pushes share one stream, so Call
 * sorts them, keeping pushes aside until its answer comes. The fixture lets two players enter
 * before each of its tests; the last two tests build their own servers, as they are about endings
 * and about a client that does not read.
 */
#include "tools/server/Valley.h"

#include <array>
#include <cmath>
#include <cstring>
#include <deque>
#include <future>
#include <sstream>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::HasSubstr;

namespace
{
/// One game's connection, without the game.
class Client
{
public:
    explicit Client(int port) { EXPECT_FALSE(Connect(*m_socket, port)); }

    // The callback refers to a local promise, which is sound because get() waits for it before
    // returning. An error code that tests true means that no connection was made.
    static std::error_code Connect(TcpSocket& socket, int port)
    {
        std::promise<std::error_code> connected;
        socket.ConnectAsync("127.0.0.1", port,
                            [&connected](std::error_code error) { connected.set_value(error); });
        return connected.get_future().get();
    }

    void Ask(const std::string& operation, const std::string& text)
    {
        // The body is a zero for a request, a four-byte number, a one, both names, five zero bytes
        // and the text.
        const std::string body = Raw(std::uint8_t(0)) + Raw(++m_lastId) + Raw(std::uint8_t(1)) +
                                 GameServer::Text("IValley") + GameServer::Text(operation) +
                                 std::string(5, '\0') + GameServer::Text(text);
        const std::string block =
            std::string(3, '\0') + GameServer::Text(body); // under masks that change nothing
        EXPECT_TRUE(m_socket->Send(Raw(std::uint8_t(0x12)) + Raw(std::uint32_t(block.size())) + block));
    }
    /// Gives the answer; pushes that come before it are kept in `pushed`.
    std::string Call(const std::string& operation, const std::string& text)
    {
        Ask(operation, text);
        for (;;)
        {
            const std::string message = Read();
            // The text starts at 11, behind one byte of kind, four of number, one of state and
            // five zeros. A push has its text right behind the kind.
            if (message[0] == 1) // a response: number, state, five zeros, and the text
                return GameServer::ReadText(message.substr(11));
            pushed.push_back(GameServer::ReadText(message.substr(1)));
        }
    }

    /// Whether the server ends the connection, instead of pushing more and more.
    bool IsClosed()
    {
        std::array<std::uint8_t, 4096> bytes;
        int pushes = 0;
        // Ten successful reads are taken as a sign that the connection lives on; a read of nothing
        // or an error before that counts as closed.
        while (pushes < 10 && m_socket->Receive(bytes).ValueOr(0) > 0)
            pushes++;
        return pushes < 10;
    }

    std::vector<std::string> pushed;

private:
    template <class T>
    static std::string Raw(T value)
    {
        return {reinterpret_cast<const char*>(&value), sizeof value};
    }
    std::string Receive(std::size_t count)
    {
        std::string bytes(count, '\0');
        // TCP may hand over a message in pieces, so reading goes on until the count is full.
        for (std::size_t read = 0; read < count;)
            read += m_socket->Receive({reinterpret_cast<std::uint8_t*>(bytes.data()) + read, count - read})
                        .ValueOr(0);
        return bytes;
    }
    std::string Read()
    {
        std::int32_t size = 0;
        // The header is one byte of kind and then the size, which is copied out because it need
        // not be aligned there.
        std::memcpy(&size, Receive(5).data() + 1, sizeof size);
        return GameServer::ReadText(Receive(std::size_t(size)));
    }

    std::shared_ptr<TcpSocket> m_socket = std::make_shared<TcpSocket>();
    std::int32_t m_lastId = 0;
};

class ValleyTest : public testing::Test
{
protected:
    GameServer gate;
    Valley valley{gate};
    Client one{gate.port()}, other{gate.port()};

    void SetUp() override
    {
        one.Call("enter", "1234 Mei");
        // This name tries to pass for a second being in the list, where `;` parts the entries. It
        // is later looked up without its `;` and without the " B" at its end.
        other.Call("enter", "1111 A;7 beast x walk 0 0 0 0 B");
    }
    /// Where a name stands: x and z.
    static std::pair<double, double> PlaceOf(const std::string& name, const std::string& everybody)
    {
        std::istringstream beings(everybody);
        for (std::string being; std::getline(beings, being, ';');)
            if (being.ends_with(' ' + name))
            {
                std::string number, kind, looks, state;
                double x = 0, y = 0, z = 0;
                std::istringstream(being) >> number >> kind >> looks >> state >> x >> y >> z;
                return {x, z};
            }
        ADD_FAILURE() << name << " is not in " << everybody;
        return {};
    }
    /// What the client is pushed next.
    static std::string Everybody(Client& client)
    {
        // The strike is there to make the client read; Call keeps the pushes it meets. Clearing
        // first makes sure that the one returned was read after this call began.
        for (client.pushed.clear(); client.pushed.empty();)
            client.Call("strike", "0");
        return client.pushed.back();
    }
};
} // namespace

TEST_F(ValleyTest, PlayersSeeEachOther)
{
    EXPECT_EQ(one.Call("move", "ride 3 11.5 30"), "");
    const std::string seen = Everybody(other);
    EXPECT_THAT(seen, HasSubstr(" player 1234 ride 3 11.5 30 100 Mei"));
    EXPECT_THAT(seen, HasSubstr(" player 1111 walk 23 0 2.5 100 A7 beast")) << "a name makes no beasts";

    // Places and states that are none change nothing.
    for (const char* wrong : {"walk nan 0 0", "walk 1e9 0 0", "walk 3", "", "; 1 2 3"})
        one.Call("move", wrong);
    EXPECT_THAT(Everybody(other), HasSubstr(" player 1234 - 1 2 3 100 Mei"));
}

TEST_F(ValleyTest, EachPlayerComesInAtAPlaceOfTheirOwn)
{
    std::vector<std::pair<double, double>> places;
    for (const char* name : {"Mei", "A7 beast x walk 0 0 0 0"})
        places.push_back(PlaceOf(name, Everybody(one)));
    std::string number;
    std::deque<Client> players;
    for (const char* name : {"C", "D", "E", "F", "G"})
    {
        Client& next = players.emplace_back(gate.port());
        auto& [x, z] = places.emplace_back();
        // Entering is answered with the player's number, x and z, and the place must be the one
        // that others are shown.
        std::istringstream(next.Call("enter", std::string("1111 ") + name)) >> number >> x >> z;
        EXPECT_EQ(PlaceOf(name, Everybody(one)), std::pair(x, z));
    }
    // Compares each pair once: seven places make 21 pairs.
    for (std::size_t i = 0; i < places.size(); ++i)
        for (std::size_t k = 0; k < i; ++k)
            EXPECT_GT(std::hypot(places[i].first - places[k].first, places[i].second - places[k].second), 1.5)
                << i << " stands in " << k;

    players.clear();
    int pushes = 0;
    // The server notices closed connections in its own time, so up to 20 pushes may still show G,
    // whose name follows a life of 100.
    while (pushes < 20 && Everybody(one).find(" 100 G") != std::string::npos)
        ++pushes;
    EXPECT_LT(pushes, 20) << "who has left is not seen any longer";

    Client again(gate.port());
    again.Call("enter", "1234 Mei");
    const std::string seen = Everybody(other);
    // The first and the last find agree when the name stands there a single time.
    EXPECT_EQ(seen.find(" Mei"), seen.rfind(" Mei")) << "who comes back is there once";
    EXPECT_TRUE(one.IsClosed()) << "nobody goes on in a game where they are not";
    again.Call("enter", "1234 Mei");
    EXPECT_EQ(again.Call("move", "walk 25 11 -1.5"), "mushroom") << "entering anew is no second player";
}

TEST_F(ValleyTest, AThingIsForWhoComesFirst)
{
    // Only the height differs much from the next move, which does find the mushroom, so reach is
    // measured upwards too. The pearl below is tried in the same way, at 9 and then at 5.5.
    EXPECT_EQ(one.Call("move", "fly 25 14 -1"), "") << "out of reach";
    EXPECT_EQ(one.Call("move", "walk 25 11 -1.5"), "mushroom");
    EXPECT_EQ(other.Call("move", "walk 25 11 -1"), "");
    EXPECT_EQ(other.Call("move", "dive 5 9 -4"), "") << "it lies deeper";
    EXPECT_EQ(other.Call("move", "dive 5 5.5 -4"), "pearl");
}

TEST_F(ValleyTest, BeastsAreStruckFromNearAndRiseAgain)
{
    EXPECT_EQ(one.Call("strike", "5"), "0 100") << "too far";
    one.Call("move", "walk -11 12 -24");
    // An answer gives the life taken and the life left. Four strikes of 25 use up 100, the fourth
    // also yields the antler, and a fifth finds nothing to take.
    for (const char* answer : {"25 75", "25 50", "25 25", "25 0 antler", "0 0"})
        EXPECT_EQ(one.Call("strike", "5"), answer);
    EXPECT_EQ(one.Call("strike", "20"), "") << "no player is struck";
    // A beast without life stays in the list, with 0 before its name.
    EXPECT_THAT(Everybody(one), HasSubstr(" 0 老棘"));
}

TEST_F(ValleyTest, AllSeeTheSameSky)
{
    EXPECT_EQ(one.Call("sky", "3"), "3");
    // The push reaches the other client at some later time, so it strikes at nothing until "sky 3"
    // has been read.
    while (std::ranges::find(other.pushed, "sky 3") == other.pushed.end())
        other.Call("strike", "0");
    // The answer tells which sky holds, not which was asked for, so a refused one still gives 3.
    for (const char* wrong : {"", "0", "5", "x"})
        EXPECT_EQ(other.Call("sky", wrong), "3");
}

TEST(ValleyEndTest, NobodyIsServedAfterIt)
{
    GameServer gate;
    std::optional<Valley> valley(gate);
    const int port = gate.port();
    Client client(port);
    // The delay keeps the answer back, and the loop below waits until the request has arrived; the
    // valley thus ends between the two.
    gate.Behave({.delay = 100});
    client.Ask("enter", "1234 Mei");
    while (gate.requests().empty())
        std::this_thread::yield();
    valley.reset(); // while it answers
    // The gate object still lives here, yet its port must refuse: ending the valley ends the
    // serving.
    EXPECT_TRUE(Client::Connect(*std::make_shared<TcpSocket>(), port));
}

TEST(GameServerTest, WhoReadsNothingHoldsNobodyUp)
{
    GameServer server;
    std::optional<Client> asleep(server.port());
    asleep->Call("enter", ""); // it is there
    // Ten million bytes are pushed in all while the client reads none of them. They go from
    // another thread, so that a push that blocks shows as a timeout here.
    const auto pushing = std::async(std::launch::async,
                                    [&]
                                    {
                                        for (int i = 0; i < 100; ++i)
                                            server.Push(std::string(100'000, 'x'));
                                    });
    EXPECT_EQ(pushing.wait_for(std::chrono::seconds(10)), std::future_status::ready);
    // The future of std::async waits for its thread when destroyed, and it is destroyed before the
    // client would be. Closing the connection first lets a blocked push end.
    asleep.reset(); // else a failure would last
}
