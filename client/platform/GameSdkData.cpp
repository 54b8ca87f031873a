/*
 * Keeps what the client and its scripts share about the platform and the login: the version table,
 * the fields derived from it and the arguments that PC platforms were started with. SetVersionData
 * stores the table and refills the derived fields, while the nested customer tables are converted
 * only when asked for. The setters of game info go through Keep, which also makes their platform
 * the current one, and their getters look values up through Find. All of this is static state,
 * which Reset returns to its starting values.
 */
#include "client/platform/GameSdkData.h"

#include "client/core/ScriptJson.h"
#include "client/core/XConfig.h"
#include "engine/objects/Register.h"

#include <nlohmann/json.hpp>

using State = GameSdkData::PfGameState;
using Text = GameSdkData::Text;

REGISTER_ENUM(GameSdkData::PfGameState)
{
    c.Value("None", State::None);
    c.Value("WxMini", State::WxMini);
    c.Value("QQ", State::QQ);
    c.Value("QZWebGL", State::QZWebGL);
    c.Value("CJ360", State::CJ360);
    c.Value("QZFlash", State::QZFlash);
    c.Value("Steam", State::Steam);
    c.Value("QZXunleiGame", State::QZXunleiGame);
    c.Value("QZPC", State::QZPC);
    c.Value("QZYY", State::QZYY);
}

REGISTER(GameSdkData)
{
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
    STATIC(qqgameStr);
    STATIC(cj360GameStr);
    STATIC(loginType);
    STATIC(restartParams);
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
    // Scripts see the version table as one of their own.
    c.Property<[] { return versionData ? ToLuaTable(*versionData) : LuaTable(); }>("versionData");
    c.Operation<[](const LuaTable& table) {
        // Goes through SetVersionData rather than a plain assignment, so that the fields derived
        // from the table change with it.
        SetVersionData(std::make_shared<nlohmann::json>(FromLuaTable(table)));
    }>("SetVersionData");
    c.Operation<[] { return versionData ? ToLuaTable(*versionData) : LuaTable(); }>("GetVersionData");
#define OPERATION(name) c.Operation<&GameSdkData::name>(#name)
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
    OPERATION(SetQQGameInfo);
    OPERATION(GetQQGameValue);
    OPERATION(SetCj360GameInfo);
    OPERATION(GetCj360GameValue);
    OPERATION(SetQzFlashGameInfo);
    OPERATION(GetQzFlashGameValue);
    OPERATION(SetSteamGameInfo);
    OPERATION(GetSteamGameValue);
    OPERATION(SetQZXunleiGameInfo);
    OPERATION(GetQZXunleiGameValue);
    OPERATION(SetQZPCGameInfo);
    OPERATION(GetQZPCGameValue);
    OPERATION(SetQZYYGameInfo);
    OPERATION(GetQZYYGameValue);
#undef OPERATION
}

namespace
{
/// Arguments that a PC platform started the client with; none until its launcher has run.
std::map<State, GameSdkData::Arguments> s_arguments;

// Gives no text both for a platform that was never kept and for an unknown key; an argument that
// is present but empty comes back as empty text. Using find keeps a lookup from adding entries.
Text Find(State state, const std::string& key)
{
    auto given = s_arguments.find(state);
    if (given == s_arguments.end())
        return std::nullopt;
    auto value = given->second.find(key);
    return value == given->second.end() ? Text() : Text(value->second);
}

// Replaces earlier arguments of the same platform and leaves those of others. After calls for QQ
// and then Steam, both can still be read, but PfState is Steam.
void Keep(State state, GameSdkData::Arguments arguments)
{
    s_arguments[state] = std::move(arguments);
    GameSdkData::PfState = state;
}

std::string AsJson(const GameSdkData::Arguments& arguments) { return nlohmann::json(arguments).dump(); }

/// The text of a member, a number's digits included; none when it is missing.
Text Member(const nlohmann::json& table, const char* key)
{
    // A JSON null counts as missing. On a value that is no object, find gives end(), so that is
    // missing as well.
    auto found = table.find(key);
    return found == table.end() || found->is_null() ? Text() : Text(TextOf(*found));
}

LuaTable Nested(const char* key)
{
    if (!GameSdkData::versionData)
        return {};
    auto found = GameSdkData::versionData->find(key);
    // Objects and arrays both pass. A plain value such as 5 under the key gives an empty LuaTable,
    // just like a missing one.
    bool isTable = found != GameSdkData::versionData->end() && found->is_structured();
    return isTable ? ToLuaTable(*found) : LuaTable();
}
} // namespace

// Reset repeats these starting values by hand, so a change here has to be made there too.
Text GameSdkData::platform = "lomira1";
Text GameSdkData::loginApi = "lomira";
Text GameSdkData::htPlatform;
Text GameSdkData::hx;
bool GameSdkData::VerifyApp = false;
std::int32_t GameSdkData::SDKInitOk = -1;
Text GameSdkData::versionStr = "";
Text GameSdkData::phpLoginStr = "";
Text GameSdkData::sdkLoginStr = "";
Text GameSdkData::sdkDeviceStr = "";
Text GameSdkData::qqgameStr = "";
Text GameSdkData::cj360GameStr = "";
Text GameSdkData::loginType = "";
std::vector<std::string> GameSdkData::restartParams;
GameSdkData::Table GameSdkData::versionData;
LuaTable GameSdkData::customerInfo;
LuaTable GameSdkData::zfinfo;
bool GameSdkData::CanCharge = false;
bool GameSdkData::sdCardPermission = false;
bool GameSdkData::isLuaLogin = false;
State GameSdkData::PfState = State::None;
bool GameSdkData::isMiniGame = false;
std::int64_t GameSdkData::cj360NativeObject = 0;
std::int64_t GameSdkData::qzXunleiIntPtr = 0;

void GameSdkData::SetVersionData(Table table)
{
    // Stored first, because data below refers to the table through versionData.
    versionData = std::move(table);
    // Stands in for a null table or one that is no object. Every lookup then misses, the texts
    // become empty and both flags false.
    static const nlohmann::json c_empty = nlohmann::json::object();
    const nlohmann::json& data = versionData && versionData->is_object() ? *versionData : c_empty;
    platform = Member(data, "platform").value_or("");
    htPlatform = Member(data, "ht_platform").value_or("");
    std::string verify = Member(data, "verify_app").value_or("");
    // Only a missing, empty or "0" value means false; "1" and also "false" give true.
    VerifyApp = !verify.empty() && verify != "0";
    // Charging has to be allowed explicitly: a missing member does not equal "0", so it leaves
    // this false.
    CanCharge = Member(data, "close_trade") == "0";
    loginApi = Member(data, "login_api").value_or("");
    hx = Member(data, "hx").value_or("");
    loginType = Member(data, "login_type").value_or("");
}

LuaTable GameSdkData::GetCustomerInfo()
{
    // Converts the member once and keeps the result for later calls. A missing member leaves the
    // field empty, so the next call looks again.
    if (versionData && !customerInfo)
        customerInfo = Nested("customerInfo");
    // Without a version table the answer is an empty LuaTable, whatever the field holds.
    return versionData ? customerInfo : LuaTable();
}

LuaTable GameSdkData::GetZfinfo()
{
    if (versionData && !zfinfo)
        zfinfo = Nested("zfinfo");
    return versionData ? zfinfo : LuaTable();
}

// ht_platform wins if it has any text: with "a" as platform and "b" there, the result is "b". The
// test is for empty text because SetVersionData stores "" for a missing member.
Text GameSdkData::GetLoginPlatform() { return htPlatform.value_or("").empty() ? platform : htPlatform; }

Text GameSdkData::GetPlatform()
{
    // Before a version table has come, the name is the channel of the default config, not the
    // starting value of platform. Without that config there is none.
    if (versionData)
        return platform;
    return XConfig::s_DefaultConfig ? Text(XConfig::s_DefaultConfig->m_ChannelName) : Text();
}

std::string GameSdkData::GetIp()
{
    // The fixed text covers a missing table as well as a table whose ip is missing or null.
    return (versionData ? Member(*versionData, "ip") : Text()).value_or("127.1.1.0");
}

void GameSdkData::SetQQGameInfo(Arguments arguments)
{
    // Must come before Keep, which moves the arguments away.
    qqgameStr = AsJson(arguments);
    Keep(State::QQ, std::move(arguments));
}
Text GameSdkData::GetQQGameValue(const std::string& key) { return Find(State::QQ, key); }

void GameSdkData::SetCj360GameInfo(Arguments arguments)
{
    // Written before the move, as for QQ. Keep then sets PfState to CJ360, which Cj360::Init
    // checks.
    cj360GameStr = AsJson(arguments);
    Keep(State::CJ360, std::move(arguments));
}
// Looks in the kept start arguments, whereas the function of the same name in Cj360 asks the
// engine.
Text GameSdkData::GetCj360GameValue(const std::string& key) { return Find(State::CJ360, key); }

// For this platform and the four below, no JSON text is kept; their arguments can be read only by
// key.
void GameSdkData::SetQzFlashGameInfo(Arguments arguments) { Keep(State::QZFlash, std::move(arguments)); }
void GameSdkData::SetSteamGameInfo(Arguments arguments) { Keep(State::Steam, std::move(arguments)); }
void GameSdkData::SetQZXunleiGameInfo(Arguments arguments) { Keep(State::QZXunleiGame, std::move(arguments)); }
void GameSdkData::SetQZPCGameInfo(Arguments arguments) { Keep(State::QZPC, std::move(arguments)); }
void GameSdkData::SetQZYYGameInfo(Arguments arguments) { Keep(State::QZYY, std::move(arguments)); }

// These five getters turn a missing value into "", so a caller cannot tell it from an empty one.
// The getters for QQ and 360 keep the difference.
std::string GameSdkData::GetQzFlashGameValue(const std::string& key) { return Find(State::QZFlash, key).value_or(""); }
std::string GameSdkData::GetSteamGameValue(const std::string& key) { return Find(State::Steam, key).value_or(""); }
std::string GameSdkData::GetQZXunleiGameValue(const std::string& key)
{
    return Find(State::QZXunleiGame, key).value_or("");
}
std::string GameSdkData::GetQZPCGameValue(const std::string& key) { return Find(State::QZPC, key).value_or(""); }
std::string GameSdkData::GetQZYYGameValue(const std::string& key) { return Find(State::QZYY, key).value_or(""); }

void GameSdkData::Reset()
{
    platform = "lomira1";
    loginApi = "lomira";
    // Back to no value at all, as at the start; a version table without these members sets them to
    // "" instead.
    htPlatform = hx = std::nullopt;
    versionStr = phpLoginStr = sdkLoginStr = sdkDeviceStr = qqgameStr = cj360GameStr = loginType = "";
    VerifyApp = CanCharge = sdCardPermission = isLuaLogin = isMiniGame = false;
    SDKInitOk = -1;
    restartParams.clear();
    versionData = nullptr;
    // Emptied together with the table, because a filled field would be handed out again once the
    // next table is set.
    customerInfo = zfinfo = {};
    PfState = State::None;
    // Only forgets the numbers; the 360 engine is not released here.
    cj360NativeObject = qzXunleiIntPtr = 0;
    s_arguments.clear();
}
