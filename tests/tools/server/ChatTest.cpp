/*
 * Lets two players speak to a Chat over real sockets, with GameServer carrying the messages and
 * Valley knowing who has entered. Player builds the frames byte by byte and searches whatever
 * comes back as plain bytes, without taking messages apart.
 */
#include "tools/server/Chat.h"

#include <future>

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace
{
std::string Bytes(std::int32_t value)
{
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

/// A player's connection, which speaks as the game does.
class Player
{
public:
    explicit Player(int port) : m_socket(std::make_shared<TcpSocket>())
    {
        std::promise<std::error_code> connected;
        m_socket->ConnectAsync("127.0.0.1", port, [&](std::error_code error) { connected.set_value(error); });
        EXPECT_FALSE(connected.get_future().get());
        m_socket->SetTimeouts(2s, 2s);
    }

    void Ask(const std::string& identity, const std::string& operation, const std::string& text)
    {
        const std::string body = '\0' + Bytes(1) + '\1' + GameServer::Text(identity) +
                                 GameServer::Text(operation) + Bytes(0) + '\0' + GameServer::Text(text);
        const std::string block = std::string(3, '\0') + GameServer::Text(body);
        // A frame is one kind byte, four bytes of length, and the block, which begins with three
        // zero bytes.
        const std::string frame = '\x12' + Bytes(std::int32_t(block.size())) + block;
        EXPECT_EQ(m_socket->Send(frame).ValueOr(0), frame.size());
    }

    /// Whether that comes, with what has come before it taken out.
    bool Hears(const std::string& text)
    {
        std::array<std::uint8_t, 4096> piece;
        for (std::size_t at; (at = m_heard.find(text)) == std::string::npos;)
        {
            const std::size_t count = m_socket->Receive(piece).ValueOr(0);
            // Zero stands for a closed connection, an error or two silent seconds; the size limit
            // ends the search when pushes go on without the text.
            if (count == 0 || m_heard.size() > 100'000)
                return false;
            m_heard.append(reinterpret_cast<const char*>(piece.data()), count);
        }
        m_heard.erase(0, m_heard.find(text) + text.size());
        return true;
    }

private:
    std::shared_ptr<TcpSocket> m_socket;
    std::string m_heard;
};
} // namespace

TEST(ChatTest, CarriesCleanLinesOfThoseWhoAreThere)
{
    GameServer gate;
    const Valley valley(gate);
    const Chat chat(gate, valley);
    Player ming(gate.port()), stranger(gate.port());
    ming.Ask("IValley", "enter", "1111 Ming");
    // Two connections have no order between them, so the test waits until Ming's entering has
    // taken effect.
    ASSERT_TRUE(stranger.Hears("Ming")); // now others see him

    stranger.Ask("IChat", "say", "I am Ming");
    ming.Ask("IChat", "say", "one;two\nthree");
    EXPECT_TRUE(stranger.Hears(" Ming;onetwothree"));
    std::string longLine;
    for (int i = 0; i < 200; ++i)
        longLine += "中";
    ming.Ask("IChat", "say", longLine);

    for (int i = 0; i < 5; ++i)
        ming.Ask("IChat", "say", "again " + std::to_string(i));
    EXPECT_TRUE(ming.Hears("slow"));
    stranger.Ask("IChat", "latest", "");
    // The sign takes three bytes in UTF-8, so 600 bytes were sent and the 300 kept are 100 whole
    // signs.
    EXPECT_TRUE(stranger.Hears(" Ming;" + longLine.substr(0, 300) + "\n"));
    // This is Ming's sixth line, and it still has to be carried.
    EXPECT_TRUE(stranger.Hears(" Ming;again 3"));
}
