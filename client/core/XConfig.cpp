#include "client/core/XConfig.h"

#include "client/core/AssetDefine.h"
#include "client/core/ClientSettings.h"
#include "client/core/GameSdkData.h"
#include "client/core/XFileUtility.h"
#include "client/core/XWebUtility.h"
#include "engine/assets/JsonRecord.h"
#include "engine/assets/WebRequest.h"
#include "engine/device/Device.h"
#include "engine/io/Files.h"
#include "engine/io/OrThrow.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using AssetManagement::AssetDefine;

REGISTER(XConfig, Counted)
{
    c.Constructor<>();
    c.Field<&XConfig::isEditorModel>("isEditorModel");
    c.Field<&XConfig::useOldFightModel>("useOldFightModel");

    // The file knows a value by its field, scripts by its property.
    auto both = [&]<auto Member>(std::string_view field, std::string_view property)
    {
        c.Field<Member>(field, Marks::Content);
        c.Field<Member>(property, Marks::Read);
    };
#define CONFIG(member, property) both.operator()<&XConfig::member>(#member, property)
    c.Field<&XConfig::m_CenterUrl>("m_CenterUrl", Marks::Content);
    CONFIG(m_CenterUrlTest, "centerUrlTest");
    CONFIG(m_CodeVer, "codeVer");
    CONFIG(m_TestDownloadUrls, "testDownloadUrls");
    CONFIG(m_VerifyAppUrl, "verifyAppUrl");
    CONFIG(m_MonitorAppUrl, "monitorAppUrl");
    CONFIG(m_ChannelName, "channelName");
    CONFIG(m_ChannelId, "channelId");
    CONFIG(m_XXGameId, "xxgameId");
    CONFIG(m_ResourceCode, "resourceCode");
    CONFIG(m_startScreenImgs, "startScreenImgs");
    CONFIG(m_startLoadImgs, "startLoadImgs");
    CONFIG(m_IsDllUpdate, "isDllUpdate");
    CONFIG(m_UploadUrl, "uploadUrl");
    CONFIG(m_InitDownloadTag, "initDownloadTag");
    CONFIG(m_DownloadSizeFactor, "downloadSizeFactor");
    CONFIG(m_BackgroundDownload, "backgroundDownload");
    CONFIG(m_SDKPattern, "isSDKPattern");
    CONFIG(m_NewSDKVerify, "NewSDKVerify");
    CONFIG(m_GetUrlByPHP, "isGetUrlByPHP");
    CONFIG(m_BuglyAppIDs, "buglyAppIDs");
    CONFIG(m_usePAD, "usePAD");
    CONFIG(m_NoPcStrup, "noPcStrup");
    CONFIG(m_IsGameMonitor, "isGameMonitor");
    CONFIG(m_NoXProfilerUsed, "noXProfilerUsed");
    CONFIG(m_UseTestUrl, "useTestUrl");
    CONFIG(m_Extension, "extension");
    CONFIG(m_EntryMode, "entryMode");
    CONFIG(m_luaAssetBundleName, "LuaAssetBundleName");
    CONFIG(m_loadbackgroundName, "LoadbackgroundName");
    CONFIG(m_imgloadName, "ImgloadName");
#undef CONFIG

    c.Property<&XConfig::centerUrl>("centerUrl");
    c.Static<&XConfig::s_DefaultConfig>("defaultConfig", Marks::Read);
    c.Operation<&XConfig::ReadConfigAtFile>("ReadConfigAtFile");
    c.Operation<&XConfig::ReadConfigAtUrl>("ReadConfigAtUrl");
    c.Operation<&XConfig::ReadConfig>("ReadConfig");
    c.Operation<&XConfig::CreateConfig>("CreateConfig");
}

std::string XConfig::c_Path()
{
    return AssetDefine::streamingAssetsPath() + "/default.xcfg";
}

const XConfig& XConfig::Get()
{
    if (!s_DefaultConfig)
        throw std::runtime_error("The configuration is not read yet");
    return *s_DefaultConfig;
}

const std::string& XConfig::centerUrl() const
{
    return GameSdkData::IsIosVerify() ? m_VerifyAppUrl : m_CenterUrl;
}

void XConfig::Install()
{
    // An empty list keeps the address that is in force.
    if (!m_TestDownloadUrls.empty())
        AssetDefine::RemoteDownloadUrl = m_TestDownloadUrls[0];
    s_DefaultConfig = this;
}

namespace
{
/// The services are those of the configured base or, as long as nothing else is set, the deployment's own.
void SetServices(const std::string& configured)
{
    const ClientSettings& settings = ClientSettings::Get();
    auto set = [&](std::string& address, const std::string& own, const char* path)
    {
        if (!configured.empty() || address.empty())
            address = (configured.empty() ? own : configured) + path;
    };
    set(XWebUtility::s_UploadImageUrl, settings.imageService, "/kq_api/");
    set(XWebUtility::s_UploadVoiceUrl, settings.voiceService, "/kq_voice/upVoice.php");
    set(XWebUtility::s_DownloadVoiceUrl, settings.voiceService, "/kq_voice/downVoice.php");
}
} // namespace

Ref<XConfig> XConfig::ReadConfigAtFile()
{
    if (s_DefaultConfig)
        return s_DefaultConfig;
    const std::string path = c_Path();
    // What lies inside a mobile package is no file of its own.
    if (Device::facts.platform != Platform::Android && !Files::Exists(path))
    {
        Log::Warning(Format("XConfig::ReadConfig() file not exists path={0}", path));
        return nullptr;
    }
    Result<std::string> text = XFileUtility::ReadPackage(path);
    if (!text)
    {
        Log::Warning(Format("XConfig::ReadConfig()  www error={0}", text.error()));
        return nullptr;
    }
    Result<Ref<XConfig>> config = FromJson<XConfig>(*text);
    if (!config)
    {
        Log::Warning(Format("XConfig::ReadConfig() {0}: {1}", path, config.error()));
        return nullptr;
    }
    (*config)->Install();
    SetServices((*config)->m_UploadUrl);
    return s_DefaultConfig;
}

Ref<Routine> XConfig::ReadConfigAtUrl()
{
    std::string address = c_Path();
    if (!address.starts_with('/')) // a local file has no copies on its way that could be stale
        address += "?v=" + Device::facts.buildId;
    Ref<WebRequest> request = WebRequest::Get(address)->Send();
    co_await request;
    Result<Ref<XConfig>> config =
        request->error().empty() ? FromJson<XConfig>(request->text()) : Failure{request->error()};
    if (config)
        (*config)->Install();
    else
        Log::Warning(Format("XConfig::ReadConfigAtUrl() {0}", config.error()));
}

Ref<XConfig> XConfig::ReadConfig(const std::string& data)
{
    return OrThrow(FromJson<XConfig>(OrThrow(Files::ReadText(data))));
}

void XConfig::CreateConfig(const XConfig* cfg)
{
    if (!cfg)
        throw std::invalid_argument("XConfig::CreateConfig() needs a configuration");
    OrThrow(Files::Write(c_Path(), ToJson(*cfg, true)));
}
