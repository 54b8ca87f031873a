#include "tools/server/Valley.h"

#include <cmath>
#include <sstream>

using namespace std::chrono_literals;

namespace
{
constexpr auto c_step = 200ms;
constexpr auto c_silence = 8s;    ///< after which a player has left
constexpr auto c_rest = 6s;       ///< that a beast lies where it fell
constexpr double c_wandering = 5; ///< units around its home
constexpr double c_speed = 1.6;   ///< units a second
constexpr double c_reach = 5;     ///< of a blow
constexpr int c_blow = 25;
constexpr double c_edge = 60; ///< of the valley

double Distance(double x, double z, double otherX, double otherZ)
{
    return std::hypot(x - otherX, z - otherZ);
}
} // namespace

Valley::Valley(GameServer& gate) : m_gate(gate)
{
    struct Beast
    {
        const char* name;
        double x, z;
    };
    for (const Beast& beast : {Beast{"Mossback", -20, 12},
                               {"Mossback", -24, 5},
                               {"Thornling", 14, 21},
                               {"Thornling", 20, 17},
                               {"Old Bramble", -11, -24}})
    {
        Being& being = m_beings[++m_lastNumber];
        being.kind = "m_1jzq";
        being.name = beast.name;
        being.x = being.toX = being.homeX = beast.x;
        being.z = being.toZ = being.homeZ = beast.z;
    }
    gate.Add("IValley::enter", [this](const GameServer::Request& request)
             { return Enter(GameServer::ReadText(request.payload)); });
    gate.Add("IValley::move", [this](const GameServer::Request& request)
             { return Move(GameServer::ReadText(request.payload)); });
    gate.Add("IValley::strike", [this](const GameServer::Request& request)
             { return Strike(GameServer::ReadText(request.payload)); });
    // What the client's own figure reports by itself; the places above are enough here.
    for (const char* report : {"IMap::move", "IMap::entityMove", "IMap::saveDirection", "IMap::jump"})
        gate.Add(report, [](const GameServer::Request&) { return GameServer::Response(); });
    m_thread = std::thread([this] { Run(); });
}

Valley::~Valley()
{
    {
        const std::lock_guard lock(m_lock);
        m_isOver = true;
    }
    m_end.notify_all();
    m_thread.join();
}

GameServer::Response Valley::Enter(const std::string& name)
{
    const std::lock_guard lock(m_lock);
    Being& player = m_beings[++m_lastNumber];
    player.kind = "player";
    for (const char c : name.substr(0, 24))
        if (c != ';' && c != '\n')
            player.name += c;
    player.seen = Clock::now();
    return {GameServer::Text(std::to_string(m_lastNumber))};
}

GameServer::Response Valley::Move(const std::string& words)
{
    int number = 0;
    double x = 0, z = 0;
    const bool isRead = bool(std::istringstream(words) >> number >> x >> z);
    const std::lock_guard lock(m_lock);
    const auto player = m_beings.find(number);
    if (!isRead || player == m_beings.end() || player->second.kind != "player" ||
        !(std::hypot(x, z) < c_edge * 2))
        return {GameServer::Text("nobody there"), true};
    player->second.x = x;
    player->second.z = z;
    player->second.seen = Clock::now();
    return {};
}

GameServer::Response Valley::Strike(const std::string& words)
{
    int number = 0, other = 0;
    const bool isRead = bool(std::istringstream(words) >> number >> other);
    const std::lock_guard lock(m_lock);
    const auto player = m_beings.find(number), beast = m_beings.find(other);
    if (!isRead || player == m_beings.end() || beast == m_beings.end() || beast->second.kind == "player" ||
        beast->second.health == 0 ||
        Distance(player->second.x, player->second.z, beast->second.x, beast->second.z) > c_reach)
        return {GameServer::Text("0")};
    beast->second.health = std::max(beast->second.health - c_blow, 0);
    beast->second.seen = Clock::now();
    return {GameServer::Text(std::to_string(c_blow))};
}

void Valley::Run()
{
    std::unique_lock lock(m_lock);
    while (!m_end.wait_for(lock, c_step, [this] { return m_isOver; }))
    {
        Step(std::chrono::duration<double>(c_step).count());
        const std::string all = GameServer::Text(Everybody());
        lock.unlock();
        m_gate.Push(all);
        lock.lock();
    }
}

void Valley::Step(double seconds)
{
    const Clock::time_point now = Clock::now();
    std::erase_if(m_beings, [&](const auto& being)
                  { return being.second.kind == "player" && now - being.second.seen > c_silence; });
    const auto chance = [this]
    {
        m_chance = m_chance * 1103515245 + 12345;
        return (m_chance >> 16 & 1023) / 511.5 - 1;
    };
    for (auto& [number, being] : m_beings)
    {
        if (being.kind == "player")
            continue;
        if (being.health == 0)
        {
            if (now - being.seen > c_rest)
                being.health = 100;
            continue;
        }
        const double left = Distance(being.x, being.z, being.toX, being.toZ), step = c_speed * seconds;
        if (left > step)
        {
            being.x += (being.toX - being.x) / left * step;
            being.z += (being.toZ - being.z) / left * step;
        }
        else if (chance() > 0.9) // it looks around for a while
        {
            being.toX = being.homeX + chance() * c_wandering;
            being.toZ = being.homeZ + chance() * c_wandering;
        }
    }
}

std::string Valley::Everybody() const
{
    std::ostringstream text;
    text.precision(4);
    for (const auto& [number, being] : m_beings)
        text << (text.tellp() > 0 ? ";" : "") << number << ' ' << being.kind << ' ' << being.x << ' '
             << being.z << ' ' << being.health << ' ' << being.name;
    return text.str();
}
