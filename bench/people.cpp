// uses app tools/pack tools/server
// The client as players have it, from its start into the demo's valley, where 50 people walk about and then 500.
// Drawing is left out.

#include "app/Program.h"
#include "bench/Measure.h"
#include "engine/assets/Resources.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "engine/io/OrThrow.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/renderers/SkinnedMeshRenderer.h"
#include "tests/support/ScratchFolder.h"
#include "tools/pack/Packer.h"
#include "tools/server/Authority.h"
#include "tools/server/BackEnd.h"
#include "tools/server/GameServer.h"

#include <cstdio>
#include <sstream>

namespace
{
constexpr std::size_t c_measured = 300; ///< frames
constexpr int c_rounds = 5;             ///< at most: the machine may be busy with something else for a while

struct Measured
{
    int people;
    double limit;                    ///< of the frame's time, in `Walk`s
    std::vector<double> frames = {}; ///< seconds of the game's thread
    std::vector<double> walks = {};  ///< how often `Walk` would have fitted in

    /// Of so many in a hundred, the longest.
    static double At(std::vector<double>& measured, int percent)
    {
        std::ranges::sort(measured);
        return measured[measured.size() * percent / 100];
    }
    bool IsWithinLimit() { return At(walks, 50) <= limit; }
};
Measured s_few = {50, 1.2}, s_many = {500, 3.8};

/// Tells the client several times a second where everybody is, as the game server does.
class Crowd
{
public:
    explicit Crowd(GameServer& gate) : m_gate(gate), m_thread([this] { Run(); }) {}
    ~Crowd()
    {
        m_isOver = true;
        m_thread.join();
    }

    /// From now on so many people walk to and fro in front of the player.
    void Invite(int count)
    {
        const std::lock_guard lock(m_lock);
        while (std::ssize(m_walks) < count)
        {
            // On a spiral, so that all have the same room.
            const float number = float(m_walks.size()), way = 1.2f * std::sqrt(number), angle = number * 2.4f;
            std::vector<Vector3>& walk = m_walks.emplace_back();
            for (int step = 0; step < 10; ++step)
                walk.push_back(Ground(12 + way * std::sin(angle) + step * 0.4f, 9 + way * std::cos(angle)));
        }
    }

private:
    static Vector3 Ground(float x, float z)
    {
        RaycastHit hit;
        const int floor = Layers::Bit(Layers::Find("Floor"));
        return Physics::Raycast({x, 60, z}, {0, -1, 0}, hit, 100, floor) ? hit.point : Vector3(x, 10, z);
    }

    void Run()
    {
        for (std::size_t time = 0; !m_isOver; ++time)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(200));
            std::ostringstream all;
            all << "valley ";
            const std::lock_guard lock(m_lock);
            for (std::size_t i = 0; i < m_walks.size(); ++i)
            {
                const std::size_t step = (time + i) % (2 * m_walks[i].size());
                const Vector3 at = m_walks[i][std::min(step, 2 * m_walks[i].size() - 1 - step)];
                all << (i ? ";" : "") << i + 2 << " player " << i % 4 + 1 << i / 4 % 4 + 1 << i % 5 + 1
                    << i % 3 + 1 << " walk " << at.x << ' ' << at.y << ' ' << at.z << " 100 Guest " << i;
            }
            m_gate.Push(GameServer::Text(all.str()));
        }
    }

    GameServer& m_gate;
    std::mutex m_lock; ///< of the walks
    std::vector<std::vector<Vector3>> m_walks;
    std::atomic<bool> m_isOver = false;
    std::thread m_thread;
};

Crowd* s_crowd;

/// What a crowd's frame mostly does: it goes from one place in memory to the next, which others on the machine slow as
/// much. Gives the seconds for 10,000 of them.
double Walk()
{
    struct alignas(64) Place
    {
        std::uint32_t next;
    };
    static const std::vector<Place> s_places = []
    {
        std::vector<Place> places(1 << 18); // more than a processor keeps for itself
        for (std::uint32_t i = 0; i < places.size(); ++i)
            places[i].next = (i * 5u + 12345u) % places.size(); // comes by all of them
        return places;
    }();
    static std::uint32_t s_at = 0;
    const double start = ThreadSeconds();
    for (int i = 0; i < 10'000; ++i)
        s_at = s_places[s_at].next;
    return ThreadSeconds() - start;
}
} // namespace

/// Measures frames, first with few people and then with many.
class Meter : public Component
{
    REGISTERED(Meter)

protected:
    void Update() override
    {
        Take(ThreadSeconds() - m_last);
        m_last = ThreadSeconds();
    }

private:
    void Take(double frame)
    {
        if (Application::quitRequests() == 0) // the tour asks for it once it is in the valley
            return;
        if (!m_measured)
            return Invite(s_few);
        // Until everybody has a body.
        if (const std::size_t shapes = Renderer::active().size(); shapes > m_mostShapes)
        {
            m_mostShapes = shapes;
            m_settled = Clock::realTime() + 3;
        }
        if (Clock::realTime() < m_settled)
            return;
        m_measured->frames.push_back(frame);
        m_measured->walks.push_back(frame / Walk());
        if (m_measured->frames.size() < c_measured)
            return;
        if (!m_measured->IsWithinLimit() && ++m_round < c_rounds)
        {
            m_measured->frames.clear();
            m_measured->walks.clear();
            return;
        }
        int bodies = 0;
        for (Renderer* one : Renderer::active())
            bodies += dynamic_cast<SkinnedMeshRenderer*>(one) && one->isVisible();
        std::printf("  %d people, %d skins in view\n", m_measured->people, bodies);
        m_measured == &s_few ? Invite(s_many) : Application::End();
    }

    void Invite(Measured& measured)
    {
        m_measured = &measured;
        m_round = 0;
        m_settled = Clock::realTime() + 3;
        s_crowd->Invite(measured.people);
    }

    Measured* m_measured = nullptr;
    int m_round = 0;
    double m_last = 0, m_settled = 0;
    std::size_t m_mostShapes = 0;
};

REGISTER(Meter, Component) {}

namespace
{
/// The demo with servers of its own, so that a running one is not disturbed.
void PackFor(const ScratchFolder& folder, const WebServer& http, const WebServer& https,
             const GameServer& login)
{
    const std::string content = folder / "content";
    std::filesystem::copy("content", content, std::filesystem::copy_options::recursive);
    const std::pair<std::string, int> ports[] = {
        {"8080", http.port()}, {"8443", https.port()}, {"9100", login.port()}};
    for (const char* name : {"default.xcfg", "client.settings", "scripts/game/config/server.lua"})
    {
        const std::string file = content + "/demo/" + name;
        std::string text = OrThrow(Files::ReadText(file));
        for (const auto& [usual, port] : ports)
            for (std::size_t at = 0; (at = text.find(usual, at)) != std::string::npos;)
                text.replace(at, usual.size(), std::to_string(port));
        OrThrow(Files::Write(file, text));
    }
    // Within the client's storage, since it keeps all of its process to its own folders.
    OrThrow(Pack({.content = content, .output = folder / "storage/server", .package = folder / "package"}));
}

void Tell(Measured& measured)
{
    const auto frame = [&](int percent) { return Measured::At(measured.frames, percent) * 1e3; };
    std::printf("  %.2f ms a frame, %.2f ms at best, one in a hundred over %.2f ms\n", frame(50), frame(10),
                frame(99));
    Report(std::to_string(measured.people) + " people in the valley, against 10,000 places in memory",
           Measured::At(measured.walks, 50), measured.limit);
}
} // namespace

int main()
{
    const ScratchFolder folder;
    const Authority authority = Authority::Keep(folder / "ca.pem");
    WebServer http, https(0, &authority);
    GameServer gate, login(0, gate.port());
    PackFor(folder, http, https, login);
    Resources::Use(nullptr); // the packer knows other ones than the client
    BackEnd backEnd(BackEnd::SecretsOf(folder / "package"));
    backEnd.SetContent(http.address() + "/content/");
    for (WebServer* web : {&http, &https})
    {
        web->AddFolder("/content/", folder / "storage/server");
        backEnd.AddTo(*web);
    }
    const std::pair<const char*, const char*> answers[] = {{"IValley::enter", "1 23 0.5 Meter"},
                                                           {"IValley::sky", "1"},
                                                           {"IChat::latest", ""},
                                                           {"IValley::move", ""},
                                                           {"IMap::move", ""},
                                                           {"IMap::entityMove", ""},
                                                           {"IMap::saveDirection", ""},
                                                           {"IMap::jump", ""}};
    for (const auto& [name, answer] : answers)
        gate.Add(name, [answer](const GameServer::Request&)
                 { return GameServer::Response{GameServer::Text(answer)}; });
    Crowd crowd(gate);
    s_crowd = &crowd;

    Scenes::onLoaded.Add(
        [](Scene*, bool)
        {
            if (!Scenes::FindComponent<Meter>())
                Scenes::Persist(SceneObject::Make("meter")->AddComponent<Meter>()->sceneObject());
        });
    Application::AddQuitFilter([] { return false; });
    Program program({.content = folder / "package",
                     .storage = folder / "storage",
                     .headless = true,
                     .authority = folder / "ca.pem",
                     .phone = true,
                     .gameArguments = {"tour", "short"}},
                    "bench");
    program.Run();
    Tell(s_few);
    Tell(s_many);
    return Verdict();
}
