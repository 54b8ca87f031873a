#pragma once

#include "engine/animation/AnimatedValues.h"

/// Playback state of a clip in a clip player.
class ClipState : public Counted
{
    REGISTERED(ClipState)

public:
    ClipState() = default;
    ClipState(std::string clipName, Ref<AnimationClip> played)
        : name(std::move(clipName))
        , clip(std::move(played))
    {
    }

    std::string name;
    Ref<AnimationClip> clip;
    bool enabled = false; ///< whether it plays
    float speed = 1;

    double time() const { return m_time; }
    void setTime(double seconds);
    double normalizedTime() const { return length() > 0 ? m_time / length() : 1; }
    void setNormalizedTime(double time) { setTime(time * length()); }
    double length() const { return clip ? clip->length : 0; }

private:
    friend class ClipPlayer;

    void Rewind();

    double m_time = 0;
    bool m_begins = true;    ///< has not advanced since it was started or set
    bool m_isWanted = false; ///< its time was set; the next sample shows it
    AnimatedValues::Binding m_binding;
};

/// Plays animation clips by name, on game time.
class ClipPlayer : public Component
{
    REGISTERED(ClipPlayer)

public:
    Ref<AnimationClip> clip; ///< default clip
    std::vector<Ref<AnimationClip>> clips;
    bool playOnActivation = true;

    /// Plays the clip and stops others; continues if it plays already. False for an unknown name.
    bool Play();
    bool Play(std::string_view name);
    /// Also rewinds.
    void Stop();
    bool isPlaying() const;

    void AddClip(Ref<AnimationClip> added, std::string name);
    ClipState* GetState(std::string_view name);
    const std::vector<Ref<ClipState>>& states();

    /// Writes the pose now, from states that play or whose time was just set.
    void Sample();

    static void RunFrame();
    static void RaiseFrameEvents();

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Advance(double seconds);

    std::vector<Ref<ClipState>> m_states;
    bool m_hasStates = false;
    AnimatedValues m_animated;
    std::vector<ClipEvent> m_passed;
    Ref<Routine> m_frozen; ///< runs while it is disabled on an active object
};
