// The folder's part in the frame.

#include "client/core/ClientSettings.h"
#include "client/core/FDeltaFPS.h"
#include "client/core/GameSdkData.h"
#include "client/core/LaunchMode.h"
#include "client/core/QualityManager.h"
#include "client/core/ShieldWordTrie.h"
#include "client/core/TimerManager.h"
#include "client/core/UIAdpat.h"
#include "client/core/VirtualInputManager.h"
#include "client/core/XConfig.h"
#include "client/core/XLogger.h"
#include "client/core/XWebUtility.h"
#include "engine/objects/Frame.h"

// The lambda is called on the spot while statics are initialized, so the handler and the reset
// step are installed without a call from elsewhere. The constant only gives that call a place.
[[maybe_unused]] static const bool s_added = []
{
    // Whatever exception reaches this handler ends as an error entry in the log, with its what()
    // text.
    SetCallbackErrorHandler([](const std::exception& error) { XLogger::ERROR(error.what()); });
    // Only stored here. When it runs, it clears the addresses, sets the pointers to null and turns
    // the three launch modes below off.
    Frame::Add(Phase::Reset,
               []
               {
                   TimerManager::Reset();
                   ClientSettings::Refresh();
                   XConfig::s_DefaultConfig = nullptr;
                   XWebUtility::s_UploadImageUrl.clear();
                   XWebUtility::s_UploadVoiceUrl.clear();
                   XWebUtility::s_DownloadVoiceUrl.clear();
                   XLogger::Reset();
                   ShieldWordTrie::Reset();
                   FDeltaFPS::m_Instance = nullptr;
                   VirtualInputManager::Reset();
                   UIAdpat::Reset();
                   GameSdkData::Reset();
                   QualityManager::Reset();
                   LaunchMode::assetBundleMode = false;
                   LaunchMode::assetBundleModeLocalCode = false;
                   LaunchMode::assetRecordMode = false;
               });
    return true;
}();
