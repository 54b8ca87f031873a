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
} // namespace

void LaunchUpdate::CheckLocalVersion()
{
    UpdateUtility::ShowTextTip(UpdateConst::GetLanguage(1000));
    CheckPackage();
    if (!ReadDownloadedVersion())
        ReadBuildinVersion();
    XAssetsFiles::s_CurrentVersion = m_LocalVersion;
    UpdateUtility::SetUIVersionInfo(m_LocalVersion, nullptr);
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

bool LaunchUpdate::ReadDownloadedVersion()
{
    std::string path = AssetDefine::ExternalSDCardsPath() + VersionExFileName;
    if (!Files::Exists(path))
        path = AssetDefine::ExternalSDCardsPath() + c_VersionFileName;
    isFirstInstall = !Files::Exists(path);
    if (isFirstInstall)
        return false;
    const std::string text = Files::ReadText(path).ValueOr({});
    if (text.empty())
    {
        XLogger::INFO_Format("LaunchUpdate::CheckVersion() sdcard version is Empty ! path={0}", path);
        UpdateUtility::ShowTextTip(UpdateConst::GetLanguage(1010));
        return false;
    }
    try
    {
        m_LocalVersion = UpdateUtility::DeVersion(text);
        return true;
    }
    catch (const std::exception& error)
    {
        XLogger::INFO_Format(
            "LaunchUpdate::CheckVersion() sdcard version decode error ! path={0} error={1} data={2}", path,
            error.what(), text);
        UpdateUtility::ShowTextTip(UpdateConst::GetLanguage(1020));
        return false;
    }
}

void LaunchUpdate::ReadBuildinVersion()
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
        m_LocalVersion = UpdateUtility::DeVersion(text);
    }
    catch (const std::exception& error)
    {
        UpdateUtility::ShowTextTip(UpdateConst::GetLanguage(1101));
        XLogger::INFO_Format(
            "LaunchUpdate::CheckVersion() buildin version decode error! path={0} error={1} data={2}", path,
            error.what(), text);
    }
}

/// Once more from the first spare address when it fails; all that follows comes from there too.
Ref<Routine> LaunchUpdate::CheckRemoteVersion(std::string caller)
{
    co_await CheckRemoteVersionCoroutine();
    if (m_ErrorCode == HotUpdateErrorCode::None || AssetDefine::RemoteSpareUrls.empty())
        co_return;
    ClearError();
    const std::string& spare = AssetDefine::RemoteSpareUrls[0];
    XLogger::ERROR_Format("LaunchUpdate::{0} 切换cdn from:{1}  to:{2}", caller,
                          AssetDefine::RemoteDownloadUrl, spare);
    AssetDefine::RemoteDownloadUrl = spare;
    co_await CheckRemoteVersionCoroutine();
}

Ref<Routine> LaunchUpdate::CheckRemoteVersionCoroutine()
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
    co_await UpdateUtility::Fetch(request, show);
    if (!request->error().empty())
    {
        SetError(HotUpdateErrorCode::RemoteVerDownloaderError);
        XLogger::ERROR_Format("LaunchUpdate::CheckRemoteVersionCoroutine() remote version download error ! "
                              "remoteVerUrl={0} error={1} url={2}",
                              address, request->error(), address);
        co_return;
    }

    const std::string text(request->text());
    if (text.empty())
    {
        SetError(HotUpdateErrorCode::RemoteVerDecodeError);
        XLogger::ERROR_Format("LaunchUpdate::CheckRemoteVersionCoroutine() remote version content is Empty ! "
                              "path={0} error={1} url={2}",
                              address, "content is Empty", address);
    }
    else
        try
        {
            m_RemoteVersion = UpdateUtility::DeVersion(text);
            // Without them, what comes next could not be checked. Some portals answer everything with JSON.
            if (m_RemoteVersion->p_files_md5.empty() || m_RemoteVersion->p_manifest_md5.empty())
                throw std::runtime_error("This is no version record");
        }
        catch (const std::exception& error)
        {
            m_RemoteVersion = nullptr;
            SetError(HotUpdateErrorCode::RemoteVerDecodeError);
            XLogger::INFO_Format("LaunchUpdate::CheckRemoteVersionCoroutine() remote version decode error! "
                                 "path={0} error={1} data={2}",
                                 address, error.what(), text);
        }
    XAssetsFiles::s_CurrentVersion = m_RemoteVersion;
    UpdateUtility::SetUIVersionInfo(m_LocalVersion, m_RemoteVersion);
}

/// Whether the server's file list and manifest are needed.
bool LaunchUpdate::isVerChange() const
{
    if (!GetValidFiles())
        return true;
    const std::string& folder = AssetDefine::ExternalSDCardsPath();
    const std::string list = folder + FileListExFileName;
    const std::string manifest = folder + c_ManifestFileName;
    const bool hasList = Files::Exists(list);
    const bool hasAnyList = hasList || Files::Exists(folder + c_FileListFileName);
    const bool hasManifest = Files::Exists(manifest);
    // They belong together, and so does the version record.
    if (hasAnyList ? !hasManifest : !isFirstInstall)
        return true;
    if (!m_RemoteVersion || !m_LocalVersion)
        return true;
    if (hasList && Differs(list, m_RemoteVersion->p_files_md5, "p_files_md5"))
        return true;
    if (hasManifest && Differs(manifest, m_RemoteVersion->p_manifest_md5, "p_manifest_md5"))
        return true;
    return m_LocalVersion->p_DevVersion.svnVer != m_RemoteVersion->p_DevVersion.svnVer ||
           m_LocalVersion->p_ArtVersion.svnVer != m_RemoteVersion->p_ArtVersion.svnVer ||
           m_LocalVersion->p_files_md5 != m_RemoteVersion->p_files_md5 ||
           m_LocalVersion->p_manifest_md5 != m_RemoteVersion->p_manifest_md5;
}

void LaunchUpdate::PlayingCheckVer()
{
    ClearError();
    StartRoutine(StartCheckVer());
}

Ref<Routine> LaunchUpdate::StartCheckVer()
{
    RecordLogger("StartVerCheck -> start..");
    m_LocalVersion = XAssetsFiles::s_CurrentVersion;
    co_await CheckRemoteVersion("StartCheckVer");
    // The game goes on with what it has.
    XAssetsFiles::s_CurrentVersion = m_LocalVersion;
    if (m_ErrorCode != HotUpdateErrorCode::None)
        co_return;
    RecordLogger("StartVerCheck -> finish..");
    onPlayingEvent.Raise(isVerChange());
}
