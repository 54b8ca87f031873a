#pragma once

#include "engine/media/AudioSource.h"
#include "engine/objects/Action.h"
#include "engine/objects/State.h"

/// Plays voice messages one at a time, and says when each should be over.
class RuntimeVoiceManager : public Component
{
    REGISTERED(RuntimeVoiceManager)

public:
    static RuntimeVoiceManager* instance(); ///< made on first use; lives for the whole run

    /// The notice comes after `voiceSec`, rounded up to between 2 and 8 seconds, whatever the clip's real length.
    void PlayVoice(Ref<AudioClip> clip, float voiceSec);
    /// No notice comes any more.
    void StopVoice();
    void SetAudioVolume(float vol); ///< from 1 to 5
    void SetPlayComplete(Action<> callback) { m_OnPlayComplete = std::move(callback); }

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnPlayCommplete();

    static inline State<Ref<RuntimeVoiceManager>> m_instance;

    Ref<AudioSource> m_AudioSource;
    Ref<AudioClip> m_AudioClip;
    Action<> m_OnPlayComplete;
    float m_Volume = 1;
};
