/*
 * Looks up the bundle's MD5 in the current loader options and hands it to the installed starter.
 */
#include "client/assets/BundleDownload.h"

#include "client/assets/AssetManager.h"

using namespace AssetManagement;

Ref<BundleDownload> BundleDownload::Start(const std::string& bundle, std::int32_t priority)
{
    return s_Start ? s_Start(bundle, AssetManager::Instance()->options().GetAssetBundleMd5(bundle), priority)
                   : nullptr;
}
