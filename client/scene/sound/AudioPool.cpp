/*
 * Readies pooled sounds for use and for waiting: the base pool gets `WakeUp` and `Park` as its two
 * hooks, and a parked sound keeps its scene object for the next use.
 */
#include "client/scene/sound/AudioPool.h"

#include "client/scene/sound/AudioManager.h"
#include "engine/objects/Register.h"

REGISTER(AudioPool, Counted)
{
    c.Property<&AudioPool::countAll>("countAll");
    c.Property<&AudioPool::countActive>("countActive");
    c.Property<&AudioPool::countInactive>("countInactive");
}

AudioPool::AudioPool() : ObjectPool(&WakeUp, &Park) {}

void AudioPool::WakeUp(XAudioObject& sound)
{
    // A new sound has no object yet, and an old one may have lost its own.
    if (sound.gameObject())
        sound.gameObject()->SetActive(true);
    else
        sound.Init(*SceneObject::Make());
}

void AudioPool::Park(XAudioObject& sound)
{
    sound.Release();
    if (!sound.gameObject())
        return;
    // Takes the object out of the group that played it.
    sound.transform()->SetParent(AudioManager::Instance().idleSounds());
    sound.gameObject()->SetActive(false);
}
