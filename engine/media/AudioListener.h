#pragma once

#include "engine/objects/SceneObject.h"

/// The ear. When there are several, the one that was enabled first hears.
class AudioListener : public Component
{
    REGISTERED(AudioListener)

public:
    /// None when nobody listens.
    static AudioListener* current();

protected:
    void OnEnable() override;
    void OnDisable() override;
};
