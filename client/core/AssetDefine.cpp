#include "client/core/AssetDefine.h"

#include "engine/io/Files.h"

namespace AssetManagement
{

namespace
{
constexpr const char* c_noServer = "http://localhost/"; ///< until one is configured

struct Paths
{
    std::string data = Files::roots().programData;
    std::string persistent = Files::roots().persistentData;
    std::string package = Files::roots().package;
    std::string external = persistent + AssetDefine::AssetBundleFolder;
    std::string buildin = package + AssetDefine::AssetBundleFolder;
    std::string privateFiles = Files::roots().privateFolder + "/";
    std::string patch = privateFiles + "patch/";
    std::string video = external + "tv/";
};

Paths& ThePaths()
{
    static State<std::optional<Paths>> s_paths;
    return s_paths ? *s_paths : s_paths.emplace();
}
} // namespace

State<std::string> AssetDefine::RemoteDownloadUrl = c_noServer;

const std::string& AssetDefine::dataPath()
{
    return ThePaths().data;
}
const std::string& AssetDefine::persistentDataPath()
{
    return ThePaths().persistent;
}
const std::string& AssetDefine::streamingAssetsPath()
{
    return ThePaths().package;
}
const std::string& AssetDefine::ExternalSDCardsPath()
{
    return ThePaths().external;
}
const std::string& AssetDefine::BuildinAssetPath()
{
    return ThePaths().buildin;
}
const std::string& AssetDefine::DataDataPath()
{
    return ThePaths().privateFiles;
}
const std::string& AssetDefine::RuntimePatchPath()
{
    return ThePaths().patch;
}
const std::string& AssetDefine::TempVideoPath()
{
    return ThePaths().video;
}

void AssetDefine::Reset()
{
    ThePaths() = Paths();
}

void CheckContentPath(const std::string& path)
{
    Result<std::string> plain = Files::Join({}, path);
    if (!plain || *plain != path)
        throw std::invalid_argument("No path of a content file: \"" + path + '"');
}

} // namespace AssetManagement
