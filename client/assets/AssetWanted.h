#pragma once

#include <string>

namespace AssetManagement
{
/// As `AssetUtility::Contains`, for an asset that is to be shown or heard. An unknown name is logged with the script's
/// line.
bool FindsAsset(const std::string& assetName);
} // namespace AssetManagement
