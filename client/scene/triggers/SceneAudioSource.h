#pragma once

#include "engine/media/AudioSource.h"

/// Makes the sound source beside it one of the scene: it plays by itself, and fades evenly with its distance.
class SceneAudioSource : public Component
{
    REGISTERED(SceneAudioSource)

public:
    std::string audioName; ///< stored only
    bool is3D = true;

    AudioSource* source() const { return m_source; }

protected:
    void Start() override;

private:
    Ref<AudioSource> m_source;
};
