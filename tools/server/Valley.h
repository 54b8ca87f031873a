#pragma once

#include "tools/server/GameServer.h"

#include <condition_variable>

/// Keeps the demo's world: who is in the valley and where, what the beasts there do, and what lies about. All texts are
/// words with blanks between; several of them have ";" in between. Each client has one player.
///
///     IValley::enter    looks, and a name               gives the player's number, the x and z of a free place, and the
///                                                       name as others see it
///     IValley::move     state, x, y and z               where the player is now and whether on foot ("walk"), riding or
///                                                       the like; one who is silent is not seen. Gives the things
///                                                       that the player has found there.
///     IValley::strike   number of a beast               gives the damage, the health that is left, and what a felled
///                                                       one leaves
///     IValley::sky      a mood to change to, or nothing gives the mood that all see
///
/// Several times a second all clients are pushed "valley" and everybody: number, kind, looks, state, x, y, z, health
/// from 0 to 100, and name. "sky" and its number are pushed when the mood changes: 1 clear, 2 rain, 3 snow, 4 night.
class Valley
{
public:
    explicit Valley(GameServer& gate);
    ~Valley();

    /// Number, looks and name of that client's player; empty when there is none.
    std::string Speaker(int connection) const;
    /// What players write stands between the server's own signs, and no longer than so many bytes.
    static std::string Clean(std::string text, std::size_t longest);

private:
    using Clock = std::chrono::steady_clock;

    struct Being
    {
        std::string kind;  ///< "player", "beast" or "thing"
        std::string looks; ///< what clients make of it: of a beast its figure, of a thing its template
        std::string name;
        std::string state = "walk";
        double x = 0, y = 0, z = 0;  ///< only players have a height; all others are on the ground
        double homeX = 0, homeZ = 0; ///< of a beast, which stays near it
        double toX = 0, toZ = 0;
        int health = 100;       ///< of a thing: none once it was taken
        int connection = 0;     ///< of a player
        Clock::time_point seen; ///< when a player was heard, a beast was struck or a thing was taken

        bool IsThere() const; ///< to be seen and touched
    };

    GameServer::Response Enter(const GameServer::Request& request);
    GameServer::Response Move(const GameServer::Request& request);
    GameServer::Response Strike(const GameServer::Request& request);
    GameServer::Response Sky(const GameServer::Request& request);
    Being& Add(Being being);
    /// How far it is from that place to the nearest being but that one.
    double RoomAt(double x, double z, const Being* self = nullptr) const;
    /// Where the next player comes in: in rows, so that nobody stands in anybody else.
    std::pair<double, double> FreePlace() const;
    /// The number of that client's player, or 0.
    int FindPlayer(int connection) const;
    /// What lies within reach of a player becomes theirs.
    std::string Gather(const Being& player);
    void Run();
    void Step(double seconds);
    void Wander(Being& beast, double seconds);
    double Chance(); ///< from -1 to 1
    std::pair<double, double> NearHome(const Being& beast);
    std::string Everybody() const;

    GameServer& m_gate;
    mutable std::mutex m_lock; ///< of what follows
    std::map<int, Being> m_beings;
    int m_lastNumber = 0;
    unsigned m_chance = 1;
    int m_sky = 1;
    Clock::time_point m_skySince = Clock::now();
    bool m_isOver = false;
    std::condition_variable m_end;
    std::thread m_thread; ///< last, so that it begins when all is there
};
