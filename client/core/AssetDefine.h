#pragma once

#include "engine/objects/State.h"

#include <string>
#include <vector>

namespace AssetManagement
{

/// Storage folders and content-server addresses that the whole client shares. A bundle is named by its
/// relative path, such as "01/gui/fonts.asset", in the manifest, in the file list, in addresses and in
/// both folders. These are read at their first use; set the folders of engine/io before.
struct AssetDefine
{
    static State<std::string> RemoteDownloadUrl; ///< base address of the content server
    static inline State<std::vector<std::string>> RemoteSpareUrls;

    static constexpr const char* AssetBundleFolder = "/A_AssetBundles/";
    static constexpr const char* AssetManifestName = "xassetmanifest";

    static const std::string& dataPath();
    static const std::string& persistentDataPath();
    static const std::string& streamingAssetsPath();
    static const std::string& ExternalSDCardsPath(); ///< downloaded content; ends with "/"
    static const std::string& BuildinAssetPath();    ///< content shipped in the package; ends with "/"
    static const std::string& DataDataPath();        ///< the program's private files; ends with "/"
    static const std::string& RuntimePatchPath();    ///< where a native code patch is installed
    static const std::string& TempVideoPath();

    /// Returns to the state at program start, for tests with folders of their own.
    static void Reset();
};

/// Checks a path of a content file, which comes from the server and is used for writing and deleting. Throws
/// when it is empty, absolute, leads out of its folder or can be written shorter.
void CheckContentPath(const std::string& path);

} // namespace AssetManagement
