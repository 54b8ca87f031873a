// The launcher's question to the web back end: which content servers to use, and how this build is set up.

#include "client/assets/AssetDefine.h"
#include "client/core/PlugManager.h"
#include "client/core/ReplyText.h"
#include "client/core/ScriptJson.h"
#include "client/core/WebSCRequest.h"
#include "client/core/XConfig.h"
#include "client/core/XLogger.h"
#include "client/launch/Launcher.h"
#include "client/launch/UpdateConst.h"
#include "client/launch/UpdateUtility.h"
#include "client/platform/GameSdkProxy.h"
#include "engine/device/Device.h"
#include "engine/io/Json.h"

#include <nlohmann/json.hpp>

using AssetManagement::AssetDefine;
using nlohmann::json;

namespace
{
constexpr std::int32_t c_timeLimit = 3000; ///< milliseconds

std::string ChannelId(const XConfig& config)
{
    constexpr const char* c_usual = "100100";
    if (config.m_ResourceCode)
        return *config.m_ResourceCode;
    return config.m_SDKPattern ? GameSdkProxy::instance()->GetGameChannelID().value_or("") : c_usual;
}

json VersionQuery(const XConfig& config)
{
    const Platform platform = Device::facts.platform;
    json query = {{"app_ver", Device::facts.applicationVersion},
                  {"code_ver", config.m_CodeVer},
                  {"img_sub", "1"},
                  {"os_code", platform == Platform::Android  ? "2"
                              : platform == Platform::IPhone ? "1"
                                                             : "3"},
                  {"channel_id", ChannelId(config)}};
    if (GameSdkData::IsPfState(GameSdkData::PfGameState::QQ))
        for (const char* key : {"openid", "openkey", "pf"})
            query[key] = GameSdkData::GetQQGameValue(key).value_or("");
    return query;
}

/// A field's text; empty for a missing one.
std::string TextIn(const json& table, const char* key)
{
    auto field = table.find(key);
    return field == table.end() ? std::string() : TextOf(*field);
}
} // namespace

Ref<Routine> Launcher::DoGetPHP()
{
    co_await UpdateUtility::WaitForNetwork();
    const Ref<XConfig> config = XConfig::s_DefaultConfig;
    if (config->m_SDKPattern && !config->m_NewSDKVerify)
        co_await NextFrame();
    if (!config->m_NewSDKVerify)
        PlugManager::Instance()->InitBugly();
    WebSCRequest::NGet(VersionQuery(*config), "client", "get_version", {this, &Launcher::OnVersionReply},
                       {this, &Launcher::OnVersionFailure}, c_timeLimit);
}

void Launcher::OnVersionReply(std::string reply)
{
    XLogger::INFO("php返回  get_version " + reply);
    const Result<json> table = ParseJson(reply);
    if (table && table->is_object() && TakeVersion(*table, reply))
    {
        getReaptNum = 0;
        StartCheckUpdate();
        return;
    }
    const std::string code = table && table->is_object() ? TextIn(*table, "code") : std::string();
    XLogger::INFO("PHP get_version 失败 code " + (code.empty() ? "0" : code) + "立即重试!");
    GetPHPFaild();
}

bool Launcher::TakeVersion(const json& reply, const std::string& text)
{
    auto data = reply.find("data");
    if (TextIn(reply, "code") != "1000" || data == reply.end() || !data->is_object())
        return false;
    const std::string main = DecodeAddress(TextIn(*data, "res_url")),
                      spare = DecodeAddress(TextIn(*data, "res_url2"));
    if (main.empty())
        return false;
    GameSdkData::versionStr = text;
    GameSdkData::SetVersionData(std::make_shared<const json>(*data));
    forceUpdate = TextIn(*data, "force") == "1";
    XLogger::INFO("php成功返回地址：" + main + spare);

    const XConfig& config = *XConfig::s_DefaultConfig;
    if (Device::facts.applicationVersion != "99.99.99" && !config.m_UseTestUrl)
        AssetDefine::RemoteDownloadUrl = main;
    else if (!config.m_TestDownloadUrls.empty())
        AssetDefine::RemoteDownloadUrl = config.m_TestDownloadUrls[0];
    AssetDefine::RemoteSpareUrls = {spare.empty() ? main : spare};
    return true;
}

void Launcher::OnVersionFailure(ErrorType, WebRequest* request)
{
    XLogger::INFO("PHP get_version 连接失败立即重试! " + request->error());
    GetPHPFaild();
}

void Launcher::GetPHPFaild()
{
    ++getReaptNum;
    StartRoutine(getReaptNum < 2 ? NextFrameCall() : ShowAlert());
}

Ref<Routine> Launcher::NextFrameCall()
{
    co_await Seconds(3);
    StartRoutine(DoGetPHP());
}

Ref<Routine> Launcher::ShowAlert()
{
    const std::string question = UpdateConst::GetLanguage(11307);
    co_await UpdateUtility::Ask(question, 11305);
    StartRoutine(DoGetPHP());
}
