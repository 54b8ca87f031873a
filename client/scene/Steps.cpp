// The folder's part in the frame.

#include "client/scene/AudioManager.h"
#include "client/scene/GlobalQualitySetting.h"
#include "client/scene/XEnvironmentSetting.h"
#include "client/scene/XScene.h"
#include "engine/objects/Frame.h"

[[maybe_unused]] static const bool s_added = []
{
    Frame::Add(Phase::Reset,
               []
               {
                   AudioManager::Reset();
                   QualityManager::Reset();
                   GlobalQualitySetting::s_QualityMap.clear();
                   XEnvironmentSetting::Reset();
                   XScene::Reset();
               });
    return true;
}();
