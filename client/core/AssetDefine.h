#pragma once

#include "engine/objects/State.h"

#include <string>
#include <vector>

namespace AssetManagement
{

/// The storage roots and content-server addresses that all of the client shares. A bundle is named by its
/// relative path, such as "01/gui/fonts.asset", in the manifest, in the file list, in addresses and under
/// both roots. The roots are those of the first use; set the folders of engine/io before.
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

    /// As at program start. Computes the roots anew, for tests with folders of their own.
    static void Reset();
};

/// Paths of content files come from the server and are used for writing and deleting. One that is empty, absolute,
/// leads out of its folder or can be written shorter ends with an error.
void CheckContentPath(const std::string& path);

} // namespace AssetManagement
