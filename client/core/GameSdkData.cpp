/*
 * Holds the platform that the client runs on, the launch arguments of each platform and the data
 * sent by the web back end, and registers them for scripts. SetVersionData copies fields of the
 * received table into statics, which keep their defaults until then; simple getters return these
 * statics. SetGameInfo stores launch arguments and makes their platform the current one.
 * GetGameValue reads the arguments of the platform it is given, which need not be the current one.
 */
#include "client/core/GameSdkData.h"

#include "client/core/PcPlatforms.h"
#include "client/core/ScriptJson.h"
#include "client/core/XConfig.h"
#include "engine/objects/Register.h"

#include <nlohmann/json.hpp>

using Platform = GameSdkData::PfGameState;
using Text = GameSdkData::Text;

REGISTER_ENUM(GameSdkData::PfGameState)
{
    c.Value("None", Platform::None);
    c.Value("WxMini", Platform::WxMini);
    c.Value("QQ", Platform::QQ);
    c.Value("QZWebGL", Platform::QZWebGL);
    c.Value("CJ360", Platform::CJ360);
    c.Value("QZFlash", Platform::QZFlash);
    c.Value("Steam", Platform::Steam);
    c.Value("QZXunleiGame", Platform::QZXunleiGame);
    c.Value("QZPC", Platform::QZPC);
    c.Value("QZYY", Platform::QZYY);
}

namespace
{
std::string AsJson(const GameSdkData::Arguments& arguments)
{
    // No arguments give an empty string rather than "{}". The replace handler matters because dump
    // throws on invalid UTF-8 by default, and launch arguments can hold arbitrary bytes; with it,
    // bad bytes become replacement characters.
    return arguments.empty()
               ? ""
               : nlohmann::json(arguments).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}

template <std::size_t I>
void AddPlatform(ClassBuilder<GameSdkData>& c)
{
    // The index is a template parameter because the accessors below are lambdas passed as template
    // arguments. Those cannot capture, so they have to find their table entry at compile time.
    constexpr const PcPlatform& platform = c_pcPlatforms[I];
    c.Property < []() -> auto&
    {
        return GameSdkData::arguments(c_pcPlatforms[I].state);
    }
    , [](GameSdkData::Arguments started)
    { GameSdkData::arguments(c_pcPlatforms[I].state) = std::move(started); } > (platform.arguments);
    c.Operation<[](GameSdkData::Arguments started)
                { GameSdkData::SetGameInfo(c_pcPlatforms[I].state, std::move(started)); }>(platform.set);
    c.Operation<[](const std::string& key)
                { return GameSdkData::GetGameValue(c_pcPlatforms[I].state, key); }>(platform.get);
    // An entry without a name for the JSON form gets no such property.
    if constexpr (platform.json != nullptr)
        c.Property<[] { return AsJson(GameSdkData::arguments(c_pcPlatforms[I].state)); }>(platform.json);
}

template <std::size_t... I>
void AddPlatforms(ClassBuilder<GameSdkData>& c, std::index_sequence<I...>)
{
    (AddPlatform<I>(c), ...);
}
} // namespace

REGISTER(GameSdkData)
{
// The registered name is the member's own name, so renaming a member also renames it for scripts.
#define STATIC(name) c.Static<&GameSdkData::name>(#name)
    STATIC(platform);
    STATIC(loginApi);
    STATIC(htPlatform);
    STATIC(hx);
    STATIC(VerifyApp);
    STATIC(SDKInitOk);
    STATIC(versionStr);
    STATIC(phpLoginStr);
    STATIC(sdkLoginStr);
    STATIC(sdkDeviceStr);
    STATIC(loginType);
    STATIC(restartParams);
    STATIC(versionData);
    STATIC(customerInfo);
    STATIC(zfinfo);
    STATIC(CanCharge);
    STATIC(sdCardPermission);
    STATIC(isLuaLogin);
    STATIC(PfState);
    STATIC(isMiniGame);
    STATIC(cj360NativeObject);
    STATIC(qzXunleiIntPtr);
#undef STATIC
#define OPERATION(name) c.Operation<&GameSdkData::name>(#name)
    OPERATION(SetVersionData);
    OPERATION(GetVersionData);
    OPERATION(GetCustomerInfo);
    OPERATION(GetZfinfo);
    OPERATION(GetLoginPlatform);
    OPERATION(GetLoginApi);
    OPERATION(GetPlatform);
    OPERATION(IsIosVerify);
    OPERATION(IsAndoridVerify);
    OPERATION(IsAndoridHX);
    OPERATION(IsAndoridLoginType);
    OPERATION(IsSdkInitEnd);
    OPERATION(GetIp);
    OPERATION(IsIntPfState);
    OPERATION(IsPfState);
#undef OPERATION
    // The count comes from the table, so each entry in c_pcPlatforms gets its accessors without a
    // change here.
    AddPlatforms(c, std::make_index_sequence<std::size(c_pcPlatforms)>());
}

/// Indexed by platform.
static State<std::array<GameSdkData::Arguments, std::size_t(Platform::QZYY) + 1>> s_arguments;

void GameSdkData::SetVersionData(LuaTable table)
{
    // The table has to be stored first, because the helper below reads from versionData and not
    // from the parameter.
    versionData = std::move(table);
    // A missing key becomes an empty string, so the text fields set below are not null after this
    // call.
    auto text = [](const char* key) { return TextAt(versionData, key).value_or(""); };
    platform = text("platform");
    htPlatform = text("ht_platform");
    // Any text other than "0" switches this on, while a missing or empty value leaves it off.
    // CanCharge below is stricter: it needs exactly "0", so a missing close_trade means false.
    VerifyApp = !text("verify_app").empty() && text("verify_app") != "0";
    CanCharge = text("close_trade") == "0";
    loginApi = text("login_api");
    hx = text("hx");
    loginType = text("login_type");
}

LuaTable GameSdkData::GetCustomerInfo()
{
    // The part is fetched on first use and then kept in customerInfo. Without version data the
    // result is a null table. GetZfinfo works in the same way.
    if (versionData && !customerInfo)
        customerInfo = versionData.Get<LuaTable>("customerInfo");
    return versionData ? customerInfo : LuaTable();
}

LuaTable GameSdkData::GetZfinfo()
{
    if (versionData && !zfinfo)
        zfinfo = versionData.Get<LuaTable>("zfinfo");
    return versionData ? zfinfo : LuaTable();
}

Text GameSdkData::GetLoginPlatform()
{
    // Null and empty text are treated alike: both fall back to the plain platform name.
    return htPlatform.value_or("").empty() ? platform : htPlatform;
}

Text GameSdkData::GetPlatform()
{
    // Until the version data has arrived, the built-in default of platform is not returned. The
    // channel name of the default configuration stands in, or null if there is no configuration.
    if (versionData)
        return platform;
    return XConfig::s_DefaultConfig ? Text(XConfig::s_DefaultConfig->m_ChannelName) : Text();
}

std::string GameSdkData::GetIp()
{
    return TextAt(versionData, "ip").value_or("127.1.1.0");
}

GameSdkData::Arguments& GameSdkData::arguments(Platform platform)
{
    // The array ends at QZYY, so a platform added after that needs a larger array. A value outside
    // it makes at() throw.
    return s_arguments.at(static_cast<std::size_t>(platform));
}

void GameSdkData::SetGameInfo(Platform platform, Arguments started)
{
    // Comes before the change of PfState, so an invalid platform throws here and leaves the
    // current one as it was.
    arguments(platform) = std::move(started);
    PfState = platform;
}

Text GameSdkData::GetGameValue(Platform platform, const std::string& key)
{
    const Arguments& known = arguments(platform);
    if (auto found = known.find(key); found != known.end())
        return found->second;
    // What a missing key gives depends on the platform: null where its table entry says so,
    // otherwise an empty string. A platform with no entry in the table also gives an empty string.
    const PcPlatform* found = std::ranges::find(c_pcPlatforms, platform, &PcPlatform::state);
    return found != std::end(c_pcPlatforms) && found->isNoneWhenMissing ? Text() : Text("");
}
