#include "client/launch/UpdateUtility.h"

#include "client/assets/XWebFileClient.h"
#include "client/core/GameSdkData.h"
#include "client/core/LocalCacheUtility.h"
#include "client/core/PlayerNotice.h"
#include "client/core/ScriptJson.h"
#include "client/core/StringUtils.h"
#include "client/core/UpdateConst.h"
#include "client/core/WebSCRequest.h"
#include "client/core/XConfig.h"
#include "client/core/XUtility.h"
#include "client/gui/messages/SystemTipGUI.h"
#include "client/launch/DefaultAlertGUI.h"
#include "client/launch/DefaultLoaderGUI.h"
#include "client/platform/GameSdkProxy.h"
#include "engine/assets/Bundle.h"
#include "engine/assets/JsonRecord.h"
#include "engine/assets/TextAsset.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/device/Mobile.h"
#include "engine/io/Files.h"
#include "engine/io/Json.h"
#include "engine/io/OrThrow.h"
#include "engine/io/Text.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"

#include <nlohmann/json.hpp>

namespace
{
constexpr const char* MONITOR_KEY = "MONITOR_KEY"; ///< preference: the step with the number after it was told
constexpr std::int32_t c_maxRepeats = 4;           ///< of a request whose server cannot be reached or is busy
constexpr double c_firstPause = 0.5, c_maxPause = 2; ///< seconds between them
constexpr double c_unaskedPause = 5; ///< seconds between attempts that nobody can be asked about

std::string PlayerId()
{
    if (GameSdkData::IsPfState(GameSdkData::PfGameState::QQ))
        return GameSdkData::GetGameValue(GameSdkData::PfGameState::QQ, "openid").value_or("");
    return GameSdkProxy::instance()->sdk.GetUID().value_or("");
}

void ReadMonitorReply(std::int32_t id, const std::string& reply)
{
    const Result<nlohmann::json> json = ParseJson(reply);
    const bool hasCode = json && json->is_object() && json->contains("code");
    const std::string code = hasCode ? TextOf((*json)["code"]) : "0";
    if (code == "1000")
        Log::Info("转换率打点请求PHP success!" + std::to_string(id));
    else
        Log::Info("转换率打点请求PHP返回: 结果失败！" + code);
}
} // namespace

Ref<XVersionFile> UpdateUtility::DeVersion(const std::string& data)
{
    return OrThrow(FromJson<XVersionFile>(data));
}

Ref<XAssetsFiles> UpdateUtility::DeFileList(const std::string& data)
{
    // Some other JSON would read as a list without files, and everything here as outdated.
    if (data.find("\"p_AllFiles\"") == std::string::npos)
        throw std::runtime_error("This is no file list");
    return OrThrow(FromJson<XAssetsFiles>(data));
}

std::string UpdateUtility::ReadAssetList(Bundle* bundle)
{
    if (!bundle)
        return {};
    std::string text;
    if (!bundle->names().empty())
        if (const TextAsset* list = bundle->Load<TextAsset>(bundle->names()[0]))
            text = list->text();
    bundle->Unload(true);
    return text;
}

Ref<Routine> UpdateUtility::ReadAssetListAsync(Ref<Bundle> bundle, Action<std::string> onRead)
{
    if (!bundle)
        co_return;
    std::string text;
    if (!bundle->names().empty())
    {
        const Ref<AssetRequest> reading = bundle->LoadAsync(bundle->names()[0], ClassOf<TextAsset>());
        co_await reading;
        if (const auto* list = static_cast<const TextAsset*>(reading->asset()))
            text = list->text();
    }
    bundle->Unload(true);
    onRead(std::move(text));
    co_await NextFrame();
}

std::string UpdateUtility::Excerpt(const std::string& text)
{
    return VIrad::Utils::StringUtils::GetSubString(text, 200, true);
}

std::string UpdateUtility::GetVersionStrInfo(const XVersionFile& version)
{
    return Format("Dev:{0}|{1} Art:{2}|{3} files:{4} manifest:{5}", version.p_DevVersion.svnVer,
                  version.p_DevVersion.buildDate, version.p_ArtVersion.svnVer, version.p_ArtVersion.buildDate,
                  version.p_files_md5, version.p_manifest_md5);
}

std::string UpdateUtility::GetUIVersionInfo(const XVersionFile* local, const XVersionFile* server)
{
    const std::string& program = Device::facts.applicationVersion;
    // The local revision, and the server's in green when it is another one.
    const auto revisions = [=](const XVersionFile::VersionStruct XVersionFile::*part)
    {
        if (!local)
            return std::string();
        const std::string& here = (local->*part).svnVer;
        const std::string& there = server ? (server->*part).svnVer : here;
        return "." + here + (there == here ? "" : Format("<color=#00ff00>.{0}</color>", there));
    };
    std::string text = "资源:" + program + revisions(&XVersionFile::p_ArtVersion) + " 程序:" + program +
                       revisions(&XVersionFile::p_DevVersion);

    const XConfig* config = XConfig::s_DefaultConfig;
    if (config && !config->m_GetUrlByPHP && !config->m_TestDownloadUrls.empty())
    {
        const std::string& address = config->m_TestDownloadUrls[0];
        const std::size_t at = address.find("vq2_");
        const bool hasTag = at != std::string::npos && at > 0;
        text += Format("\t   版本:{0}版本", hasTag ? address.substr(at, 6) : "");
    }
    return text;
}

void UpdateUtility::SetUIVersionInfo(const XVersionFile* local, const XVersionFile* server)
{
    DefaultLoaderGUI::SetVerText(GetUIVersionInfo(local, server));
}

static Ref<Routine> QuitAfter(std::string content, std::string button)
{
    const Ref<DefaultAlertGUI> alert =
        DefaultAlertGUI::Open({}, content, button, {}, DefaultAlertGUI::ButtonOpt::Sure);
    auto answered = std::make_shared<bool>(false);
    const Action<std::int32_t> quit = [answered](std::int32_t)
    {
        if (!std::exchange(*answered, true))
            Application::Quit();
    };
    alert->onClick.Add(quit);
    while (alert && alert->isOpen && !*answered)
        co_await NextFrame();
    if (alert)
        alert->onClick.Remove(quit);
}

static Ref<Routine> Tell(std::string content, std::int32_t sureId)
{
    const Ref<DefaultAlertGUI> alert = DefaultAlertGUI::Open({}, content, UpdateConst::GetLanguage(sureId),
                                                             {}, DefaultAlertGUI::ButtonOpt::Sure);
    while (alert && alert->isOpen)
        co_await NextFrame();
}

static const AtStart s_tellsPlayers = []
{
    PlayerNotice::Tell = &Tell;
    PlayerNotice::QuitAfter = &QuitAfter;
    PlayerNotice::WaitForNetwork = &UpdateUtility::WaitForNetwork;
    PlayerNotice::CloseApplication = &UpdateUtility::CloseApplication;
};

void UpdateUtility::ShowTextTip(const std::string& text, bool fore)
{
    SystemTipGUI::ShowTip(text, fore);
}

Ref<Routine> UpdateUtility::Fetch(Ref<WebRequest> request, Action<float> onProgress, bool isPatient)
{
    double pause = c_firstPause;
    for (std::int32_t repeats = isPatient ? c_maxRepeats : 0;; --repeats)
    {
        request->Send();
        double elapsed = 0;
        while (!request->isDone())
        {
            onProgress.Raise(request->progress());
            elapsed += std::min(Clock::unscaledDeltaTime(), 1.0); // the game may have been away
            if (elapsed > XWebFileClient::TIME_OUT_VALUE)
                request->Abort();
            co_await NextFrame();
        }
        if (repeats <= 0 || !request->isWorthRepeating())
            co_return;
        co_await Seconds(std::exchange(pause, std::min(2 * pause, c_maxPause)));
    }
}

void UpdateUtility::SetMonitorInfo(std::int32_t id)
{
    const XConfig* config = XConfig::s_DefaultConfig;
    const std::string key = MONITOR_KEY + std::to_string(id);
    if (!config || !config->m_IsGameMonitor || LocalCacheUtility::HasKey(key))
        return;
    LocalCacheUtility::SaveInt(key, 1);
    LocalCacheUtility::SaveAll(); // a start that is killed has told it too

    const nlohmann::json parameters = {{"type", id},
                                       {"mac", Device::uniqueId()},
                                       {"channel_id", config->m_ResourceCode.value_or("")},
                                       {"user_id", PlayerId()},
                                       {"device_model", Device::facts.deviceModel}};
    Log::Info("转换率打点请求PHP start!" + std::to_string(id));
    WebSCRequest::NGet(
        parameters, "client", "step_record", [id](std::string reply) { ReadMonitorReply(id, reply); },
        [](ErrorType, WebRequest* request) { Log::Error(request->error()); });
}

Ref<Routine> UpdateUtility::Ask(std::string content, std::int32_t sureId)
{
    const std::string sure = UpdateConst::GetLanguage(sureId);
    for (;;)
    {
        const Ref<DefaultAlertGUI> alert =
            DefaultAlertGUI::Open({}, content, sure, {}, DefaultAlertGUI::ButtonOpt::Sure);
        if (!alert->isOpen) // its view is missing
        {
            co_await Seconds(c_unaskedPause);
            co_return;
        }
        while (alert && alert->isOpen)
            co_await NextFrame();
        // Without an answer, someone else had used the same box meanwhile.
        if (!alert || alert->btnResult != DefaultAlertGUI::ButtonOpt::None)
            co_return;
    }
}

Ref<Routine> UpdateUtility::WaitForNetwork()
{
    if (XUtility::IsNetworkValid())
        co_return;
    // A wait that is stopped takes its alert with it.
    struct Alert
    {
        ~Alert()
        {
            if (box)
                DefaultAlertGUI::Close();
        }
        const Ref<DefaultAlertGUI> box;
    };
    const Alert alert{
        DefaultAlertGUI::Open({}, UpdateConst::GetLanguage(11302), {}, {}, DefaultAlertGUI::ButtonOpt::None)};
    while (!XUtility::IsNetworkValid())
        co_await NextFrame();
}

void UpdateUtility::DeleteDirectory(const std::string& path)
{
    const auto deleteIt = [&]
    {
        const Files::Privilege own;
        return Files::DeleteTree(path);
    };
    if (const Result<void> deleted = deleteIt(); !deleted)
        Log::Exception(std::runtime_error(deleted.error()));
}

Ref<Routine> UpdateUtility::CloseApplication()
{
    co_await Ask(UpdateConst::GetLanguage(13012), 11206);
    Quit();
}

void UpdateUtility::Quit()
{
    if (Device::facts.platform != Platform::Android)
        return Application::Quit();
    Mobile::currentActivity().Call("finish");
    const Mobile process("android.os.Process");
    process.Call("killProcess", process.Call<std::int32_t>("myPid"));
}
