// The launcher's question to the web back end: which content servers to use, and how this build is set up.

#include "client/core/AssetDefine.h"
#include "client/core/PlugManager.h"
#include "client/core/ReplyText.h"
#include "client/core/ScriptJson.h"
#include "client/core/UpdateConst.h"
#include "client/core/XConfig.h"
#include "client/core/XLogger.h"
#include "client/launch/Launcher.h"
#include "client/launch/UpdateUtility.h"
#include "client/launch/VersionQuery.h"
#include "client/platform/GameSdkProxy.h"
#include "engine/device/Device.h"

#include <nlohmann/json.hpp>

using AssetManagement::AssetDefine;
using nlohmann::json;

namespace
{
std::string ChannelId(const XConfig& config)
{
    constexpr const char* c_usual = "100100";
    if (config.m_ResourceCode)
        return *config.m_ResourceCode;
    const bool asksSdk = config.m_SDKPattern && ChannelSdk::isThere();
    return asksSdk ? GameSdkProxy::instance()->sdk.GetGameChannelID().value_or("") : c_usual;
}

json Query(const XConfig& config)
{
    json query = VersionQuery::Describe(config, ChannelId(config));
    if (GameSdkData::IsPfState(GameSdkData::PfGameState::QQ))
        for (const char* key : {"openid", "openkey", "pf"})
            query[key] = GameSdkData::GetGameValue(GameSdkData::PfGameState::QQ, key).value_or("");
    return query;
}

/// A field's text; empty for a missing one.
std::string TextIn(const json& table, const char* key)
{
    auto field = table.find(key);
    return field == table.end() ? std::string() : TextOf(*field);
}
} // namespace

void Launcher::GetUrlByPHP()
{
    StartRoutine(DoGetPHP());
}

Ref<Routine> Launcher::DoGetPHP()
{
    co_await UpdateUtility::WaitForNetwork();
    const Ref<XConfig> config = XConfig::s_DefaultConfig;
    if (config->m_SDKPattern && !config->m_NewSDKVerify)
        co_await NextFrame();
    if (!config->m_NewSDKVerify)
        PlugManager::Instance()->InitBugly();
    const Ref<Launcher> self(this);
    VersionQuery::Send(
        Query(*config), [self](const json& data) { return !self || self->TakeVersion(data); },
        [self]
        {
            if (self)
                self->GetPHPFaild();
        });
}

bool Launcher::TakeVersion(const json& data)
{
    const std::string main = DecodeAddress(TextIn(data, "res_url")),
                      spare = DecodeAddress(TextIn(data, "res_url2"));
    const XConfig& config = *XConfig::s_DefaultConfig;
    const bool isTestBuild = Device::facts.applicationVersion == "99.99.99" || config.m_UseTestUrl;
    if (main.empty() && !isTestBuild)
        return false;
    forceUpdate = TextIn(data, "force") == "1";
    XLogger::INFO("php成功返回地址：" + main + spare);

    if (!isTestBuild)
        AssetDefine::RemoteDownloadUrl = main;
    else if (!config.m_TestDownloadUrls.empty())
        AssetDefine::RemoteDownloadUrl = config.m_TestDownloadUrls[0];
    AssetDefine::RemoteSpareUrls = {spare.empty() ? main : spare};
    getReaptNum = 0;
    StartCheckUpdate();
    return true;
}

void Launcher::GetPHPFaild()
{
    ++getReaptNum;
    StartRoutine(getReaptNum < 2 ? NextFrameCall() : ShowAlert());
}

Ref<Routine> Launcher::NextFrameCall()
{
    co_await Seconds(3);
    GetUrlByPHP();
}

Ref<Routine> Launcher::ShowAlert()
{
    const std::string question = UpdateConst::GetLanguage(11307);
    co_await UpdateUtility::Ask(question, 11305);
    GetUrlByPHP();
}
