/*
 * Runs a small shared world in memory. Clients' requests change it through the operations
 * registered at the gate, while a thread of its own moves it on five times a second and pushes the
 * result to all. Players, beasts and things are all entries of one map, told apart by their kind,
 * and m_lock guards them together with the sky. Time is mostly kept as the moment when a being was
 * last heard, struck or taken, and compared with the spans below.
 */
#include "tools/server/Valley.h"

#include <cmath>
#include <sstream>

using namespace std::chrono_literals;

namespace
{
constexpr auto c_step = 200ms;
constexpr auto c_silence = 8s;                ///< after which a player is no longer seen
constexpr auto c_absence = 600s;              ///< after which nobody waits for them
constexpr auto c_rest = 6s;                   ///< that a beast lies where it fell
constexpr auto c_startle = 3s;                ///< that it stands still after a blow
constexpr auto c_growth = 45s;                ///< until a thing lies there again
constexpr double c_wandering = 5;             ///< units around its home
constexpr double c_speed = 1.6;               ///< units a second
constexpr double c_reach = 5;                 ///< of a blow
constexpr double c_grasp = 1.6;               ///< of a hand
constexpr double c_room = 1.8;                ///< that each needs, from the middle of one to that of the next
constexpr double c_gateX = 23, c_gateZ = 0.5; ///< where players come in
constexpr int c_blow = 25;
constexpr double c_edge = 120;             ///< of the world
constexpr const char* c_spoils = "antler"; ///< what a felled beast leaves

// Moods of the sky, counted from 1: clear, rain, snow, night. One that nobody changes lasts so long.
constexpr int c_moods = 4, c_day = 1, c_night = 4;
constexpr auto c_dayLength = 240s, c_nightLength = 90s;
constexpr std::size_t c_longestName = 24;

constexpr const char* c_player = "player";
constexpr const char* c_beast = "beast";
constexpr const char* c_thing = "thing";

// The height stands last so that what lies on the ground can leave it out.
struct Resident
{
    const char *kind, *looks, *name;
    double x, z;
    double y = 0; ///< of what lies at the bottom of the lake
};
constexpr Resident c_residents[] = {
    {c_beast, "m_1jzq", "苔背", -20, 12},  {c_beast, "m_1jzq", "苔背", -24, 5},
    {c_beast, "m_1jzq", "小荆", 9, 26},    {c_beast, "m_1jzq", "小荆", 28, 16},
    {c_beast, "m_1jzq", "老棘", -11, -24}, {c_thing, "mushroom", "", 25, -1},
    {c_thing, "mushroom", "", 21, -8},     {c_thing, "mushroom", "", -19, -16},
    {c_thing, "mushroom", "", -13, 21},    {c_thing, "flower", "", 20, 10},
    {c_thing, "flower", "", 9, 23},        {c_thing, "flower", "", -22, 9},
    {c_thing, "flower", "", 13, -21},      {c_thing, "crystal", "", 29, 12},
    {c_thing, "crystal", "", -28, -4},     {c_thing, "crystal", "", 2, -26},
    {c_thing, "pearl", "", -3, 2, 5},      {c_thing, "pearl", "", 5, -4, 5},
    {c_thing, "pearl", "", 2, 7, 5},
};

/// One of those words, which is never missing.
std::string Word(const std::string& text)
{
    // An empty word would shift all fields behind it, so "-" keeps its place.
    const std::string word = Valley::Clean(text, c_longestName);
    return word.empty() ? "-" : word;
}

GameServer::Response Refuse()
{
    return {GameServer::Text(""), true};
}
} // namespace

Valley::Valley(GameServer& gate) : m_gate(gate)
{
    // No lock is needed yet: neither the operations nor the thread exist. The residents get the
    // numbers 1 to 19, so the first player is 20.
    for (const auto& [kind, looks, name, x, z, y] : c_residents)
        Add({.kind = kind,
             .looks = looks,
             .name = name,
             .x = x,
             .y = y,
             .z = z,
             .homeX = x,
             .homeZ = z,
             .toX = x,
             .toZ = z});
    const auto add =
        [this](const char* name, GameServer::Response (Valley::*answer)(const GameServer::Request&))
    {
        m_gate.Add(name,
                   [this, answer](const GameServer::Request& request) { return (this->*answer)(request); });
    };
    add("IValley::enter", &Valley::Enter);
    add("IValley::move", &Valley::Move);
    add("IValley::strike", &Valley::Strike);
    add("IValley::sky", &Valley::Sky);
    // What the client's own figure reports by itself; the places above are enough here.
    for (const char* report : {"IMap::move", "IMap::entityMove", "IMap::saveDirection", "IMap::jump"})
        gate.Add(report, [](const GameServer::Request&) { return GameServer::Response(); });
    // Started when the residents are in place, as its first step already walks through them.
    m_thread = std::thread([this] { Run(); });
}

Valley::~Valley()
{
    // The gate ends first, so that no request reaches this object while it goes. That waits for
    // requests being served, which may need m_lock, so the lock is not held here.
    m_gate.End();
    {
        const std::lock_guard lock(m_lock);
        m_isOver = true;
    }
    m_end.notify_all();
    m_thread.join();
}

bool Valley::Being::IsThere() const
{
    // A player counts as there for 8 seconds after the last sign of life, whatever their health;
    // beasts and things count by health alone.
    return kind == c_player ? Clock::now() - seen < c_silence : health > 0;
}

Valley::Being& Valley::Add(Being being)
{
    // Numbers begin at 1 and are not used again, which leaves 0 to mean nobody.
    return m_beings[++m_lastNumber] = std::move(being);
}

int Valley::FindPlayer(int connection) const
{
    // Residents keep the connection 0, so a client's number must differ from it. The 0 given for
    // no match can go straight into find(), which then finds nothing.
    const auto found = std::ranges::find_if(m_beings, [connection](const auto& being)
                                            { return being.second.connection == connection; });
    return found != m_beings.end() ? found->first : 0;
}

double Valley::RoomAt(double x, double z, const Being* self) const
{
    // With nobody nearer the answer is c_edge. Things do not take up room, nor do silent players
    // or fallen beasts. The one left out is known by its address, so self must point into the map.
    double room = c_edge;
    for (const auto& [number, other] : m_beings)
        if (&other != self && other.kind != c_thing && other.IsThere())
            room = std::min(room, std::hypot(other.x - x, other.z - z));
    return room;
}

std::pair<double, double> Valley::FreePlace() const
{
    constexpr int c_rows = 8, c_row = 5;
    for (int i = 0; i < c_rows * c_row; i++)
    {
        // Sides 0 to 4 give offsets of 0, 2, -2, 4 and -4 from the gate's z, and each further row
        // lies 2 units on in x. Neighbours are thus 2 apart, just more than c_room. When all 40
        // places are taken, the gate itself must do.
        const int side = i % c_row;
        const double x = c_gateX + i / c_row * 2;
        const double z = c_gateZ + (side % 2 ? side + 1 : -side); // the middle first
        if (RoomAt(x, z) >= c_room)
            return {x, z};
    }
    return {c_gateX, c_gateZ};
}

GameServer::Response Valley::Enter(const GameServer::Request& request)
{
    std::istringstream words(GameServer::ReadText(request.payload));
    std::string looks, name;
    // The first word is the looks and the rest of the line is the name, which may therefore hold
    // blanks.
    std::getline(words >> looks >> std::ws, name);
    const std::lock_guard lock(m_lock);
    // Cleaned before the comparison below, because the stored names are cleaned too.
    name = Clean(name, c_longestName);
    // Whoever comes back after a lost connection does not meet their own shadow, and whoever plays elsewhere still
    // hears of it.
    std::erase_if(m_beings,
                  [&](const auto& entry)
                  {
                      const Being& being = entry.second;
                      const bool isSame = being.connection == request.connection;
                      if (being.kind != c_player || (!isSame && being.name != name))
                          return false;
                      if (!isSame)
                          m_gate.Leave(being.connection);
                      return true;
                  });
    // The lock is held from the search until the player stands there, so two who enter at once do
    // not get the same place.
    const auto [x, z] = FreePlace();
    Add({.kind = c_player,
         .looks = Word(looks),
         .name = name,
         .x = x,
         .z = z,
         .connection = request.connection,
         .seen = Clock::now()});
    std::ostringstream answer;
    answer << m_lastNumber << ' ' << x << ' ' << z << ' ' << name;
    return {GameServer::Text(answer.str())};
}

GameServer::Response Valley::Move(const GameServer::Request& request)
{
    std::string state;
    double x = 0, y = 0, z = 0;
    const bool isRead =
        bool(std::istringstream(GameServer::ReadText(request.payload)) >> state >> x >> y >> z);
    const std::lock_guard lock(m_lock);
    const auto found = m_beings.find(FindPlayer(request.connection));
    // Written as "not less than", the test also refuses coordinates that are not numbers. A client
    // that has not entered has no player and is refused as well.
    if (!isRead || found == m_beings.end() || !(std::hypot(x, y, z) < c_edge))
        return Refuse();
    Being& player = found->second;
    player.state = Word(state);
    player.x = x;
    player.y = y;
    player.z = z;
    player.seen = Clock::now();
    return {GameServer::Text(Gather(player))};
}

std::string Valley::Gather(const Being& player)
{
    std::string found;
    for (auto& [number, thing] : m_beings)
    {
        // A height above 0 marks what lies under water: it takes a diver within 3.2 units of that
        // height, so a pearl at 5 can be had between 1.8 and 8.2. All else is picked up on foot.
        const bool isDeep = thing.y > 0;
        if (thing.kind == c_thing && thing.health > 0 && player.state == (isDeep ? "dive" : "walk") &&
            (!isDeep || std::abs(thing.y - player.y) < c_grasp * 2) &&
            std::hypot(thing.x - player.x, thing.z - player.z) < c_grasp)
        {
            // Taken things stay in the map with no health, so nobody gets them twice; the time set
            // here starts their regrowth in Step.
            thing.health = 0;
            thing.seen = player.seen;
            found += (found.empty() ? "" : ";") + thing.looks;
        }
    }
    return found;
}

GameServer::Response Valley::Strike(const GameServer::Request& request)
{
    int other = 0;
    // Unreadable input leaves 0, which is nobody's number, and is refused below.
    std::istringstream(GameServer::ReadText(request.payload)) >> other;
    const std::lock_guard lock(m_lock);
    const auto player = m_beings.find(FindPlayer(request.connection)), found = m_beings.find(other);
    if (player == m_beings.end() || found == m_beings.end() || found->second.kind != c_beast)
        return Refuse();
    Being& beast = found->second;
    int damage = 0;
    // A blow from too far away or at a fallen beast is no error: it answers with a damage of 0 and
    // the health as it is.
    if (std::hypot(player->second.x - beast.x, player->second.z - beast.z) <= c_reach && beast.health > 0)
    {
        damage = std::min(c_blow, beast.health);
        beast.health -= damage;
        beast.seen = Clock::now();
    }
    // Only the blow that fells the beast brings spoils. From 100 the fourth blow of 25 answers "25
    // 0 antler", and a fifth "0 0".
    const std::string spoils = damage > 0 && beast.health == 0 ? std::string(" ") + c_spoils : "";
    return {GameServer::Text(std::to_string(damage) + ' ' + std::to_string(beast.health) + spoils)};
}

GameServer::Response Valley::Sky(const GameServer::Request& request)
{
    int wanted = 0;
    std::istringstream(GameServer::ReadText(request.payload)) >> wanted;
    const std::lock_guard lock(m_lock);
    // Anything else, such as an empty request, only asks. A change restarts the mood's time, and
    // Run tells all clients of it.
    if (wanted >= 1 && wanted <= c_moods)
    {
        m_sky = wanted;
        m_skySince = Clock::now();
    }
    return {GameServer::Text(std::to_string(m_sky))};
}

std::string Valley::Speaker(int connection) const
{
    // Takes the lock itself, so it must not be called by code that already holds it.
    const std::lock_guard lock(m_lock);
    const auto player = m_beings.find(FindPlayer(connection));
    return player == m_beings.end()
               ? ""
               : std::to_string(player->first) + " " + player->second.looks + " " + player->second.name;
}

std::string Valley::Clean(std::string text, std::size_t longest)
{
    if (text.size() > longest)
    {
        // One byte more than allowed shows whether the cut falls between two letters. Of two
        // letters of 3 bytes each with a limit of 4, 5 bytes are kept at first; the loop drops one
        // trailing byte, the last step the letter's first byte, and 3 remain.
        text.resize(longest + 1);
        while (!text.empty() && (text.back() & 0xC0) == 0x80) // not in the middle of a letter
            text.pop_back();
        if (!text.empty())
            text.pop_back();
    }
    // A ";" would look like the start of the next being. Bytes of letters beyond ASCII are
    // negative where char is signed, hence the test for c >= 0.
    std::erase_if(text, [](char c) { return c == ';' || (c >= 0 && c < ' '); });
    return text;
}

void Valley::Run()
{
    std::unique_lock lock(m_lock);
    int told = m_sky;
    // Waiting gives the lock free, so requests are handled between the steps.
    while (!m_end.wait_for(lock, c_step, [this] { return m_isOver; }))
    {
        Step(std::chrono::duration<double>(c_step).count());
        const std::string all = GameServer::Text("valley " + Everybody());
        const int sky = m_sky;
        // The texts are ready, so sending them need not hold up requests that want the lock.
        lock.unlock();
        m_gate.Push(all);
        if (std::exchange(told, sky) != sky)
            m_gate.Push(GameServer::Text("sky " + std::to_string(sky)));
        lock.lock();
    }
}

void Valley::Step(double seconds)
{
    const Clock::time_point now = Clock::now();
    if (now - m_skySince > (m_sky == c_night ? c_nightLength : c_dayLength))
    {
        // Night turns to clear after 90 seconds; every other mood, rain and snow included, turns
        // to night after 240.
        m_sky = m_sky == c_night ? c_day : c_night;
        m_skySince = now;
    }
    // Silence alone does not remove a player: unseen after 8 seconds, they are back with their
    // next move. Their entry goes once the gate no longer has the connection, which is closed from
    // here after 600 seconds.
    std::erase_if(m_beings,
                  [&](const auto& entry)
                  {
                      const Being& being = entry.second;
                      if (being.kind == c_player && now - being.seen > c_absence)
                          m_gate.Leave(being.connection); // so that one who wakes up hears of it
                      return being.kind == c_player && !m_gate.IsHere(being.connection);
                  });
    for (auto& [number, being] : m_beings)
    {
        if (being.health == 0 && now - being.seen > (being.kind == c_thing ? c_growth : c_rest))
        {
            // A beast gets up only where it has room. Otherwise it is moved while still without
            // health, and the next step tries the new place.
            if (being.kind == c_beast && RoomAt(being.x, being.z, &being) < c_room)
                std::tie(being.x, being.z) = NearHome(being); // somebody stands where it fell
            else
                being.health = 100;
        }
        if (being.kind == c_beast && being.health > 0 && now - being.seen > c_startle)
            Wander(being, seconds);
    }
}

double Valley::Chance()
{
    // The product may wrap around, as unsigned numbers do. Ten of the higher bits give 0 to 1023,
    // scaled to -1 to 1; the lowest bits of such a series repeat too soon. The first call gives
    // 454, or about -0.11. Each start yields the same series.
    m_chance = m_chance * 1103515245 + 12345;
    return (m_chance >> 16 & 1023) / 511.5 - 1;
}

std::pair<double, double> Valley::NearHome(const Being& beast)
{
    const double x = beast.homeX + Chance() * c_wandering;
    return {x, beast.homeZ + Chance() * c_wandering};
}

void Valley::Wander(Being& beast, double seconds)
{
    const double left = std::hypot(beast.x - beast.toX, beast.z - beast.toZ), step = c_speed * seconds;
    // At 0.2 seconds a step is 0.32 units long. Being farther away than that also keeps the
    // division by left from meeting 0.
    if (left > step)
    {
        const double x = beast.x + (beast.toX - beast.x) / left * step;
        const double z = beast.z + (beast.toZ - beast.z) / left * step;
        // Whoever is too near already may walk away.
        if (RoomAt(x, z, &beast) >= std::min(c_room, RoomAt(beast.x, beast.z, &beast)))
        {
            beast.x = x;
            beast.z = z;
        }
        else
        {
            // Blocked, it gives up its goal and counts as arrived, so that it may choose another
            // later.
            beast.toX = beast.x;
            beast.toZ = beast.z;
        }
    }
    else if (Chance() > 0.9) // it looks around for a while
        std::tie(beast.toX, beast.toZ) = NearHome(beast);
}

std::string Valley::Everybody() const
{
    std::ostringstream text;
    text.precision(4);
    for (const auto& [number, being] : m_beings)
    {
        // Only silent players are left out. Fallen beasts and taken things are listed with health
        // 0.
        if (being.kind == c_player && !being.IsThere())
            continue;
        // The first entry is a resident, which is neither removed nor skipped, so comparing with
        // its number puts ";" between entries only. The name stands last because it may hold
        // blanks.
        text << (number == m_beings.begin()->first ? "" : ";") << number << ' ' << being.kind << ' '
             << being.looks << ' ' << being.state << ' ' << being.x << ' ' << being.y << ' ' << being.z << ' '
             << being.health << ' ' << being.name;
    }
    return text.str();
}
