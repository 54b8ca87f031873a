// The folder's part in the frame.

#include "client/assets/ABStream.h"
#include "client/assets/AssetBundleManager.h"
#include "client/assets/AssetCache.h"
#include "client/assets/AssetsRecord.h"
#include "client/assets/AssetUtility.h"
#include "client/assets/GopManager.h"
#include "client/assets/XShader.h"
#include "client/core/AssetDefine.h"
#include "client/core/XAssetsFiles.h"
#include "client/core/XVersionFile.h"
#include "engine/objects/Frame.h"

using namespace AssetManagement;

// Adds a step to the frame's `Reset` phase that puts shared static state of the asset classes back
// to its start: caches, handlers, requests, records and a few plain values. The lambda runs once,
// when the program's static objects are initialised, and the variable is there only to bring that
// about, hence `maybe_unused`. Static state that must not outlast a reset, and is not cleared
// elsewhere, needs a line here.
[[maybe_unused]] static const bool s_added = []
{
    Frame::Add(Phase::Reset,
               []
               {
                   GopManager::Reset();
                   XShader::Reset();
                   AssetCache::ClearCache();
                   AssetUtility::Reset();
                   AssetBundleManager::onLoadComplete = nullptr;
                   AssetBundleManager::onUnLoadComplete = nullptr;
                   AssetBundleLoader::s_playAssetPackRequest = nullptr;
                   AssetBundleLoader::delayTest = 0;
                   BundleDownload::s_Start = nullptr;
                   AssetDefine::Reset();
                   ABStream::modifyKey = 0;
                   AssetsRecord::s_CurrentRecord = nullptr;
                   XAssetsFiles::s_BuildingtAssets = XAssetsFiles::s_CurrentAssets = nullptr;
                   XAssetsFiles::s_CurrentVersion = nullptr;
                   XAssetsFiles::s_natcodeMd5.clear();
               });
    return true;
}();
