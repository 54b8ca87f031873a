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
    c.Field<&ParticleSystem::rate>("rate");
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

/// Three numbers from 0 to 1 that belong to a particle's number.
Vector3 ChanceOf(std::int64_t number)
{
    auto x = static_cast<std::uint64_t>(number) * 0x9E3779B97F4A7C15u;
    x = (x ^ x >> 30) * 0xBF58476D1CE4E5B9u;
    x = (x ^ x >> 27) * 0x94D049BB133111EBu;
    x ^= x >> 31;
    constexpr float c_range = 1 << 21;
    return Vector3(x & 0x1FFFFF, x >> 21 & 0x1FFFFF, x >> 42 & 0x1FFFFF) / c_range;
}

/// The way that a particle has drifted by each share of its life, for a life of one second.
class Drift
{
public:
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
    Vector3 At(float share) const
    {
        float at = Clamp01(share) * c_steps;
        int step = std::min(static_cast<int>(at), c_steps - 1);
        return Lerp(m_way[step], m_way[step + 1], at - step);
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
    SetState(State::Stopped);
    if (playsOnActivation)
        Play(false);
}

double ParticleSystem::time() const
{
    return m_state == State::Playing ? m_time + (Clock::gameTime() - m_since) * m_speed : m_time;
}

void ParticleSystem::JumpTo(double time)
{
    m_time = time;
    m_since = Clock::gameTime();
}

void ParticleSystem::StartAnew(double time)
{
    JumpTo(time);
    m_emitFrom = 0;
    m_emitUntil = m_emits ? INFINITY : 0;
    m_stoppedAt = INFINITY;
}

double ParticleSystem::emitsUntil() const
{
    return std::min({m_emitUntil, m_stoppedAt, looping ? INFINITY : double(duration)});
}

void ParticleSystem::SetState(State state)
{
    JumpTo(time());
    m_state = state;
}

void ParticleSystem::setSimulationSpeed(float speed)
{
    JumpTo(time());
    m_speed = std::max(speed, 0.0f);
}

void ParticleSystem::setEmission(bool emits)
{
    if (emits == m_emits)
        return;
    m_emits = emits;
    (emits ? m_emitFrom : m_emitUntil) = time();
    if (emits)
        m_emitUntil = INFINITY;
}

void ParticleSystem::Play(bool withChildren)
{
    ForEach(withChildren,
            [](ParticleSystem& system)
            {
                if (system.m_state == State::Paused)
                    system.SetState(State::Playing);
                if (system.m_stoppedAt < INFINITY || !system.isPlaying())
                    system.StartAnew(0);
                system.m_state = State::Playing;
            });
}

void ParticleSystem::Stop(bool withChildren)
{
    ForEach(withChildren,
            [](ParticleSystem& system) { system.m_stoppedAt = std::min(system.m_stoppedAt, system.time()); });
}

void ParticleSystem::Pause(bool withChildren)
{
    ForEach(withChildren,
            [](ParticleSystem& system)
            {
                if (system.m_state == State::Playing)
                    system.SetState(State::Paused);
            });
}

void ParticleSystem::Clear(bool withChildren)
{
    ForEach(withChildren, [](ParticleSystem& system) { system.m_emitFrom = system.time(); });
}

void ParticleSystem::Simulate(float seconds, bool withChildren)
{
    ForEach(withChildren,
            [seconds](ParticleSystem& system)
            {
                system.m_state = State::Paused;
                system.StartAnew(std::max(seconds, 0.0f) * system.m_speed);
            });
}

bool ParticleSystem::isPlaying() const
{
    bool isCleared = m_emitFrom >= m_stoppedAt;
    return m_state == State::Playing && !isCleared && time() < emitsUntil() + startLifetime;
}

double ParticleSystem::liveliness() const
{
    double most = std::max(maxParticles - burst, 0) / std::max(startLifetime, 1e-3f);
    return std::clamp(double(rate), 0.0, most);
}

std::pair<std::int64_t, std::int64_t> ParticleSystem::LivingOfFlow() const
{
    double now = time(), speed = liveliness();
    double end = std::min(now, emitsUntil());
    double start = std::max(now - startLifetime, m_emitFrom);
    if (m_state == State::Stopped || speed <= 0 || end <= start)
        return {0, 0};
    return {static_cast<std::int64_t>(std::ceil(start * speed)),
            static_cast<std::int64_t>(std::ceil(end * speed))};
}

int ParticleSystem::particleCount() const
{
    static std::vector<Particle> s_particles;
    GetParticles(s_particles);
    return static_cast<int>(s_particles.size());
}

void ParticleSystem::GetParticles(std::vector<Particle>& particles) const
{
    particles.clear();
    if (m_state == State::Stopped)
        return;
    double now = time(), speed = liveliness();
    Drift drift(velocityOverLifetime);
    Quaternion toLocal = glm::inverse(transform()->rotation());
    Vector3 fall = toLocal * Vector3(0, -c_earthGravity * gravity / 2, 0);
    float spread = std::tan(glm::radians(std::clamp(coneAngle, 0.0f, 89.0f)));
    auto add = [&](std::int64_t number, double birth)
    {
        float age = static_cast<float>(now - birth);
        Vector3 chance = ChanceOf(number);
        float angle = chance.x * 2 * glm::pi<float>(), distance = std::sqrt(chance.y);
        Vector3 place = Vector3(std::cos(angle), std::sin(angle), 0) * distance;
        Vector3 way = Normalized(place * spread + c_forward) * startSpeed * age + fall * age * age;
        if (velocityOverLifetime.enabled)
        {
            Vector3 drifted = drift.At(age / startLifetime) * startLifetime;
            way += velocityOverLifetime.worldSpace ? toLocal * drifted : drifted;
        }
        particles.push_back({place * radius + way, startSize});
    };

    auto [first, last] = LivingOfFlow();
    for (std::int64_t number = first; number < last; ++number)
        add(number, number / speed);
    if (burst <= 0 || duration <= 0)
        return;
    // Rounds whose burst may still live; their particles have numbers of their own.
    auto round = static_cast<std::int64_t>(std::max(std::ceil((now - startLifetime) / duration), 0.0));
    for (; round * duration <= now && (looping || round == 0); ++round)
        if (round * duration >= m_emitFrom && round * duration < emitsUntil())
            for (int i = 0; i < burst && static_cast<int>(particles.size()) < maxParticles; ++i)
                add(-1 - (round * burst + i), round * duration);
}

Bounds ParticleSystem::reach() const
{
    float way = radius + startSize + std::abs(startSpeed) * startLifetime +
                c_earthGravity * std::abs(gravity) / 2 * startLifetime * startLifetime;
    if (velocityOverLifetime.enabled)
    {
        const ParticleVelocity& v = velocityOverLifetime;
        way += startLifetime * (std::abs(v.xMultiplier) + std::abs(v.yMultiplier) + std::abs(v.zMultiplier));
    }
    return {Vector3(0), Vector3(way)};
}
