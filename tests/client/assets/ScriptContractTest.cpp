/*
 * Compares the classes registered for scripts with a table of names that scripts use. For each row
 * the test looks up the class record, makes an object from Lua unless the name ends in "Loader",
 * and then splits the three lists of names. Operations are looked up through Lua, while properties
 * are looked up in the class record, where their marks must match exactly. Names are compared
 * letter by letter, so a corrected spelling in a class fails here just as a removed member does.
 */
#include "engine/objects/Class.h"
#include "tests/support/Fixture.h"

#include <iterator>
#include <sstream>

namespace
{
/// What the game's scripts rely on. Names have blanks between them.
struct Contract
{
    // A name in read must be readable and not writable, one in written must be both. A property
    // that becomes writable therefore has to move from one list to the other. An empty list checks
    // nothing.
    std::string name, operations, read, written;
};

const std::string c_queueOperations = "SetFiles StartDownload Pause ExtraDownload CheckContainsExtra";
// Adjacent literals are joined without a separator, so the blank before each closing quote
// matters: without it "isPause" and "isRuning" would become one name that no class has. For the
// same reason the lists added in the table begin with a blank.
const std::string c_queueRead =
    "bytesTotal bytesReceivedError downloadSpeed currentFiles error isDone isPause "
    "isRuning errors currentFileIdx totalFileCount errorCount progress";
const std::string c_queueWritten =
    "bytesReceived errorPause onProgress onComplete onBeginStep onEndStep m_Stopwatch exJoinList";
const std::string c_backgroundOperations =
    "SetFiles ExternalDownload StartDownload StartAutoDownload "
    "StartLimitDownload GetDownloadGroup GetSignalProgress GetSignalSize";
const std::string c_backgroundRead = "Instance currentDownloadTag totalNeedDownload allGroups currentFS";

// The rows copy the shared strings above while the program starts. Within one source file such
// objects are initialised from top to bottom, so those strings have to stay above the table.
const Contract c_contracts[] = {
    {"AssetManagement.AssetUtility",
     "LoadAsset LoadScene PreLoadAsset PreLoadAssetGroup DestroyAsset UnloadAsset UnloadAllObjectPool "
     "GetAssetMD5 Contains ContainsLocal UnloadUnusedAssets UnloadAllAssets CheckUnloadTime ResetUnloadTime "
     "UnloadUnusedCount GetNeedDownloadBundleCount GetNeedDownloadBundleNames DownloadAssetByAssetName "
     "GetAssetConcernInfo FindAssets GetLowLevelAssetName CreateCachedAssetBundle",
     "", "TryGetLowAssetName LowLevelAssetNamePattern"},
    {"AssetManagement.AssetInternalLoader",
     "Get Update IsDone GetProgress IsDownloading GetTotalBytes GetDownloadTotalBytesSize "
     "GetDownloadReceivedBytesSize GetNeedDownloadFileCount GetDownloadReceivedFileCount GetCurDownloadFile "
     "GetSecondByte GetDownLoaderInfo GetDownLoaderSizeInfo Instantiate ToString",
     "Error XAssetBundle assetName asyncOperation downloadFiles",
     "IsEditor isPreLoad isSceneLoad loadSceneMode onComplete onProgress startloadTime syncAsset"},
    {"AssetManagement.AssetConvertManager",
     "InitConvertInfo ReadCOnvert AssetModifyRecord StreamingAssetsRecord GetConvertPath "
     "GetAssetmodifyRecord GetStreamingAssetsRecord",
     "Instance", ""},
    {"AssetManagement.AssetDownloadManager", "RecoverAbort OnCreate",
     "Instance IsPause CurDownloadingKeys DownloadingKeys Downloading Aborting AllError secondByte "
     "totalByteSize downloadTotalCount alreadyDownlaod MaxDownLoaderCount MaxLaunchDownLoaderCount",
     "onProgress onComplete LogEnabled DefBufferSize UseNewDownloadQueue"},
    {"AssetManagement.AssetFileDownloadMultiQueue",
     c_queueOperations + " GetCurFileStructPaths OperateCurFSMap", c_queueRead + " maxDownLoaderCount",
     c_queueWritten + " totalFilesMap curFSMap curDownloaderMap checkKBInterval"},
    {"AssetManagement.AssetFileDownloadQueue", c_queueOperations,
     c_queueRead + " totalFiles currentFS currentDownloader", c_queueWritten},
    {"AssetManagement.BackgroundDownloadMultiQueue", c_backgroundOperations, c_backgroundRead,
     "onGroupComplete currentDownloadStr isAutoNext"},
    {"AssetManagement.BackgroundDownloadQueue", c_backgroundOperations, c_backgroundRead,
     "currentDownloadStr isAutoNext"},
    {"AssetManagement.BackgroundDownloadQueue.DownloadGroup", "", "",
     "donwloadtag totalFileCount donwloadedFileCount totalBytes donwloadedBtyes downloadable"},
    {"XShader", "LoadShaders GetShader GetMaterial GetTexture GetOther", "",
     "isInitSuccessful onShaderInitFinish s_IgnoreInit progress"},
};

std::vector<std::string> Names(const std::string& text)
{
    // Reading by words skips any run of blanks, and an empty text gives an empty list.
    std::istringstream words(text);
    return {std::istream_iterator<std::string>(words), {}};
}

using ScriptContractTest = FrameTest;

TEST_F(ScriptContractTest, ScriptsFindAllThatTheyUse)
{
    for (const Contract& contract : c_contracts)
    {
        SCOPED_TRACE(contract.name);
        const Class* record = Class::Find(contract.name);
        // A class that isn't found ends the whole test, so the rows after it are not checked in
        // that run.
        ASSERT_TRUE(record);
        if (!contract.name.ends_with("Loader")) // that one needs an asset's name
            Lua("return native." + contract.name + "()");
        // Only the existence of a function is checked here, not its parameters or results.
        for (const std::string& name : Names(contract.operations))
            EXPECT_EQ(Lua("return type(native." + contract.name + "." + name + ")"), "function") << name;
        const auto marks = [record](const std::string& name)
        {
            // An unknown property gives 0, which fails either comparison with the name in the
            // message instead of reading through a null pointer. The mask drops marks that have
            // nothing to do with access.
            const Property* property = record->FindProperty(name);
            return property ? property->marks & Marks::ReadWrite : 0;
        };
        for (const std::string& name : Names(contract.read))
            EXPECT_EQ(marks(name), Marks::Read) << name;
        for (const std::string& name : Names(contract.written))
            EXPECT_EQ(marks(name), Marks::ReadWrite) << name;
    }
}
} // namespace
