#pragma once

#include "engine/media/AudioClip.h"
#include "engine/media/AudioMixer.h"
#include "engine/objects/SceneObject.h"

class Voice;
struct SpatialSound;

/// Attenuation by distance.
enum class RollOff : std::uint8_t
{
    Logarithmic, ///< half the volume at twice the distance, constant beyond the maximum
    Linear       ///< silent from the maximum on
};

/// Plays sounds, spatial or not. Ignores the time scale.
class AudioSource : public Component
{
    REGISTERED(AudioSource)

public:
    AudioSource();
    ~AudioSource() override;

    AudioClip* clip() const { return m_clip; }
    /// Stops the old clip.
    void setClip(Ref<AudioClip> clip);
    float volume = 1;
    bool loop = false;
    bool playOnActivation = false;
    float spatialBlend = 0; ///< from 0, not spatial, to 1
    float minDistance = 1;
    float maxDistance = 500;
    RollOff rollOff = RollOff::Logarithmic;
    Ref<MixerGroup> group; ///< null: no mixer group
    // Group in content: a mixer and a path in it, such as "Master/Music".
    Ref<AudioMixer> mixer;
    std::string mixerGroup;

    /// True while a sound plays or waits for its delay, and is not paused.
    bool playing() const;
    /// Plays the clip from the start, after a delay in seconds. No effect without a clip.
    void Play(double delay = 0);
    /// Plays another clip at the same time; `scale` is a volume factor from 0 to 5.
    void PlayOnce(Ref<AudioClip> clip, float scale = 1);
    void Pause();
    void Resume();
    void Stop();

    /// Volume factor of its clip at the listener.
    float gain() const;

    static std::vector<Ref<AudioSource>> AllPlaying();

    /// Called once a frame.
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
