#include "client/scene/triggers/SceneAudioSource.h"

#include "engine/objects/Register.h"

REGISTER(SceneAudioSource, Component)
{
    c.Field<&SceneAudioSource::audioName>("audioName");
    c.Field<&SceneAudioSource::is3D>("is3D");
    c.Property<&SceneAudioSource::source>("source");
}

void SceneAudioSource::Start()
{
    m_source = GetComponent<AudioSource>();
    if (!m_source)
        return;
    if (is3D)
    {
        m_source->spatialBlend = 1;
        m_source->rollOff = RollOff::Linear;
    }
    // It has been activated already, without the switch.
    if (!std::exchange(m_source->playOnActivation, true) && m_source->isActiveAndEnabled() &&
        !m_source->playing())
        m_source->Play();
}
