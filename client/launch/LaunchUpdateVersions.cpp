// Which version of the content is here, and which one the server has.

#include "client/assets/AssetLoaderOptions.h"
#include "client/assets/AssetManager.h"
#include "client/core/AssetDefine.h"
#include "client/core/LocalPrefs.h"
#include "client/core/UpdateConst.h"
#include "client/core/XConfig.h"
#include "client/core/XFileUtility.h"
#include "client/core/XLogger.h"
#include "client/core/XUtility.h"
#include "client/launch/LaunchUpdate.h"
#include "client/launch/NativePatch.h"
#include "client/launch/UpdateUtility.h"
#include "engine/assets/WebRequest.h"
#include "engine/io/Files.h"
#include "engine/io/Threads.h"

using AssetManagement::AssetDefine;

namespace
{
/// Also true when only one of them can be read.
bool Differs(const std::string& file, const std::string& md5, std::string_view name)
{
    const std::string digest = Files::Md5(file).ValueOr({});
    if (digest == md5)
        return false;
    LaunchUpdate::RecordLogger(Format("{0}: {1} -> {2}", name, digest, md5));
    return true;
}

std::string StoredVersionPath()
{
    const std::string path = AssetDefine::ExternalSDCardsPath() + LaunchUpdate::VersionExFileName;
    return Files::Exists(path) ? path : AssetDefine::ExternalSDCardsPath() + LaunchUpdate::c_VersionFileName;
}
} // namespace

void LaunchUpdate::CheckLocalVersion(Attempt& now)
{
    UpdateUtility::ShowTextTip(UpdateConst::GetLanguage(1000));
    CheckPackage();
    ReadDownloadedVersion(now);
    if (!now.localVersion)
        ReadBuildinVersion(now);
    XAssetsFiles::s_CurrentVersion = now.localVersion;
    UpdateUtility::SetUIVersionInfo(now.localVersion, nullptr);
}

void LaunchUpdate::CheckPackage()
{
    const std::string& package = AssetDefine::BuildinAssetPath();
    const std::string before = LocalPrefs::GetString(FIRST_PACK);
    if (before == package)
        return XLogger::INFO("正常打开");
    LocalPrefs::SetString(FIRST_PACK, package);
    if (before.empty())
        return XLogger::INFO("首次装包");
    XLogger::INFO("覆盖安装");
    isOverwriteInstall = true;
    // The new package has newer code.
    Result<void> forgotten = NativePatch::Forget();
    if (forgotten && !s_nativePatchName.empty())
        forgotten = Files::Delete(AssetDefine::ExternalSDCardsPath() + s_nativePatchName);
    if (!forgotten)
        XLogger::WARNING(forgotten.error());
}

void LaunchUpdate::ReadDownloadedVersion(Attempt& now)
{
    const std::string path = StoredVersionPath();
    now.isFirstInstall = !Files::Exists(path);
    if (now.isFirstInstall)
        return;
    const std::string text = Files::ReadText(path).ValueOr({});
    if (text.empty())
    {
        XLogger::INFO_Format("LaunchUpdate::CheckVersion() sdcard version is Empty ! path={0}", path);
        return UpdateUtility::ShowTextTip(UpdateConst::GetLanguage(1010));
    }
    try
    {
        now.localVersion = UpdateUtility::DeVersion(text);
    }
    catch (const std::exception& error)
    {
        XLogger::INFO_Format(
            "LaunchUpdate::CheckVersion() sdcard version decode error ! path={0} error={1} data={2}", path,
            error.what(), UpdateUtility::Excerpt(text));
        UpdateUtility::ShowTextTip(UpdateConst::GetLanguage(1020));
    }
}

void LaunchUpdate::ReadBuildinVersion(Attempt& now)
{
    const XConfig* config = XConfig::s_DefaultConfig;
    const bool hasExtension = config && !config->m_Extension.empty();
    const std::string path =
        AssetDefine::BuildinAssetPath() + (hasExtension ? VersionExFileName.stored() : c_VersionFileName);
    std::string missing;
    const std::string text = XFileUtility::ReadStreamingFile(path, missing);
    if (!missing.empty())
        return;
    if (text.empty())
    {
        UpdateUtility::ShowTextTip(UpdateConst::GetLanguage(1100));
        return XLogger::INFO_Format("LaunchUpdate::CheckVersion() buildin version error ! path={0} error={1}",
                                    path, "content is Empty");
    }
    try
    {
        now.localVersion = UpdateUtility::DeVersion(text);
    }
    catch (const std::exception& error)
    {
        UpdateUtility::ShowTextTip(UpdateConst::GetLanguage(1101));
        XLogger::INFO_Format(
            "LaunchUpdate::CheckVersion() buildin version decode error! path={0} error={1} data={2}", path,
            error.what(), UpdateUtility::Excerpt(text));
    }
}

/// Once more from the first spare address when it fails; all that follows comes from there too. The former address is
/// the spare one from then on: it may be back by the next attempt.
Ref<Routine> LaunchUpdate::CheckRemoteVersion(Attempt& now, const char* caller)
{
    std::vector<std::string>& spares = AssetDefine::RemoteSpareUrls;
    const bool hasOther = !spares.empty() && spares[0] != AssetDefine::RemoteDownloadUrl.stored();
    co_await CheckRemoteVersionCoroutine(now, !hasOther);
    if (!now.hasFailed() || spares.empty())
        co_return;
    now.Fail(HotUpdateErrorCode::None);
    XLogger::ERROR_Format("LaunchUpdate::{0} 切换cdn from:{1}  to:{2}", caller,
                          AssetDefine::RemoteDownloadUrl, spares[0]);
    std::swap(AssetDefine::RemoteDownloadUrl.stored(), spares[0]);
    co_await CheckRemoteVersionCoroutine(now, true);
}

Ref<Routine> LaunchUpdate::CheckRemoteVersionCoroutine(Attempt& now, bool isPatient)
{
    const std::string address =
        AssetManagement::AssetManager::Instance()->options().GetAssetDownloadUrl(VersionExFileName) +
        "?t=" + XUtility::GetTimeTicks();
    RecordLogger("CheckRemoteVersionCoroutine. remoteVerUrl: " + address);
    const Ref<WebRequest> request = WebRequest::Get(address);
    const Action<float> show = [this](float progress)
    {
        onDownloadVerFileProgress.Raise(progress);
        SetProgress(ProgressType::Checkup, progress * 0.1f + 0.1f, UpdateConst::GetLanguage(11002));
    };
    co_await UpdateUtility::Fetch(request, show, isPatient);
    if (!request->error().empty())
    {
        now.Fail(HotUpdateErrorCode::RemoteVerDownloaderError);
        XLogger::ERROR_Format("LaunchUpdate::CheckRemoteVersionCoroutine() remote version download error ! "
                              "remoteVerUrl={0} error={1} url={2}",
                              address, request->error(), address);
        co_return;
    }

    const std::string text(request->text());
    if (text.empty())
    {
        now.Fail(HotUpdateErrorCode::RemoteVerDecodeError);
        XLogger::ERROR_Format("LaunchUpdate::CheckRemoteVersionCoroutine() remote version content is Empty ! "
                              "path={0} error={1} url={2}",
                              address, "content is Empty", address);
    }
    else
        try
        {
            now.remoteVersion = UpdateUtility::DeVersion(text);
            // Without them, what comes next could not be checked. Some portals answer everything with JSON.
            if (now.remoteVersion->p_files_md5.empty() || now.remoteVersion->p_manifest_md5.empty())
                throw std::runtime_error("This is no version record");
        }
        catch (const std::exception& error)
        {
            now.remoteVersion = nullptr;
            now.Fail(HotUpdateErrorCode::RemoteVerDecodeError);
            XLogger::INFO_Format("LaunchUpdate::CheckRemoteVersionCoroutine() remote version decode error! "
                                 "path={0} error={1} data={2}",
                                 address, error.what(), UpdateUtility::Excerpt(text));
        }
    XAssetsFiles::s_CurrentVersion = now.remoteVersion;
    UpdateUtility::SetUIVersionInfo(now.localVersion, now.remoteVersion);
}

/// On a worker thread: the digests of some megabytes would hold up a frame, also during play.
Ref<Routine> LaunchUpdate::CheckVerChange(const Attempt& now, bool& isChanged)
{
    const auto found = std::make_shared<bool>();
    const Threads::Job job = Threads::Run([now, found] { *found = isVerChange(now); });
    while (!job.done())
        co_await NextFrame();
    isChanged = *found;
}

/// Whether the server's file list and manifest are needed.
bool LaunchUpdate::isVerChange(const Attempt& now)
{
    if (!now.files())
        return true;
    const std::string& folder = AssetDefine::ExternalSDCardsPath();
    const std::string list = folder + FileListExFileName;
    const std::string manifest = folder + c_ManifestFileName;
    const bool hasList = Files::Exists(list);
    const bool hasAnyList = hasList || Files::Exists(folder + c_FileListFileName);
    const bool hasManifest = Files::Exists(manifest);
    // They belong together, and so does the version record.
    if (hasAnyList ? !hasManifest : !now.isFirstInstall)
        return true;
    if (!now.remoteVersion || !now.localVersion)
        return true;
    if (hasList && Differs(list, now.remoteVersion->p_files_md5, "p_files_md5"))
        return true;
    if (hasManifest && Differs(manifest, now.remoteVersion->p_manifest_md5, "p_manifest_md5"))
        return true;
    return now.localVersion->p_DevVersion.svnVer != now.remoteVersion->p_DevVersion.svnVer ||
           now.localVersion->p_ArtVersion.svnVer != now.remoteVersion->p_ArtVersion.svnVer ||
           now.localVersion->p_files_md5 != now.remoteVersion->p_files_md5 ||
           now.localVersion->p_manifest_md5 != now.remoteVersion->p_manifest_md5;
}

void LaunchUpdate::PlayingCheckVer()
{
    StartRoutine(StartCheckVer());
}

Ref<Routine> LaunchUpdate::StartCheckVer()
{
    RecordLogger("StartVerCheck -> start..");
    Attempt now;
    now.localVersion = XAssetsFiles::s_CurrentVersion;
    now.localFiles = XAssetsFiles::s_CurrentAssets;
    now.isFirstInstall = !Files::Exists(StoredVersionPath());
    co_await CheckRemoteVersion(now, "StartCheckVer");
    // The game goes on with what it has.
    XAssetsFiles::s_CurrentVersion = now.localVersion;
    if (now.hasFailed())
        co_return;
    RecordLogger("StartVerCheck -> finish..");
    bool isChanged = false;
    co_await CheckVerChange(now, isChanged);
    onPlayingEvent.Raise(isChanged);
}
