/*
 * Tracks enabled listeners in the order of their activation; when the front one is disabled, the
 * next oldest becomes current.
 */
#include "engine/media/AudioListener.h"

#include "engine/objects/Register.h"

namespace
{
std::vector<AudioListener*> s_enabled; ///< the oldest first
}

REGISTER(AudioListener, Component) {}

AudioListener* AudioListener::current()
{
    return s_enabled.empty() ? nullptr : s_enabled.front();
}

void AudioListener::OnEnable()
{
    s_enabled.push_back(this);
}

void AudioListener::OnDisable()
{
    std::erase(s_enabled, this);
}
