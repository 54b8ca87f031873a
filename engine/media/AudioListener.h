#pragma once

#include "engine/objects/SceneObject.h"

/// Position from which spatial sound is heard. Of several listeners, the first one enabled counts.
class AudioListener : public Component
{
    REGISTERED(AudioListener)

public:
    /// Null without an enabled listener.
    static AudioListener* current();

protected:
    void OnEnable() override;
    void OnDisable() override;
};
