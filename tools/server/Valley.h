#pragma once

#include "tools/server/GameServer.h"

#include <condition_variable>

/// Keeps the demo's world: who is in the valley and where, and what the beasts there do. All texts are words with blanks
/// between; several of them have ";" in between.
///
///     IValley::enter    a player's name                 gives the player's number
///     IValley::move     number, x and z                 where the player is now; one who is silent for long has left
///     IValley::strike   number of the player, of a beast
///
/// Several times a second all clients are pushed everybody: number, kind, x, z, health from 0 to 100, and name.
class Valley
{
public:
    explicit Valley(GameServer& gate);
    ~Valley();

private:
    using Clock = std::chrono::steady_clock;

    struct Being
    {
        std::string kind; ///< "player" or the figure of a beast
        std::string name;
        double x = 0, z = 0;
        double homeX = 0, homeZ = 0; ///< of a beast, which stays near it
        double toX = 0, toZ = 0;
        int health = 100;
        Clock::time_point seen; ///< when a player was heard, or a beast was struck down
    };

    GameServer::Response Enter(const std::string& name);
    GameServer::Response Move(const std::string& words);
    GameServer::Response Strike(const std::string& words);
    void Run();
    void Step(double seconds);
    std::string Everybody() const;

    GameServer& m_gate;
    std::mutex m_lock; ///< of what follows
    std::map<int, Being> m_beings;
    int m_lastNumber = 0;
    unsigned m_chance = 1;
    bool m_isOver = false;
    std::condition_variable m_end;
    std::thread m_thread; ///< last, so that it begins when all is there
};
