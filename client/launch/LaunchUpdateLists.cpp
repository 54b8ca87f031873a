// The lists of content files and the manifest: those that are here and those of the server.

#include "client/assets/AssetFileThreadDownloader.h"
#include "client/assets/AssetLoaderOptions.h"
#include "client/assets/AssetManager.h"
#include "client/core/AssetDefine.h"
#include "client/core/UpdateConst.h"
#include "client/core/XConfig.h"
#include "client/core/XLogger.h"
#include "client/launch/LaunchUpdate.h"
#include "client/launch/UpdateUtility.h"
#include "engine/assets/Bundle.h"
#include "engine/io/Files.h"
#include "engine/io/Threads.h"

using namespace AssetManagement;

namespace
{
// What the routine and the worker thread share. An empty text means that nothing was read; a text
// without files means that decoding failed, with the reason in error. The routine may look at the
// result only when the job is done.
struct ReadList
{
    std::string text;
    std::string error; ///< why the text is no list
    Ref<XAssetsFiles> files;
};

/// On a worker thread: a full list would hold a frame for too long.
Threads::Job Decode(std::shared_ptr<ReadList> list)
{
    return Threads::Run(
        [list]
        {
            // The exception is turned into text here, on the worker, so that the waiting routine
            // can report it along with the path.
            try
            {
                list->files = UpdateUtility::DeFileList(list->text);
            }
            catch (const std::exception& error)
            {
                list->error = error.what();
            }
        });
}

// Takes its parameters by value, since the routine goes on after its caller's expression has ended
// and a reference to a temporary would then dangle.
Ref<Routine> Read(std::string path, std::shared_ptr<ReadList> list)
{
    const Ref<BundleRequest> opening = Bundle::OpenAsync(path);
    co_await opening;
    const Action<std::string> keep = [list](std::string text) { list->text = std::move(text); };
    co_await UpdateUtility::ReadAssetListAsync(opening->bundle(), keep);
    // No error is raised here. The caller sees the empty text and reports it with its own path.
    if (list->text.empty())
        co_return;
    const Threads::Job decoding = Decode(list);
    while (!decoding.done())
        co_await NextFrame();
}
} // namespace

const Ref<XAssetsFiles>& LaunchUpdate::Attempt::files() const
{
    // The server's list goes before the stored one, and that before the package's. The result is
    // null if none of them could be read.
    return remoteFiles ? remoteFiles : localFiles ? localFiles : buildinFiles;
}

Ref<Routine> LaunchUpdate::CheckLocalAssetFiles(Attempt& now)
{
    if (LogEnabled)
        XLogger::DEBUG("LaunchUpdate::CheckLocalFileList. start");

    std::string path = AssetDefine::ExternalSDCardsPath() + FileListExFileName;
    // A stored list under the plain name is taken when there is none under the channel's name.
    if (!Files::Exists(path))
        path = AssetDefine::ExternalSDCardsPath() + c_FileListFileName;
    // A stored list that can't be read is no failure: localFiles stays null, and files() falls
    // back on the package's list.
    if (Files::Exists(path))
    {
        const auto list = std::make_shared<ReadList>();
        co_await Read(path, list);
        if (list->text.empty())
            XLogger::DEBUG_Format("LaunchUpdate::CheckLocalFileList() sdcard assetFiles is Empty ! path={0}",
                                  path);
        else if (!list->files)
            XLogger::DEBUG_Format("LaunchUpdate::CheckLocalFileList() sdcard assetFiles decode error ! "
                                  "path={0} error={1} data={2}",
                                  path, list->error, UpdateUtility::Excerpt(list->text));
        now.localFiles = list->files;
    }

    const XConfig* config = XConfig::s_DefaultConfig;
    // Asks the configuration itself and not the name that InitExtension has set. With code version
    // 6401 and no extension the stored list is "files_6401", but the package's is "files".
    const bool hasExtension = config && !config->m_Extension.empty();
    path =
        AssetDefine::BuildinAssetPath() + (hasExtension ? FileListExFileName.stored() : c_FileListFileName);
    if (LogEnabled)
        XLogger::DEBUG_Format("LaunchUpdate::CheckLocalFileList() load buildin assetFiles ! path={0}", path);
    // A fresh record, so that text or error of the stored list can't pass for that of the package.
    const auto list = std::make_shared<ReadList>();
    co_await Read(path, list);
    if (list->text.empty())
        XLogger::DEBUG_Format(
            "LaunchUpdate::CheckLocalFileList() buildin assetFiles error ! path={0} error={1}", path,
            "content is Empty");
    else if (!list->files)
        XLogger::DEBUG_Format(
            "LaunchUpdate::CheckLocalFileList() buildin version decode error! path={0} error={1} data={2}",
            path, list->error, UpdateUtility::Excerpt(list->text));
    now.buildinFiles = list->files;

    XAssetsFiles::s_BuildingtAssets = now.buildinFiles;
    // The best list so far. CheckRemoteAssetFilesCoroutine replaces it if the server has a newer
    // one.
    XAssetsFiles::s_CurrentAssets = now.files();
    if (LogEnabled)
        XLogger::DEBUG("LaunchUpdate::CheckLocalFileList. end");
}

/// The new list stays in memory until all that it asks for is here.
Ref<Routine> LaunchUpdate::CheckRemoteAssetFilesCoroutine(Attempt& now)
{
    // The download goes to a name of its own, so the stored list stays as it is until Commit.
    const std::string savePath =
        AssetManager::Instance()->options().GetAssetDownloadSavePath(FileListExFileName) + ".dtemp";
    const std::string& md5 = now.remoteVersion->p_files_md5;
    const Ref<AssetFileThreadDownloader> loader =
        AssetFileThreadDownloader::Get(FileListExFileName, savePath, md5, md5);
    while (!loader->IsDone())
    {
        // Moves the bar from 0.3 to 0.4: a half-loaded list stands at 0.35.
        SetProgress(ProgressType::Checkup, loader->progress() * 0.1f + 0.3f, UpdateConst::GetLanguage(11004));
        co_await NextFrame();
    }
    const auto fail = [&](HotUpdateErrorCode code, std::string_view what, const std::string& error)
    {
        now.Fail(code, Format("LaunchUpdate::CheckRemoteAssetFilesCoroutine() {0} ! path={1} error={2}", what,
                              loader->WebUrl(), error));
    };
    if (!loader->Error().empty())
        co_return fail(HotUpdateErrorCode::RemoteFileListDownloaderError, "downloader err", loader->Error());

    // The file is read and removed at once, and a failure of either counts as a failed download.
    // From here on the list is only in memory.
    Result<std::string> bytes = Files::ReadBytes(savePath);
    const Result<void> deleted = Files::Delete(savePath);
    if (!bytes || !deleted)
        co_return fail(HotUpdateErrorCode::RemoteFileListDownloaderError, "downloader err",
                       bytes ? deleted.error() : bytes.error());
    // Kept as received, because Commit writes these very bytes and not the decoded list.
    now.remoteFilesBytes = *std::move(bytes);

    const auto list = std::make_shared<ReadList>();
    // If the bundle doesn't open, the cause is logged here and the text stays empty, so the test
    // below ends the attempt with a decode error.
    if (const Result<Ref<Bundle>> bundle = Bundle::OpenBytes(now.remoteFilesBytes))
        list->text = UpdateUtility::ReadAssetList(*bundle);
    else
        XLogger::ERROR_Format("LaunchUpdate::CheckRemoteAssetFilesCoroutine() path={0} error={1}",
                              loader->WebUrl(), bundle.error());
    if (list->text.empty())
        co_return fail(HotUpdateErrorCode::RemoteFileListDecodeError, "remote assetFiles content is Empty",
                       "content is Empty");
    const Threads::Job decoding = Decode(list);
    while (!decoding.done())
        co_await NextFrame();
    if (!list->files)
        co_return now.Fail(
            HotUpdateErrorCode::RemoteFileListDecodeError,
            Format("LaunchUpdate::CheckRemoteAssetFilesCoroutine() remote assetFiles decode error! path={0} "
                   "error={1} data={2}",
                   loader->WebUrl(), list->error, UpdateUtility::Excerpt(list->text)));
    // Set only after all the tests above. From now on files() returns this list, and its presence
    // makes OnUpdateComplete commit it.
    XAssetsFiles::s_CurrentAssets = now.remoteFiles = list->files;
}

Ref<Routine> LaunchUpdate::CheckDownloadMainfest(Attempt& now)
{
    const std::string& md5 = now.remoteVersion->p_manifest_md5;
    const Ref<AssetFileThreadDownloader> loader =
        AssetFileThreadDownloader::Get(c_ManifestFileName, {}, md5, md5);
    while (!loader->IsDone())
    {
        // Takes the bar on from 0.4 to 0.5, where the choice of files continues.
        SetProgress(ProgressType::Checkup, loader->GetProgress() * 0.1f + 0.4f,
                    UpdateConst::GetLanguage(11004));
        co_await NextFrame();
    }
    if (loader->Error().empty())
        co_return;
    // Tells a manifest with the wrong digest from one that didn't arrive. The text is built the
    // same way for both, so the code alone names the difference to the player.
    const bool isDamaged = loader->state() == AssetDownloader::State::ErrorMd5;
    now.Fail(isDamaged ? HotUpdateErrorCode::ManifestMD5Error : HotUpdateErrorCode::ManifestDownloaderError,
             Format("LaunchUpdate::CheckDownloadMainfest() downloader err ! path={0} error={1}",
                    loader->WebUrl(), loader->Error()));
}
