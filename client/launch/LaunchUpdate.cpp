#include "client/launch/LaunchUpdate.h"

#include "client/core/AssetDefine.h"
#include "client/core/UpdateConst.h"
#include "client/core/XConfig.h"
#include "client/core/XLogger.h"
#include "client/core/XUtility.h"
#include "client/launch/DefaultLoaderGUI.h"
#include "client/launch/FileSelection.h"
#include "client/launch/NativePatch.h"
#include "client/launch/UpdateUtility.h"
#include "engine/device/Device.h"
#include "engine/io/Files.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

// The frame's side of the update check: its steps, their errors and what the player sees of them. What the steps do
// stands in LaunchUpdateVersions.cpp, LaunchUpdateLists.cpp and LaunchUpdateFiles.cpp.

using AssetManagement::AssetDefine;
using Step = LaunchUpdate::HotUpdateStepConst;
using ErrorCode = LaunchUpdate::HotUpdateErrorCode;

REGISTER_ENUM(LaunchUpdate::HotUpdateStepConst)
{
    c.Value("LocalVer", Step::LocalVer);
    c.Value("RemoteVer", Step::RemoteVer);
    c.Value("AssetsFiles", Step::AssetsFiles);
    c.Value("RemoteAssetsFiles", Step::RemoteAssetsFiles);
    c.Value("DownloadManifest", Step::DownloadManifest);
    c.Value("DownloaderHotUpdateAssets", Step::DownloaderHotUpdateAssets);
}

REGISTER_ENUM(LaunchUpdate::HotUpdateErrorCode)
{
    c.Value("None", ErrorCode::None);
    c.Value("RemoteVerDownloaderError", ErrorCode::RemoteVerDownloaderError);
    c.Value("RemoteVerDecodeError", ErrorCode::RemoteVerDecodeError);
    c.Value("RemoteFileListDownloaderError", ErrorCode::RemoteFileListDownloaderError);
    c.Value("RemoteFileListDecodeError", ErrorCode::RemoteFileListDecodeError);
    c.Value("RemoteFileListMD5Error", ErrorCode::RemoteFileListMD5Error);
    c.Value("ManifestMD5Error", ErrorCode::ManifestMD5Error);
    c.Value("ManifestDownloaderError", ErrorCode::ManifestDownloaderError);
    c.Value("DownloaderHotUpdateError", ErrorCode::DownloaderHotUpdateError);
}

REGISTER(LaunchUpdate, Component) {}

namespace
{
Ref<LaunchUpdate> s_Instance;

constexpr float c_checkupTime = 0.1f; ///< seconds in which the bar moves

template <class E>
std::string_view NameOf(E value)
{
    return ClassOf<E>().FindValue(static_cast<std::int64_t>(value))->name;
}
} // namespace

LaunchUpdate* LaunchUpdate::Instance()
{
    return s_Instance;
}

void LaunchUpdate::OnCreate()
{
    s_Instance = this;
}

void LaunchUpdate::Start()
{
    InitExtension();
    s_nativePatchName = NativePatch::BundleName();
    CheckUpdateLoggerSize();
    RecordLogger({});
    RecordLogger({});
    RecordLogger("Start ..");
    StartUpdate();
}

void LaunchUpdate::InitExtension()
{
    const XConfig* config = XConfig::s_DefaultConfig;
    std::string extension = config ? config->m_Extension : "";
    if (config && (config->m_CodeVer == "6401" || config->m_CodeVer == "6402") && extension.empty())
        extension = "6401";
    if (extension.empty())
        return;
    VersionExFileName = "version_" + extension + ".txt";
    FileListExFileName = "files_" + extension;
}

std::string LaunchUpdate::s_LogFilePath()
{
    return AssetDefine::ExternalSDCardsPath() + "launch.log";
}

void LaunchUpdate::RecordLogger(std::string_view content)
{
    XLogger::RecordLog(s_LogFilePath(), content, "Launch ");
}

void LaunchUpdate::CheckUpdateLoggerSize()
{
    if (Files::Size(s_LogFilePath()).ValueOr(0) < s_LogFileSize)
        return;
    if (const Result<void> deleted = Files::Delete(s_LogFilePath()); !deleted)
        Log::Warning(deleted.error());
}

/// One attempt. Nothing of an earlier one stays, since the server may have another version meanwhile.
void LaunchUpdate::StartUpdate()
{
    ClearError();
    m_LocalVersion = m_RemoteVersion = nullptr;
    m_BuildinFiles = m_LocalFiles = m_RemoteFiles = nullptr;
    m_RemoteFilesBytes.clear();
    m_selection = nullptr;
    SetProgress(ProgressType::Checkup, 0);
    StartRoutine(StartUpHotUpdate());
}

Ref<Routine> LaunchUpdate::StartUpHotUpdate()
{
    for (int frame = 0; frame < 3; ++frame)
        co_await NextFrame();
    if (!XUtility::IsNetworkValid())
    {
        RecordLogger(Format("StartUpHotUpdate -> NetworkValid ..{0}", NameOf(Device::facts.reachability)));
        co_await UpdateUtility::WaitForNetwork();
    }
    co_await HotUpdateStep(Step::LocalVer);
    if (m_ErrorCode == ErrorCode::None)
    {
        RecordLogger("StartUpHotUpdate -> finish..");
        co_await OnUpdateComplete();
    }
    if (m_ErrorCode == ErrorCode::None)
        co_return;
    co_await ShowError();
    StartUpdate();
}

/// Each step ends with the next one. After an error the next one ends at once.
Ref<Routine> LaunchUpdate::HotUpdateStep(HotUpdateStepConst step)
{
    if (m_ErrorCode != ErrorCode::None)
    {
        RecordLogger(
            Format("HotUpdateStep -> m_ErrorCode = {0}   m_ErrorStr = {1}", NameOf(m_ErrorCode), m_ErrorStr));
        co_return;
    }
    const std::string_view name = NameOf(step);
    const auto log = [=](std::string_view moment)
    {
        if (LogEnabled && step != Step::LocalVer)
            XLogger::DEBUG_Format("LaunchUpdate::HotUpdateStep HotUpdateStepConst.{0}. {1}", name, moment);
    };
    const auto version = [](const Ref<XVersionFile>& file)
    { return file ? "= " + UpdateUtility::GetVersionStrInfo(*file) + " " : std::string("== null "); };

    log("start");
    switch (step)
    {
    case Step::LocalVer:
        UpdateUtility::SetMonitorInfo(4);
        CheckLocalVersion();
        SetProgress(ProgressType::Checkup, 0.1f, UpdateConst::GetLanguage(11001));
        RecordLogger(Format("HotUpdateStep -> {0}  p_IsCheckUpdate = {1} Ver {2}", name, p_IsCheckUpdate,
                            version(m_LocalVersion)));
        if (p_IsCheckUpdate)
            co_await HotUpdateStep(Step::RemoteVer);
        else
            co_await CheckLocalAssetFiles();
        break;

    case Step::RemoteVer:
        co_await CheckRemoteVersion("HotUpdateStep");
        SetProgress(ProgressType::Checkup, 0.2f);
        RecordLogger(Format("HotUpdateStep -> {0} p_IsCheckUpdate = {1} Ver {2}", name, p_IsCheckUpdate,
                            version(m_RemoteVersion)));
        log("end");
        co_await HotUpdateStep(Step::AssetsFiles);
        break;

    case Step::AssetsFiles:
    {
        UpdateUtility::SetMonitorInfo(5);
        co_await CheckLocalAssetFiles();
        SetProgress(ProgressType::Checkup, 0.3f, UpdateConst::GetLanguage(11003));
        const bool isChanged = isVerChange();
        RecordLogger(Format("HotUpdateStep -> {0} isVerChange = {1}", name, isChanged));
        log("end");
        co_await HotUpdateStep(isChanged ? Step::RemoteAssetsFiles : Step::DownloaderHotUpdateAssets);
        break;
    }

    case Step::RemoteAssetsFiles:
        RecordLogger(Format("HotUpdateStep -> {0}", name));
        co_await CheckRemoteAssetFilesCoroutine();
        SetProgress(ProgressType::Checkup, 0.4f);
        log("end");
        co_await HotUpdateStep(Step::DownloadManifest);
        break;

    case Step::DownloadManifest:
        UpdateUtility::SetMonitorInfo(6);
        RecordLogger(Format("HotUpdateStep -> {0}", name));
        co_await CheckDownloadMainfest();
        SetProgress(ProgressType::Checkup, 0.5f);
        log("end");
        co_await HotUpdateStep(Step::DownloaderHotUpdateAssets);
        break;

    case Step::DownloaderHotUpdateAssets:
        RecordLogger(Format("HotUpdateStep -> {0}", name));
        co_await CollectNeedDownloadFiles();
        SetProgress(ProgressType::Checkup, 1);
        ShowSelection();
        co_await DownloadUpdateAssets();
        UpdateUtility::SetMonitorInfo(9);
        SetProgress(ProgressType::Downloading, 1);
        log("end");
        break;
    }
}

Ref<Routine> LaunchUpdate::ShowError()
{
    const std::string name(NameOf(m_ErrorCode));
    UpdateUtility::ShowTextTip(Format(UpdateConst::GetLanguage(1201), name));
    XLogger::ReportException("更新检查异常", name, m_ErrorStr);
    co_await UpdateUtility::Ask(Format(UpdateConst::GetLanguage(11306), name + "\n" + m_ErrorStr), 11305);
}

void LaunchUpdate::ClearError()
{
    m_ErrorCode = ErrorCode::None;
    m_ErrorStr.clear();
}

void LaunchUpdate::SetError(HotUpdateErrorCode code, std::string text)
{
    m_ErrorCode = code;
    m_ErrorStr = std::move(text);
    if (!m_ErrorStr.empty())
        XLogger::ERROR(m_ErrorStr);
}

void LaunchUpdate::SetProgress(ProgressType t, float v, const std::string& desc, float time)
{
    DefaultLoaderGUI::SetProgress(v, t == ProgressType::Checkup ? c_checkupTime : time);
    if (!desc.empty())
        DefaultLoaderGUI::SetContenText(desc);
}
