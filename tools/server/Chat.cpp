/*
 * Passes chat lines between the players on a game server and keeps the latest for those who join.
 * A line gets its speaker's name from the valley, is cleaned and cut, passes the flood check, and
 * is then stored and pushed to all clients. One mutex guards both the kept lines and the times of
 * speaking.
 */
#include "tools/server/Chat.h"

using namespace std::chrono_literals;

namespace
{
constexpr std::size_t c_longest = 300; ///< bytes of a line
constexpr std::size_t c_kept = 20;     ///< lines for those who come later
constexpr std::size_t c_max = 6;       ///< lines of one player within the time
constexpr auto c_time = 5s;
} // namespace

Chat::Chat(GameServer& gate, const Valley& valley) : m_gate(gate), m_valley(valley)
{
    // The operations hold this object's address, so it must stay where it is while the gate can
    // call them.
    gate.Add("IChat::say", [this](const GameServer::Request& request) { return Say(request); });
    gate.Add("IChat::latest", [this](const GameServer::Request&) { return Latest(); });
}

GameServer::Response Chat::Say(const GameServer::Request& request)
{
    const std::string speaker = m_valley.Speaker(request.connection);
    const std::string line = Valley::Clean(GameServer::ReadText(request.payload), c_longest);
    if (speaker.empty() || line.empty())
        return {GameServer::Text(""), true};
    const std::string said = speaker + ";" + line;
    {
        const std::lock_guard lock(m_lock);
        // A refused line is neither kept nor pushed.
        if (IsFlood(request.connection))
            return {GameServer::Text("slow")};
        m_lines.push_back(said);
        if (m_lines.size() > c_kept)
            m_lines.pop_front();
    }
    // Pushed after the lock is released, since sending can wait on slow clients.
    m_gate.Push(GameServer::Text("chat " + said));
    return {GameServer::Text("")};
}

GameServer::Response Chat::Latest()
{
    const std::lock_guard lock(m_lock);
    std::string lines;
    for (const std::string& line : m_lines)
        lines += (lines.empty() ? "" : "\n") + line;
    return {GameServer::Text(lines)};
}

// The caller holds the lock.
bool Chat::IsFlood(int connection)
{
    const Clock::time_point now = Clock::now();
    // Forgets clients who have been quiet for longer than the time, which also clears out those
    // who left. It relies on no list being left empty, since it reads the last entry.
    std::erase_if(m_said, [&](const auto& client) { return now - client.second.back() > c_time; });
    std::deque<Clock::time_point>& said = m_said[connection];
    while (!said.empty() && now - said.front() > c_time)
        said.pop_front();
    if (said.size() == c_max)
        return true; // it is not counted, so that one who waits is heard again
    said.push_back(now);
    return false;
}
