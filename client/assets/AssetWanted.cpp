/*
 * Checks an asset name and reports an unknown one, but stays silent for an empty name or before
 * initialization, when no name can be found.
 */
#include "client/assets/AssetWanted.h"

#include "client/assets/AssetManager.h"
#include "client/assets/AssetUtility.h"
#include "engine/objects/ScriptLine.h"

bool AssetManagement::FindsAsset(const std::string& assetName)
{
    if (AssetUtility::Contains(assetName))
        return true;
    if (!assetName.empty() && AssetManager::Instance()->isInitialized())
        ScriptLine::ReportMisspelt("There is no asset \"" + assetName + "\"");
    return false;
}
