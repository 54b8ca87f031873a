/*
 * Plays a voice clip through an audio source of its own and raises a callback once the message
 * should be over. The end is not read from the source: PlayVoice plans a delayed call of
 * OnPlayCommplete, which raises whatever SetPlayComplete last stored, and StopVoice takes that
 * call back.
 */
#include "client/platform/RuntimeVoiceManager.h"

#include "client/core/PersistentObject.h"
#include "client/platform/EngineVoiceManager.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

REGISTER(RuntimeVoiceManager, Component)
{
    using Manager = RuntimeVoiceManager;
    c.Property<&Manager::instance>("instance");
    c.Operation<&Manager::PlayVoice>("PlayVoice");
    c.Operation<&Manager::StopVoice>("StopVoice");
    c.Operation<&Manager::SetAudioVolume>("SetAudioVolume");
    c.Operation<&Manager::SetPlayComplete>("SetPlayComplete");
    // PlayVoice gives this name to Invoke as text, so both have to change together.
    c.Operation<&Manager::OnPlayCommplete>("OnPlayCommplete");
}

RuntimeVoiceManager* RuntimeVoiceManager::instance()
{
    if (!m_instance)
        m_instance = MakePersistentObject("RuntimeVoiceManager")->AddComponent<RuntimeVoiceManager>();
    return m_instance;
}

void RuntimeVoiceManager::OnCreate()
{
    m_AudioSource = AddComponent<AudioSource>();
}

void RuntimeVoiceManager::OnDestroy()
{
    EngineVoiceManager::ForgetHandlers();
}

void RuntimeVoiceManager::PlayVoice(Ref<AudioClip> clip, float voiceSec)
{
    // A length of 3.4 gives trunc 3, plus 1, so 4 seconds; 12 gives 13, cut to 8. For NaN, fmax
    // returns the 2.
    constexpr float c_shortest = 2, c_longest = 8;
    Log::Info("PlayVoice");
    if (!m_AudioSource || !clip)
        return;
    m_AudioSource->Stop();
    m_AudioClip = std::move(clip);
    m_AudioSource->setClip(m_AudioClip);
    // SetAudioVolume stores what it is given, so the range is enforced here: 0 plays as 1.
    m_Volume = std::clamp(m_Volume, 1.0f, 5.0f);
    m_AudioSource->PlayOnce(m_AudioClip, m_Volume);

    // The length comes from another player and may be anything, even no number.
    const float delay = std::fmin(std::fmax(std::trunc(voiceSec) + 1, c_shortest), c_longest);
    Log::Info(Format("m_AudioClip.length = {0}", m_AudioClip->length()));
    Invoke("OnPlayCommplete", delay);
    Log::Info(Format("sec = {0}", delay));
}

void RuntimeVoiceManager::StopVoice()
{
    // Comes before the check of the source, so that a planned notice is dropped even without one.
    CancelInvoke();
    if (!m_AudioSource)
        return;
    m_AudioSource->Stop();
    m_AudioSource->setClip(nullptr);
    m_AudioClip = nullptr;
}

void RuntimeVoiceManager::SetAudioVolume(float vol)
{
    if (!m_AudioSource)
        return;
    m_AudioSource->volume = 1;
    m_Volume = vol;
}

void RuntimeVoiceManager::OnPlayCommplete()
{
    Log::Info("OnPlayCommplete");
    m_OnPlayComplete.Raise();
}
