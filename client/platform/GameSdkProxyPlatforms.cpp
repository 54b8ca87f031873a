// The bridge's ends of two PC platforms: 360's engine library, and QQ's launcher behind a web socket.

#include "client/core/ClientSettings.h"
#include "client/core/ScriptJson.h"
#include "client/core/XConfig.h"
#include "client/platform/GameEngine360.h"
#include "client/platform/GameSdkProxy.h"
#include "client/platform/WindowsAPI.h"
#include "engine/io/Json.h"
#include "engine/io/Text.h"
#include "engine/io/Utf8.h"
#include "engine/io/WebSocketClient.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

#include <nlohmann/json.hpp>

using State = GameSdkData::PfGameState;

REGISTER(GameSdkProxy::QQ2CInfo)
{
    c.Field<&QQ2CInfo::cmd>("cmd");
    c.Field<&QQ2CInfo::show>("show");
}

// Runs in two steps: the engine library is started if the resource code asks for it, then the
// login begins if the platform state and the configuration allow it. With m_SDKPattern off, the
// engine is still ready for the payment windows, but nobody is logged in.
void GameSdkProxy::IsInitCj360SDK()
{
    const XConfig& config = XConfig::Get();
    if (config.m_ResourceCode == "600002")
    {
        constexpr std::int32_t c_gameType = 2;
        // The engine is held as a plain integer in which 0 means none; the methods below test for
        // that.
        std::int64_t engine = 0;
        // The interface is fetched only after a successful start, so a failed start and a missing
        // interface both leave 0.
        if (GameEngine360::GameEngine_Init_f(ClientSettings::Get().gameKey360, c_gameType, 0))
            engine = GameEngine360::GameEngine_GetInterface_f();
        Log::Info(std::string("初始化") + (engine ? "成功" : "失败"));
        if (engine)
        {
            // Handle and state are set together, so a start that fails here changes neither.
            GameSdkData::cj360NativeObject = engine;
            GameSdkData::PfState = State::CJ360;
        }
    }
    // Tests the shared state, not the local engine: if an earlier call set CJ360, the login starts
    // even when this call's start failed.
    if (GameSdkData::IsPfState(State::CJ360) && config.m_SDKPattern)
    {
        Log::Info("launcer cj360 start login");
        instance()->GameLogin("Cj360Game");
    }
}

// Without an engine the call is logged and gives false; && keeps the library from being called
// with 0. ShowMiniPayWnd and SetPayWndSize follow the same rule.
bool GameSdkProxy::ShowIapPayWnd(const std::string& userid, const std::string& skey,
                                 const std::string& amount)
{
    const std::int64_t engine = GameSdkData::cj360NativeObject;
    Log::Info(engine ? Format("userid:{0} skey:{1} amount:{2}", userid, skey, amount)
                     : "ShowIapPayWnd cj360NativeObject is null");
    return engine && GameEngine360::BShowIapPayWnd_f(engine, userid, skey, amount);
}

bool GameSdkProxy::ShowMiniPayWnd(const std::string& userid, const std::string& skey,
                                  const std::string& amount, const std::string& rid, const std::string& pid,
                                  const std::string& extscp)
{
    const std::int64_t engine = GameSdkData::cj360NativeObject;
    Log::Info(engine ? Format("userid:{0} skey:{1} amount:{2} rid:{3} pid:{4} extscp:{5}", userid, skey,
                              amount, rid, pid, extscp)
                     : "ShowMiniPayWnd cj360NativeObject is null");
    // The payment key comes from the client settings, so scripts need not supply it.
    return engine && GameEngine360::BShowMiniPayWnd_f(engine, userid, skey, amount, rid, pid, extscp,
                                                      ClientSettings::Get().payKey360);
}

bool GameSdkProxy::SetPayWndSize(std::int32_t w, std::int32_t h)
{
    const std::int64_t engine = GameSdkData::cj360NativeObject;
    if (!engine)
        Log::Info("SetPayWndSize cj360NativeObject is null");
    return engine && GameEngine360::BSetPayWndSize_f(engine, w, h);
}

// No engine gives an empty text, which a caller can't tell from a parameter that is itself empty.
std::string GameSdkProxy::GetCj360GameValue(const std::string& key) const
{
    const std::int64_t engine = GameSdkData::cj360NativeObject;
    return engine ? GameEngine360::IGetGameParamByKey_f(engine, key) : std::string();
}

void GameSdkProxy::InitWebSorket(std::int32_t post, const std::string& openid)
{
    // Address "A", post 80 and openid "x" give "A:80/websocket/x".
    address = Format("{0}:{1}/websocket/{2}", Address, post, openid);
    // Assigning here destroys the socket of an earlier call, so there is at most one.
    socket = std::make_unique<WebSocketClient>(address);
    // Handlers are set before ConnectSorket, or an early event could find none. They capture this,
    // so the socket must not outlive the object that owns it.
    socket->onOpen = [this] { AddLog(Format("Connected: {0}", address)); };
    socket->onMessage = [this](const std::string& message, bool isBinary)
    { OnSocketMessage(message, isBinary); };
    socket->onClose = [this](int code, const std::string& reason)
    { AddLog(Format("Closed: StatusCode: {0}, Reason: {1}", code, reason)); };
    socket->onError = [this](const std::string& reason) { AddLog(Format("Error: {0}", reason)); };
    ConnectSorket();
}

void GameSdkProxy::ConnectSorket()
{
    AddLog("Connecting...");
    if (socket)
        socket->ConnectAsync();
}

void GameSdkProxy::CloseSorket()
{
    AddLog("Closing...");
    // The socket object is kept after closing, so GetSorketState can still ask it.
    if (socket && socket->state() != WebSocketClient::Closed)
        socket->CloseAsync();
}

std::uint16_t GameSdkProxy::GetSorketState() const
{
    // Before InitWebSorket there is no socket, which scripts see as closed.
    return socket ? socket->state() : WebSocketClient::Closed;
}

void GameSdkProxy::ReqQQGame(const std::string& text)
{
    if (socket)
        socket->SendBytes(text);
    AddLog(Format("Send Bytes ({1}): {0}", text, text.size()));
}

void GameSdkProxy::OnSocketMessage(const std::string& message, bool isBinary)
{
    ++receiveCount;
    // Binary messages are counted and logged but never read as commands.
    if (isBinary)
        return AddLog(Format("Receive Bytes ({1}): {0}", message, message.size()));
    AddLog(Format("Receive: {0}", message));
    // Text that can't be parsed becomes a null value; cmd is then empty and matches no command.
    const nlohmann::json command = ParseJson(message).ValueOr(nlohmann::json());
    // A missing show counts as "0" and hides; a text other than "0" shows. So cmd "boss_key" with
    // show "1" passes 5 to SetShowWindow.
    const QQ2CInfo info{TextAt(command, "cmd").value_or(""), TextAt(command, "show").value_or("0") != "0"};
    constexpr std::int32_t c_hide = 0, c_show = 5;
    if (info.cmd == "boss_key")
        WindowsAPI::SetShowWindow(info.show ? c_show : c_hide);
    else if (info.cmd == "bring_to_top")
        WindowsAPI::ForegroundWindow();
}

void GameSdkProxy::AddLog(std::string_view text)
{
    // Both limits count UTF-16 units, not bytes. A text of 130 units keeps its first 100 and gets
    // "..." before the line break.
    constexpr std::size_t c_longestLine = 100, c_longestLog = 22528;
    if (!logMessage)
        return;
    std::string_view line = Utf8::Utf16Prefix(text, c_longestLine);
    log.append(line).append(line.size() < text.size() ? "...\n" : "\n");
    // Drops the oldest text: at 22600 units, the first 72 go. erase counts bytes, hence the size
    // of the prefix instead of the unit count.
    if (std::size_t length = Utf8::Utf16Length(log); length > c_longestLog)
        log.erase(0, Utf8::Utf16Prefix(log, length - c_longestLog).size());
    scrollPos.y = 2147483648.0f;
}
