// The folder's part in the frame.

#include "client/assets/ABStream.h"
#include "client/assets/AssetCache.h"
#include "client/assets/AssetDefine.h"
#include "client/assets/AssetsRecord.h"
#include "client/assets/XAssetsFiles.h"
#include "client/assets/XVersionFile.h"
#include "engine/objects/Frame.h"

using namespace AssetManagement;

[[maybe_unused]] static const bool s_added = []
{
    Frame::Add(Phase::Reset,
               []
               {
                   AssetCache::ClearCache();
                   AssetDefine::Reset();
                   ABStream::modifyKey = 0;
                   AssetsRecord::s_CurrentRecord = nullptr;
                   XAssetsFiles::s_BuildingtAssets = XAssetsFiles::s_CurrentAssets = nullptr;
                   XAssetsFiles::s_CurrentVersion = nullptr;
                   XAssetsFiles::s_natcodeMd5.clear();
               });
    return true;
}();
