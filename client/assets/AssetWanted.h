#pragma once

#include <string>

namespace AssetManagement
{
/// As `AssetUtility::Contains`, for an asset that is to be shown or heard: a script that has misspelt its name is told
/// so, with its line.
bool FindsAsset(const std::string& assetName);
} // namespace AssetManagement
