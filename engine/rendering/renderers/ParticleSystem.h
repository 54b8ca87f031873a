#pragma once

#include "engine/objects/Curve.h"
#include "engine/objects/Math.h"
#include "engine/objects/SceneObject.h"

/// How fast particles drift, over the share of their life that has passed.
struct ParticleVelocity
{
    bool enabled = false;
    bool worldSpace = false;
    Curve x, y, z;
    float xMultiplier = 1, yMultiplier = 1, zMultiplier = 1;

    REGISTERED_VALUE(ParticleVelocity)
};

/// Throws out particles that a `ParticleRenderer` beside it shows.
///
/// Nothing is stored for a particle: its number gives its birth and its way, so any moment can be shown without
/// going through those before it, and a system that nobody looks at costs nothing. Only changes of the emission are
/// kept, since they must not touch what lives already. Runs on game time.
class ParticleSystem : public Component
{
    REGISTERED(ParticleSystem)

public:
    float duration = 5; ///< seconds of one round
    bool looping = true;
    bool playsOnActivation = true;
    int maxParticles = 1000;
    int burst = 0; ///< particles at the start of each round
    float startLifetime = 5;
    float startSpeed = 5;
    float startSize = 1;
    Color startColor = c_white;
    float coneAngle = 25; ///< how far they stray from the object's forward axis, in degrees
    float radius = 1;     ///< of the disc on which they appear
    float gravity = 0;    ///< share of the world's
    ParticleVelocity velocityOverLifetime;

    float rate() const { return m_rate; } ///< particles a second
    void setRate(float rate);             ///< of those that come from now on
    bool emission() const { return m_emits; }
    void setEmission(bool emits);
    float simulationSpeed() const { return m_speed; }
    void setSimulationSpeed(float speed);

    /// Goes on after a pause; begins anew once it was stopped or has run out, beside what still lives.
    void Play(bool withChildren = true);
    void Stop(bool withChildren = true); ///< no new ones; those that live stay until their end
    void Pause(bool withChildren = true);
    void Clear(bool withChildren = true);
    /// Starts anew and jumps to that time, then stands still.
    void Simulate(float seconds, bool withChildren = true);

    bool isPlaying() const;
    bool isPaused() const { return m_state == State::Paused; }
    double time() const { return clock() - m_start; } ///< seconds of its own since the start
    int particleCount() const;

    struct Particle
    {
        Vector3 position; ///< in the object's space
        float size;
    };
    /// Those that live now.
    void GetParticles(std::vector<Particle>& particles) const;
    /// Around the object, in its space: where they can get.
    Bounds reach() const;

protected:
    void OnEnable() override;

private:
    enum class State : std::uint8_t
    {
        Stopped,
        Playing,
        Paused
    };

    /// A time in which the emission did not change.
    struct Flow
    {
        double start; ///< of the first round
        double from, until;
        double count; ///< of the particles before it, with the share of the next one that has passed
        double rate;
    };

    /// Where more would come than there may be at once: as many as there is room for, and the next ones when the first
    /// of them end.
    struct Wave
    {
        double room;
        double length; ///< seconds; 0 when there is always room
    };

    template <class Call>
    void ForEach(bool withChildren, Call call);
    void SetState(State state);
    void StartAnew();
    void EndFlow();
    void BeginFlow();
    double EndOf(const Flow& flow) const;
    Wave WaveOf(const Flow& flow) const;
    double CountAt(const Flow& flow, double moment) const;
    double BirthOf(const Flow& flow, double number) const;
    double clock() const; ///< seconds since it was activated, as the system itself counts them
    double lifetime() const;
    int maxAtOnce() const;

    State m_state = State::Stopped;
    bool m_emits = true;
    bool m_isStopped = false; ///< by a call, until the next start
    float m_rate = 10;
    float m_speed = 1;
    double m_clock = 0; ///< when it last changed its pace
    double m_since = 0; ///< game time of that moment
    double m_start = 0;
    std::vector<Flow> m_flows; ///< the last one may be under way
};
