/*
 * Registers the sound component and its flag: `Init` raises the flag and loads nothing, and
 * `PlayGUIAudio` plays nothing.
 */
#include "client/scene/AudioManager.h"

#include "engine/objects/Register.h"

REGISTER(AudioManager, Component)
{
    c.Static<&AudioManager::isInitSuccessful>("isInitSuccessful");
}

bool AudioManager::isInitSuccessful = false;

Ref<Routine> AudioManager::Init()
{
    isInitSuccessful = true;
    co_return;
}

void AudioManager::PlayGUIAudio(const std::string&, float) {}
