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
/// going through those before it, and a system that nobody looks at costs nothing. Runs on game time.
class ParticleSystem : public Component
{
    REGISTERED(ParticleSystem)

public:
    float duration = 5; ///< seconds of one round
    bool looping = true;
    bool playsOnActivation = true;
    int maxParticles = 1000;
    float rate = 10; ///< particles a second
    int burst = 0;   ///< particles at the start of each round
    float startLifetime = 5;
    float startSpeed = 5;
    float startSize = 1;
    Color startColor = c_white;
    float coneAngle = 25; ///< how far they stray from the object's forward axis, in degrees
    float radius = 1;     ///< of the disc on which they appear
    float gravity = 0;    ///< share of the world's
    ParticleVelocity velocityOverLifetime;

    bool emission() const { return m_emits; }
    void setEmission(bool emits);
    float simulationSpeed() const { return m_speed; }
    void setSimulationSpeed(float speed);

    /// Goes on after a pause; begins anew once it was stopped or has run out.
    void Play(bool withChildren = true);
    void Stop(bool withChildren = true); ///< no new ones; those that live stay until their end
    void Pause(bool withChildren = true);
    void Clear(bool withChildren = true);
    /// Starts anew and jumps to that time, then stands still.
    void Simulate(float seconds, bool withChildren = true);

    bool isPlaying() const;
    bool isPaused() const { return m_state == State::Paused; }
    double time() const; ///< seconds since the start, as the system itself counts them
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

    template <class Call>
    void ForEach(bool withChildren, Call call);
    void SetState(State state);
    void JumpTo(double time);
    void StartAnew(double time);
    double emitsUntil() const;
    /// Numbers of the particles born by the flow that live now.
    std::pair<std::int64_t, std::int64_t> LivingOfFlow() const;
    double liveliness() const; ///< particles a second, no more than there may be at once

    State m_state = State::Stopped;
    bool m_emits = true;
    float m_speed = 1;
    double m_time = 0;  ///< its own time when it last changed
    double m_since = 0; ///< game time of that moment
    double m_emitFrom = 0;
    double m_emitUntil = INFINITY; ///< when the emission was switched off
    double m_stoppedAt = INFINITY;
};
