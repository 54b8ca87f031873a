#pragma once

#include "engine/io/WebSocketClient.h"
#include "engine/objects/Math.h"
#include "engine/objects/Type.h"

/// The QQ launcher commands the game over a local web socket. Main thread only. Scripts know all of it, under these
/// names, as members of `GameSdkProxy`.
class LauncherLink
{
public:
    /// A command of the launcher.
    struct QQ2CInfo
    {
        REGISTERED_VALUE(QQ2CInfo)

        std::string cmd;
        std::int32_t show = 0; ///< with "boss_key": 0 hides the window
    };

    std::string Address = "ws://127.0.0.1"; ///< without port and path
    std::string address = "ws://127.0.0.1:8080";
    bool logMessage = true; ///< keeps a log of the link
    std::string log;
    Vector2 scrollPos{0}; ///< of whoever shows the log
    std::int32_t receiveCount = 0;

    void InitWebSorket(std::int32_t post, const std::string& openid);
    void ConnectSorket();
    void CloseSorket();
    std::uint16_t GetSorketState() const; ///< connecting 0, open 1, closing 2, closed 3
    /// While the link is being opened the text waits for that. Without one it is lost.
    void ReqQQGame(const std::string& text);

    /// None before there was a link.
    std::optional<std::string> socketAddress() const
    {
        return socket ? std::optional(socket->address()) : std::nullopt;
    }
    void End() { socket = nullptr; }

private:
    void AddLog(std::string_view text);
    void OnOpen();
    void OnMessage(const std::string& message, bool isBinary);

    std::unique_ptr<WebSocketClient> socket;
    std::vector<std::string> m_waiting;
};
