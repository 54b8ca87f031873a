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
        {content, "@(" + c_records + "|tv|*" + std::string(c_bundleEnding) + ")?(.dtemp)?(.temp*|.~*)",
         Access::Delete},
        {AssetDefine::persistentDataPath() + "/BundleCache", "*", Access::Delete},
        {AssetDefine::DataDataPath(), "@(patch?(.new)|device-id?(.~*))"},
        {AssetDefine::dataPath() + "/..", "A_Scripts"}};
    // Films and views of the package: copies in the storage come before them, even while the game starts. Those of other
    // files, outside the content, are the scripts' own.
    std::vector<std::string> shipped = {"loadingCg.mp4", "zc_quenx.mp4"};
    for (const Files::Entry& file : Files::List(AssetDefine::streamingAssetsPath()).ValueOr({}))
        if (!file.isFolder)
            shipped.push_back(file.name);
    for (const std::string& name : shipped)
        for (const std::string& folder : {AssetDefine::persistentDataPath(), content})
            if (folder == content || name.ends_with(".mp4"))
                trusted.push_back({folder, name + "?(.dtemp)?(.temp*|.~*)", Access::Delete});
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
