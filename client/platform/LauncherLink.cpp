/*
 * Keeps a web socket to the launcher, carries out the commands that arrive and sends the game's
 * texts. InitWebSorket builds the socket, ties its events to this object and starts connecting;
 * texts sent before it opens wait in m_waiting until OnOpen. Incoming text is read as JSON and
 * turned into window calls. Both directions and the changes of state go through AddLog.
 */
#include "client/platform/LauncherLink.h"

#include "client/core/ScriptJson.h"
#include "client/platform/WindowsAPI.h"
#include "engine/io/Json.h"
#include "engine/io/Text.h"
#include "engine/io/Utf8.h"
#include "engine/objects/Register.h"

#include <nlohmann/json.hpp>

REGISTER(LauncherLink::QQ2CInfo)
{
    c.Alias("GameSdkProxy::QQ2CInfo");
    c.Field<&QQ2CInfo::cmd>("cmd");
    c.Field<&QQ2CInfo::show>("show");
}

void LauncherLink::InitWebSorket(std::int32_t post, const std::string& openid)
{
    address = Format("{0}:{1}/websocket/{2}", Address, post, openid);
    socket = std::make_unique<WebSocketClient>(address);
    socket->onOpen = [this] { OnOpen(); };
    socket->onMessage = [this](const std::string& message, bool isBinary) { OnMessage(message, isBinary); };
    socket->onClose = [this](int code, const std::string& reason)
    {
        // Texts that waited for this connection are dropped, so a later one doesn't send them.
        m_waiting.clear();
        AddLog(Format("Closed: StatusCode: {0}, Reason: {1}", code, reason));
    };
    socket->onError = [this](const std::string& reason) { AddLog(Format("Error: {0}", reason)); };
    ConnectSorket();
}

void LauncherLink::ConnectSorket()
{
    AddLog("Connecting...");
    if (socket)
        socket->ConnectAsync();
}

void LauncherLink::CloseSorket()
{
    AddLog("Closing...");
    if (socket && socket->state() != WebSocketClient::Closed)
        socket->CloseAsync();
}

std::uint16_t LauncherLink::GetSorketState() const
{
    return socket ? socket->state() : WebSocketClient::Closed;
}

void LauncherLink::ReqQQGame(const std::string& text)
{
    const std::uint16_t state = GetSorketState();
    if (state == WebSocketClient::Connecting)
        return m_waiting.push_back(text);
    if (state != WebSocketClient::Open)
        return AddLog(Format("Not connected, not sent: {0}", text));
    socket->SendBytes(text);
    AddLog(Format("Send Bytes ({1}): {0}", text, text.size()));
}

void LauncherLink::OnOpen()
{
    AddLog(Format("Connected: {0}", address));
    // The list is emptied before the loop, because ReqQQGame may add to it again while the loop
    // runs.
    for (const std::string& text : std::exchange(m_waiting, {}))
        ReqQQGame(text);
}

void LauncherLink::OnMessage(const std::string& message, bool isBinary)
{
    ++receiveCount;
    if (isBinary)
        return AddLog(Format("Receive Bytes ({1}): {0}", message, message.size()));
    AddLog(Format("Receive: {0}", message));
    // Text that isn't JSON becomes a null value; cmd is then empty and no command runs. A
    // "boss_key" without "show" hides the window.
    const nlohmann::json command = ParseJson(message).ValueOr(nlohmann::json());
    const QQ2CInfo info{TextAt(command, "cmd").value_or(""), TextAt(command, "show").value_or("0") != "0"};
    constexpr std::int32_t c_hide = 0, c_show = 5;
    if (info.cmd == "boss_key")
        WindowsAPI::SetShowWindow(info.show ? c_show : c_hide);
    else if (info.cmd == "bring_to_top")
        WindowsAPI::ForegroundWindow();
}

// Lengths count UTF-16 units. A line is cut to 100 of them, and the log loses its oldest text
// above its limit: at 22600 units the first 72 go.
void LauncherLink::AddLog(std::string_view text)
{
    constexpr std::size_t c_longestLine = 100, c_longestLog = 22528;
    if (!logMessage)
        return;
    std::string_view line = Utf8::Utf16Prefix(text, c_longestLine);
    log.append(line).append(line.size() < text.size() ? "...\n" : "\n");
    if (std::size_t length = Utf8::Utf16Length(log); length > c_longestLog)
        log.erase(0, Utf8::Utf16Prefix(log, length - c_longestLog).size());
    scrollPos.y = 2147483648.0f;
}
