#pragma once

#include "engine/media/AudioSource.h"

/// Configures the object's sound source for a scene: it plays automatically, and fades linearly with the distance.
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
