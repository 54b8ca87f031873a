/*
 * Plays one clip through an audio source on the component's own object. The source comes from the
 * content, else from a lookup on creation, and `PlayAudio` adds one if there is still none.
 * Setting the clip starts playback, as does enabling the component while `m_OnEnablePaly` is set.
 */
#include "client/scene/sound/WXAudioSourceEx.h"

#include "client/core/EngineExtension.h"
#include "engine/objects/Register.h"

REGISTER(WXAudioSourceEx, Component)
{
    using Ex = WXAudioSourceEx;
    c.Field<&Ex::m_AudioSource>("m_AudioSource", Marks::Content);
    c.Field<&Ex::m_AudioClip>("m_AudioClip", Marks::Content);
    c.Field<&Ex::m_Volume>("m_Volume", Marks::Content);
    c.Field<&Ex::m_Loop>("m_Loop", Marks::Content);
    c.Field<&Ex::m_OnEnablePaly>("m_OnEnablePaly", "OnEnablePaly");
    c.Property<&Ex::audioSource, &Ex::setAudioSource>("AudioSource");
    c.Property<&Ex::audioClip, &Ex::setAudioClip>("AudioClip");
    c.Property<&Ex::volume, &Ex::setVolume>("Volume");
    c.Property<&Ex::loop, &Ex::setLoop>("Loop");
    c.Operation<&Ex::PlayAudio>("PlayAudio");
    // The two operations below change the source only, while the properties `Volume` and `Loop`
    // also store the value.
    c.Operation<&Ex::SetVolume>("SetVolume");
    c.Operation<&Ex::SetLoop>("SetLoop");
}

void WXAudioSourceEx::OnCreate()
{
    if (!m_AudioSource)
        m_AudioSource = GetComponent<AudioSource>();
}

void WXAudioSourceEx::OnEnable()
{
    if (m_OnEnablePaly)
        PlayAudio();
}

void WXAudioSourceEx::PlayAudio()
{
    if (!m_AudioSource)
        m_AudioSource = EngineExtension::TryAddComponent<AudioSource>(*sceneObject());
    // Passed on at every playback, so that a clip which the content has set is used, too.
    m_AudioSource->setClip(m_AudioClip);
    m_AudioSource->Play();
}

void WXAudioSourceEx::setAudioClip(Ref<AudioClip> clip)
{
    m_AudioClip = std::move(clip);
    PlayAudio();
}

void WXAudioSourceEx::setVolume(float volume)
{
    m_Volume = volume;
    SetVolume(volume);
}

void WXAudioSourceEx::setLoop(bool loop)
{
    m_Loop = loop;
    SetLoop(loop);
}

void WXAudioSourceEx::SetVolume(float volume)
{
    // Without a source the call has no effect; it doesn't add one as `PlayAudio` does.
    if (m_AudioSource)
        m_AudioSource->volume = volume;
}

void WXAudioSourceEx::SetLoop(bool loop)
{
    if (m_AudioSource)
        m_AudioSource->loop = loop;
}
