/*
 * Turns a clock and a short list of flows into particle positions, with nothing simulated from
 * frame to frame. Changing the rate or the emission closes the current flow and opens another that
 * goes on counting where the last one stopped. To show a moment, `GetParticles` uses `CountAt` to
 * find which particle numbers are alive, `BirthOf` to find when each was born, and a hash of the
 * number for its place and direction. `CountAt` and `BirthOf` must therefore stay exact inverses
 * of each other. Bursts are worked out separately from the cycle length.
 */
#include "engine/rendering/renderers/ParticleSystem.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER(ParticleVelocity)
{
    c.Field<&ParticleVelocity::enabled>("enabled");
    c.Field<&ParticleVelocity::worldSpace>("worldSpace");
    c.Field<&ParticleVelocity::x>("x");
    c.Field<&ParticleVelocity::y>("y");
    c.Field<&ParticleVelocity::z>("z");
    c.Field<&ParticleVelocity::xMultiplier>("xMultiplier");
    c.Field<&ParticleVelocity::yMultiplier>("yMultiplier");
    c.Field<&ParticleVelocity::zMultiplier>("zMultiplier");
}

REGISTER(ParticleSystem, Component)
{
    c.Field<&ParticleSystem::duration>("duration");
    c.Field<&ParticleSystem::looping>("looping");
    c.Field<&ParticleSystem::playsOnActivation>("playsOnActivation");
    c.Field<&ParticleSystem::maxParticles>("maxParticles");
    // A property rather than a field, because a new rate has to begin a new flow; written
    // directly, it would not reach the flow that is running.
    c.Property<&ParticleSystem::rate, &ParticleSystem::setRate>("rate", Marks::All);
    c.Field<&ParticleSystem::burst>("burst");
    c.Field<&ParticleSystem::startLifetime>("startLifetime");
    c.Field<&ParticleSystem::startSpeed>("startSpeed");
    c.Field<&ParticleSystem::startSize>("startSize");
    c.Field<&ParticleSystem::startColor>("startColor");
    c.Field<&ParticleSystem::coneAngle>("coneAngle");
    c.Field<&ParticleSystem::radius>("radius");
    c.Field<&ParticleSystem::gravity>("gravity");
    c.Field<&ParticleSystem::velocityOverLifetime>("velocityOverLifetime");
    c.Property<&ParticleSystem::emission, &ParticleSystem::setEmission>("emission", Marks::All);
    c.Property<&ParticleSystem::simulationSpeed, &ParticleSystem::setSimulationSpeed>("simulationSpeed",
                                                                                      Marks::All);
    c.Operation<&ParticleSystem::Play>("Play", {true});
    c.Operation<&ParticleSystem::Stop>("Stop", {true});
    c.Operation<&ParticleSystem::Pause>("Pause", {true});
    c.Operation<&ParticleSystem::Clear>("Clear", {true});
    c.Operation<&ParticleSystem::Simulate>("Simulate", {true});
    c.Property<&ParticleSystem::isPlaying>("isPlaying");
    c.Property<&ParticleSystem::isPaused>("isPaused");
    c.Property<&ParticleSystem::time>("time");
    c.Property<&ParticleSystem::particleCount>("particleCount");
}

namespace
{
constexpr float c_earthGravity = 9.81f;

// Templates and scripts may ask for any number.
constexpr int c_maxParticles = 100'000;
constexpr double c_longestLife = 1e6, c_shortestRound = 1e-3, c_highestRate = 1e9, c_highestSpeed = 1000;
constexpr std::size_t c_maxFlows = 256;

// The comparison is false for NaN, so NaN, zero and negative input all give 0, and infinity gives
// `most`.
double Limited(double value, double most)
{
    return value > 0 ? std::min(value, most) : 0; // none for what is no number
}

/// Three numbers from 0 to 1 that belong to a particle's number.
Vector3 ChanceOf(std::int64_t number)
{
    // Of 0 it would make zeros, and the first particle would always be born in the middle.
    auto x = (static_cast<std::uint64_t>(number) ^ 0xD1B54A32D192ED03u) * 0x9E3779B97F4A7C15u;
    // Shifts bind tighter than `^`, so this is x ^ (x >> 30).
    x = (x ^ x >> 30) * 0xBF58476D1CE4E5B9u;
    x = (x ^ x >> 27) * 0x94D049BB133111EBu;
    x ^= x >> 31;
    // Each number takes 21 bits of the hash, which a float holds exactly, so the results reach 0
    // but stay below 1.
    constexpr float c_range = 1 << 21;
    return Vector3(x & 0x1FFFFF, x >> 21 & 0x1FFFFF, x >> 42 & 0x1FFFFF) / c_range;
}

/// The way that a particle has drifted by each share of its life, for a life of one second.
class Drift
{
public:
    // Sums the velocity in 16 steps, taking each at its middle: the first sample is at share 1/32,
    // the last at 31/32. Entry 0 stays zero, as a newborn particle has not drifted. Callers
    // multiply the result by the real lifetime.
    explicit Drift(const ParticleVelocity& velocity)
    {
        for (int i = 1; i <= c_steps; ++i)
        {
            float share = (i - 0.5f) / c_steps;
            Vector3 speed(velocity.x.Evaluate(share) * velocity.xMultiplier,
                          velocity.y.Evaluate(share) * velocity.yMultiplier,
                          velocity.z.Evaluate(share) * velocity.zMultiplier);
            m_way[i] = m_way[i - 1] + speed / float(c_steps);
        }
    }
    // Interpolates between the two nearest sums: share 0.6 gives 9.6, which is 0.6 of the way from
    // entry 9 to entry 10. At share 1 the step is held at 15, so that entry 17 is never read.
    Vector3 At(float share) const
    {
        float at = Clamp01(share) * c_steps;
        int step = std::min(static_cast<int>(at), c_steps - 1);
        return Lerp(m_way[step], m_way[step + 1], at - step);
    }
    // Looking at the stored points is enough, since a straight line between two of them never gets
    // farther out than its ends.
    float Farthest() const
    {
        float most = 0;
        for (const Vector3& way : m_way)
            most = std::max(most, glm::length(way));
        return most;
    }

private:
    static constexpr int c_steps = 16;
    Vector3 m_way[c_steps + 1]{};
};
} // namespace

template <class Call>
void ParticleSystem::ForEach(bool withChildren, Call call)
{
    if (!withChildren || !sceneObject())
        return call(*this);
    sceneObject()->ForEachInChildren<ParticleSystem>(true, call);
}

void ParticleSystem::OnEnable()
{
    m_state = State::Stopped;
    m_clock = m_start = 0;
    m_flows.clear();
    m_isStopped = false;
    // Starts only this system; a child has its own `playsOnActivation` to go by.
    if (playsOnActivation)
        Play(false);
}

// Only a playing system moves on. Otherwise the time stands still at `m_clock`, which also freezes
// its particles.
double ParticleSystem::clock() const
{
    return m_state == State::Playing ? m_clock + (Clock::gameTime() - m_since) * m_speed : m_clock;
}

double ParticleSystem::lifetime() const
{
    return Limited(startLifetime, c_longestLife);
}

int ParticleSystem::maxAtOnce() const
{
    return std::clamp(maxParticles, 0, c_maxParticles);
}

// Adds the time passed so far to `m_clock` before anything changes. `clock` depends on the state
// and on `m_since`, so the three assignments must keep this order.
void ParticleSystem::SetState(State state)
{
    m_clock = clock();
    m_since = Clock::gameTime();
    m_state = state;
}

void ParticleSystem::setSimulationSpeed(float speed)
{
    // Settles the time that passed at the old speed; otherwise the new speed would apply to it in
    // retrospect and particles would jump.
    SetState(m_state);
    m_speed = static_cast<float>(Limited(speed, c_highestSpeed));
}

void ParticleSystem::setEmission(bool emits)
{
    if (emits == m_emits)
        return;
    EndFlow();
    m_emits = emits;
    BeginFlow();
}

void ParticleSystem::setRate(float rate)
{
    if (rate == m_rate)
        return;
    EndFlow();
    m_rate = rate;
    BeginFlow();
}

// The minimum keeps a flow that has already ended from being extended.
void ParticleSystem::EndFlow()
{
    if (!m_flows.empty())
        m_flows.back().until = std::min(m_flows.back().until, clock());
}

void ParticleSystem::BeginFlow()
{
    if (m_state == State::Stopped || m_isStopped)
        return;
    const double now = clock();
    // Taken before the cleanup below, which may remove the very flow that holds the count.
    const double count = m_flows.empty() ? 0 : CountAt(m_flows.back(), now);
    // Flows whose last particle has died can no longer contribute anything.
    std::erase_if(m_flows, [&](const Flow& flow) { return flow.until + lifetime() < now; });
    if (m_flows.size() == c_maxFlows)
        m_flows.erase(m_flows.begin());
    // Without emission the flow ends as it begins: it yields no particles, but still hands on the
    // count.
    m_flows.push_back({m_start, now, m_emits ? INFINITY : now, count, Limited(m_rate, c_highestRate)});
}

// Callers must have left `State::Stopped` first, since `BeginFlow` would add no flow and there
// would be no last one to change. Older flows stay, and with them their living particles.
void ParticleSystem::StartAnew()
{
    EndFlow();
    m_start = clock();
    m_isStopped = false;
    BeginFlow();
    // With a count of 12.4, particle 13 would have to wait for 0.6 of an interval; rounded up to
    // 13, it is due at the start of the flow.
    m_flows.back().count = std::ceil(m_flows.back().count); // the first one comes at once
}

void ParticleSystem::Play(bool withChildren)
{
    ForEach(withChildren,
            [](ParticleSystem& system)
            {
                // Has to come first, as `isPlaying` is false in any other state and a paused
                // system would then restart instead of continuing.
                system.SetState(State::Playing);
                if (system.m_isStopped || !system.isPlaying())
                    system.StartAnew();
            });
}

void ParticleSystem::Stop(bool withChildren)
{
    ForEach(withChildren,
            [](ParticleSystem& system)
            {
                // The state stays as it is, so the clock runs on and existing particles finish
                // their lives.
                system.EndFlow();
                system.m_isStopped = true;
            });
}

void ParticleSystem::Pause(bool withChildren)
{
    ForEach(withChildren,
            [](ParticleSystem& system)
            {
                // A stopped system must not become paused, because that counts as started for
                // `BeginFlow` and `GetParticles`.
                if (system.m_state == State::Playing)
                    system.SetState(State::Paused);
            });
}

void ParticleSystem::Clear(bool withChildren)
{
    ForEach(withChildren,
            [](ParticleSystem& system)
            {
                system.EndFlow();
                // Kept across the clearing, so that the next particles get new numbers and do not
                // repeat the paths of the first ones.
                const double count =
                    system.m_flows.empty() ? 0 : system.CountAt(system.m_flows.back(), system.clock());
                system.m_flows.clear();
                system.BeginFlow();
                if (!system.m_flows.empty())
                    system.m_flows.back().count = count;
            });
}

void ParticleSystem::Simulate(float seconds, bool withChildren)
{
    ForEach(withChildren,
            [seconds](ParticleSystem& system)
            {
                // Set directly, as the old time is discarded. The flow has to begin at clock 0
                // before the clock jumps ahead; numbers start from 0 again, so the same settings
                // and time give the same particles.
                system.m_state = State::Paused;
                system.m_flows.clear();
                system.m_clock = 0;
                system.StartAnew();
                system.m_clock = Limited(seconds, c_longestLife) * system.m_speed;
            });
}

/// When its last particle is born.
double ParticleSystem::EndOf(const Flow& flow) const
{
    return std::min(flow.until, looping ? INFINITY : flow.start + duration);
}

// Decides whether the rate would exceed the maximum, after setting aside room for one burst. With
// a rate of 1000, a life of 5 and room for 1000, 5000 would be alive at once; so 1000 are born in
// the first second, and the next wave starts at 5 seconds.
ParticleSystem::Wave ParticleSystem::WaveOf(const Flow& flow) const
{
    const double room = std::max(maxAtOnce() - std::max(burst, 0), 0);
    // Never 0, because a length of 0 stands for no limit.
    const double life = std::max(lifetime(), 1e-3);
    return {room, flow.rate * life > room ? life : 0};
}

// Particles counted up to a moment, held between the flow's beginning and end. In the example of
// `WaveOf`, 5.5 seconds make one full wave and half a second of the next: 1000 + 500 = 1500.
double ParticleSystem::CountAt(const Flow& flow, double moment) const
{
    const double passed = std::max(std::min(moment, EndOf(flow)) - flow.from, 0.0);
    const Wave wave = WaveOf(flow);
    if (wave.length == 0)
        return flow.count + passed * flow.rate;
    const double before = std::floor(passed / wave.length);
    return flow.count + before * wave.room + std::min((passed - before * wave.length) * flow.rate, wave.room);
}

// Reverses `CountAt`: number 1500 of that example lies one wave and 500 particles in, so it is
// born at 5 + 0.5 = 5.5 seconds. Divides by the rate or the room, so it is only for numbers that
// the flow really reaches; with either at 0, the count never grows and there are none.
double ParticleSystem::BirthOf(const Flow& flow, double number) const
{
    const double after = number - flow.count;
    const Wave wave = WaveOf(flow);
    if (wave.length == 0)
        return flow.from + after / flow.rate;
    const double before = std::floor(after / wave.room);
    return flow.from + before * wave.length + (after - before * wave.room) / flow.rate;
}

bool ParticleSystem::isPlaying() const
{
    return m_state == State::Playing &&
           std::ranges::any_of(m_flows, [&](const Flow& flow) { return clock() < EndOf(flow) + lifetime(); });
}

int ParticleSystem::particleCount() const
{
    // Keeps its capacity between calls. All systems share it, so calls must not overlap.
    static std::vector<Particle> s_particles;
    GetParticles(s_particles);
    return static_cast<int>(s_particles.size());
}

void ParticleSystem::GetParticles(std::vector<Particle>& particles) const
{
    particles.clear();
    const double now = clock(), life = lifetime();
    // Also keeps the division by `life` further down from meeting zero.
    if (m_state == State::Stopped || life <= 0)
        return;
    const auto most = static_cast<std::size_t>(maxAtOnce());
    Drift drift(velocityOverLifetime);
    Quaternion toLocal = glm::inverse(transform()->rotation());
    Vector3 fall = toLocal * Vector3(0, -c_earthGravity * gravity / 2, 0);
    // Stops at 89 degrees, as the tangent grows without bound towards 90.
    float spread = std::tan(glm::radians(std::clamp(coneAngle, 0.0f, 89.0f)));
    auto add = [&](std::int64_t number, double birth)
    {
        float age = static_cast<float>(now - birth);
        Vector3 chance = ChanceOf(number);
        // The root spreads particles evenly over the disc: a quarter of them lie within half the
        // radius, which is a quarter of the area.
        float angle = chance.x * 2 * glm::pi<float>(), distance = std::sqrt(chance.y);
        Vector3 place = Vector3(std::cos(angle), std::sin(angle), 0) * distance;
        // Particles at the rim tilt by the full cone angle, those in the middle fly straight
        // ahead. Gravity is already halved in `fall`, which leaves the square of the age.
        Vector3 way = Normalized(place * spread + c_forward) * startSpeed * age + fall * age * age;
        if (velocityOverLifetime.enabled)
        {
            Vector3 drifted = drift.At(age / static_cast<float>(life)) * static_cast<float>(life);
            way += velocityOverLifetime.worldSpace ? toLocal * drifted : drifted;
        }
        particles.push_back({place * radius + way, startSize});
    };

    for (const Flow& flow : m_flows)
    {
        // The living are those counted within the last lifetime. At a rate of 10 and a life of 5,
        // second 7 shows numbers 20 to 69.
        const double last = CountAt(flow, now);
        for (double number = std::ceil(CountAt(flow, now - life)); number < last && particles.size() < most;
             ++number)
            add(static_cast<std::int64_t>(number), BirthOf(flow, number));
    }
    if (burst <= 0 || !(duration > 0))
        return;
    // Rounds whose burst may still live; their particles have numbers of their own.
    const double length = std::clamp<double>(duration, c_shortestRound, c_longestLife);
    const std::int64_t together = std::min<std::int64_t>(burst, c_maxParticles);
    for (const Flow& flow : m_flows)
    {
        // First round that can matter: for a start at 0, a cycle of 5, a life of 5 and a time of
        // 12, this is 7, and 7 / 5 rounds up to round 2, born at 10.
        const double begin = std::max(flow.from, now - life) - flow.start;
        for (auto round = static_cast<std::int64_t>(std::ceil(begin / length)); particles.size() < most;
             ++round)
        {
            const double birth = flow.start + double(round) * length;
            // A burst at the exact moment between two flows belongs to the later one, so it does
            // not appear twice. Without looping, round 1 falls on the end and is left out.
            if (birth > now || birth >= EndOf(flow))
                break;
            // Counts down from -1, apart from the stream's numbers, which go up from 0. For bursts
            // of 30, round 0 has -1 to -30 and round 1 begins at -31.
            for (std::int64_t i = 0; i < together && particles.size() < most; ++i)
                add(-1 - (round * together + i), birth);
        }
    }
}

// Adds up the largest distance of each influence as if all pointed the same way, so it holds at
// any time and for any rotation. The default values give 1 + 1 + 5 * 5 = 27.
Bounds ParticleSystem::reach() const
{
    const auto life = static_cast<float>(lifetime());
    float way = radius + startSize + std::abs(startSpeed) * life +
                c_earthGravity * std::abs(gravity) / 2 * life * life;
    if (velocityOverLifetime.enabled)
        way += Drift(velocityOverLifetime).Farthest() * life;
    return {Vector3(0), Vector3(way)};
}
