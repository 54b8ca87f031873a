/*
 * Declares a component that pairs an audio source with a clip, a volume and a loop setting, and
 * can start playback when it is enabled.
 */
#pragma once

#include "engine/media/AudioSource.h"

/// Plays the object's clip, which the content sets.
class WXAudioSourceEx : public Component
{
    REGISTERED(WXAudioSourceEx)

public:
    AudioSource* audioSource() const { return m_AudioSource; }
    // Doesn't start playback, unlike `setAudioClip`.
    void setAudioSource(Ref<AudioSource> source) { m_AudioSource = std::move(source); }
    AudioClip* audioClip() const { return m_AudioClip; }
    /// Plays the clip at once.
    void setAudioClip(Ref<AudioClip> clip);
    float volume() const { return m_Volume; }
    // Stores the value and passes it to the source, if there is one.
    void setVolume(float volume);
    bool loop() const { return m_Loop; }
    void setLoop(bool loop);

    void PlayAudio();
    // Affect the source only
    void SetVolume(float volume);
    void SetLoop(bool loop);

protected:
    void OnCreate() override;
    void OnEnable() override;

private:
    Ref<AudioSource> m_AudioSource;
    Ref<AudioClip> m_AudioClip;
    float m_Volume = 1;
    bool m_Loop = false;
    // Read in `OnEnable`, so it counts each time the component is enabled.
    bool m_OnEnablePaly = false;
};
