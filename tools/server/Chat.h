#pragma once

#include "tools/server/Valley.h"

/// What the players in the valley say to each other.
///
///     IChat::say     a line    gives nothing, or "slow" to one who says too much
///     IChat::latest            gives the last lines, with line feeds between them
///
/// All clients are pushed each line: "chat", number of the player, and name;line
class Chat
{
public:
    Chat(GameServer& gate, const Valley& valley);
    ~Chat() { m_gate.End(); }

private:
    using Clock = std::chrono::steady_clock;

    GameServer::Response Say(const GameServer::Request& request);
    GameServer::Response Latest();
    /// Whether that client has said too much lately.
    bool IsFlood(int connection);

    GameServer& m_gate;
    const Valley& m_valley;
    std::mutex m_lock; ///< of what follows
    std::deque<std::string> m_lines;
    std::map<int, std::deque<Clock::time_point>> m_said; ///< when each client has lately spoken
};
