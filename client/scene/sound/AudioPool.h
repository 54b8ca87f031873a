#pragma once

#include "client/core/ObjectPool.h"
#include "client/scene/sound/XAudioObject.h"

/// The sounds that wait for their next use, with their scene objects. All groups share them.
class AudioPool : public Counted, public ObjectPool<XAudioObject>
{
    REGISTERED(AudioPool)

public:
    AudioPool();

private:
    static void WakeUp(XAudioObject& sound);
    static void Park(XAudioObject& sound);
};
