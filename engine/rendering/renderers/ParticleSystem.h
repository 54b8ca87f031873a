#pragma once

#include "engine/objects/Curve.h"
#include "engine/objects/Math.h"
#include "engine/objects/SceneObject.h"

/// Velocity of particles over their lifetime, with times from 0 to 1.
struct ParticleVelocity
{
    bool enabled = false;
    bool worldSpace = false;
    Curve x, y, z;
    float xMultiplier = 1, yMultiplier = 1, zMultiplier = 1;

    REGISTERED_VALUE(ParticleVelocity)
};

/// Emits particles, which a `ParticleRenderer` on the same object draws.
///
/// No particle is stored: its index determines its birth and path, so that any time can be shown without
/// simulating those before it, and an invisible system costs nothing. Only changes of the emission are
/// stored, since they must not affect existing particles. Uses game time.
class ParticleSystem : public Component
{
    REGISTERED(ParticleSystem)

public:
    float duration = 5; ///< of one cycle, in seconds
    bool looping = true;
    bool playsOnActivation = true;
    int maxParticles = 1000;
    int burst = 0; ///< particles at the start of each cycle
    float startLifetime = 5;
    float startSpeed = 5;
    float startSize = 1;
    Color startColor = c_white;
    float coneAngle = 25; ///< maximum angle to the object's forward axis, in degrees
    float radius = 1;     ///< of the disc that emits them
    float gravity = 0;    ///< factor on the world's gravity
    ParticleVelocity velocityOverLifetime;

    float rate() const { return m_rate; } ///< particles per second
    void setRate(float rate);             ///< for new particles
    bool emission() const { return m_emits; }
    void setEmission(bool emits);
    float simulationSpeed() const { return m_speed; }
    void setSimulationSpeed(float speed);

    /// Continues after a pause; restarts when it was stopped or has ended, and keeps existing particles.
    void Play(bool withChildren = true);
    void Stop(bool withChildren = true); ///< ends the emission; existing particles live on
    void Pause(bool withChildren = true);
    void Clear(bool withChildren = true);
    /// Restarts, jumps to a time in seconds, and pauses.
    void Simulate(float seconds, bool withChildren = true);

    bool isPlaying() const;
    bool isPaused() const { return m_state == State::Paused; }
    double time() const { return clock() - m_start; } ///< seconds since the start, at its own pace
    int particleCount() const;

    struct Particle
    {
        Vector3 position; ///< in local space
        float size;
    };
    /// Existing particles.
    void GetParticles(std::vector<Particle>& particles) const;
    /// Bounding box of all possible positions, in local space.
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

    /// Period without changes of the emission.
    struct Flow
    {
        double start; ///< of the first cycle
        double from, until;
        double count; ///< particles before it, including the fraction of the next one
        double rate;
    };

    /// Emission limited by the maximum number of particles: as many as fit, and the next ones when the first
    /// of them end.
    struct Wave
    {
        double room;
        double length; ///< in seconds; 0 without a limit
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
    double clock() const; ///< seconds since it was activated, at its own pace
    double lifetime() const;
    int maxAtOnce() const;

    State m_state = State::Stopped;
    bool m_emits = true;
    bool m_isStopped = false; ///< by `Stop`, until the next start
    float m_rate = 10;
    float m_speed = 1;
    double m_clock = 0; ///< value of `clock` at the last change of pace
    double m_since = 0; ///< game time at that change
    double m_start = 0;
    std::vector<Flow> m_flows; ///< the last one may still be active
};
