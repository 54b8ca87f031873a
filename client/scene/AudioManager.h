#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Routine.h"

/// Owns the game's sound output: the mixer, the groups that sounds play in, and the one listener.
class AudioManager : public Component
{
    REGISTERED(AudioManager)

public:
    static bool isInitSuccessful; ///< the mixer has loaded

    /// Loads the mixer. The caller runs it once.
    static Ref<Routine> Init();
    /// In the group "Effect_GUIOther", once the scripts have added it.
    static void PlayGUIAudio(const std::string& assetName, float volume);
};
