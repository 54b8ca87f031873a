// The folder's part in the frame.

#include "client/scene/look/XEnvironmentSetting.h"
#include "client/scene/quality/GlobalQualitySetting.h"
#include "client/scene/scenes/XScene.h"
#include "client/scene/sound/AudioManager.h"
#include "client/scene/stages/SceneHeads.h"
#include "engine/objects/Frame.h"

// The flag exists only for its initializer, which adds the step before the program's frames begin.
[[maybe_unused]] static const bool s_added = []
{
    // Clears state that is held in statics and would otherwise outlast a reset of the game.
    Frame::Add(Phase::Reset,
               []
               {
                   AudioManager::Reset();
                   GlobalQualitySetting::s_QualityMap.clear();
                   XEnvironmentSetting::Reset();
                   XScene::Reset();
                   SceneHeads::Reset();
               });
    return true;
}();
