#include "client/core/TrustedFiles.h"

#include "client/core/AssetDefine.h"

#include <filesystem>

#include <fnmatch.h>

using AssetManagement::AssetDefine;

/// Patterns of names in the content folder.
static const std::string c_records =
    "version?(_*).txt|files?(_*)|xassetmanifest|unsure.json|x.lua|devscript.lua";

std::vector<Files::Protection> TrustedFiles()
{
    using Files::Access;
    const std::string& content = AssetDefine::ExternalSDCardsPath();
    std::vector<Files::Protection> trusted = {
        {AssetDefine::streamingAssetsPath(), "*"},
        {content, "@(" + c_records + ')'},
        // Bundles are fetched again, as are files that are not whole yet.
        {content, "@(" + c_records + "|*" + std::string(c_bundleEnding) + ")?(.dtemp)?(.temp*|.~*)",
         Access::Delete},
        {AssetDefine::persistentDataPath() + "/BundleCache", "*", Access::Delete},
        {AssetDefine::DataDataPath(), "patch?(.new)"},
        {AssetDefine::dataPath() + "/..", "A_Scripts"}};
    // Libraries of the PC platforms lie around the folder that the game is started from, if that is still there.
    std::error_code error;
    if (const std::string start = std::filesystem::current_path(error); !error)
    {
        trusted.push_back({start, "*.dll"});
        trusted.push_back({start + "/../dll", "*"});
    }
    return trusted;
}

bool IsOwnRecord(const std::string& contentPath)
{
    return fnmatch(("@(" + c_records + ')').c_str(), contentPath.c_str(), FNM_EXTMATCH | FNM_LEADING_DIR) ==
           0;
}
