#pragma once

#include "engine/media/AudioClip.h"
#include "engine/media/AudioMixer.h"
#include "engine/objects/SceneObject.h"

class Voice;
struct SpatialSound;

/// How a sound fades with its distance.
enum class RollOff : std::uint8_t
{
    Logarithmic, ///< half as loud at twice the distance, constant beyond the maximum
    Linear       ///< down to nothing at the maximum
};

/// Plays sounds from its object's place, or flat. Slow motion does not touch them.
class AudioSource : public Component
{
    REGISTERED(AudioSource)

public:
    AudioSource();
    ~AudioSource() override;

    AudioClip* clip() const { return m_clip; }
    /// Another clip ends what plays.
    void setClip(Ref<AudioClip> clip);
    float volume = 1;
    bool loop = false;
    bool playOnActivation = false;
    float spatialBlend = 0; ///< from 0, flat, to 1, from its place
    float minDistance = 1;
    float maxDistance = 500;
    RollOff rollOff = RollOff::Logarithmic;
    Ref<MixerGroup> group; ///< none plays straight out
    // Content names a group by its mixer and its path there, such as "Master/Music".
    Ref<AudioMixer> mixer;
    std::string mixerGroup;

    /// True as long as something sounds or waits for its delay to pass, and is not paused.
    bool playing() const;
    /// Begins anew. Without a clip nothing happens.
    void Play(double delay = 0);
    /// On top of what plays already; `scale` goes from 0 to 5.
    void PlayOnce(Ref<AudioClip> clip, float scale = 1);
    void Pause();
    void Resume();
    void Stop();

    /// The factor that its clip is heard with where the listener is.
    float gain() const;

    static std::vector<Ref<AudioSource>> AllPlaying();

    /// For the frame.
    static void FeedAll();
    static void AdvanceAll(double seconds);
    static void HearAll();

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    struct OneShot
    {
        std::unique_ptr<Voice> voice;
        float scale;
    };

    bool CheckActive() const;
    SpatialSound Heard() const;
    void Advance(double seconds);
    void Hear();

    Ref<AudioClip> m_clip;
    std::unique_ptr<Voice> m_voice;
    std::vector<OneShot> m_oneShots;
};

ENUMERATION(RollOff)
