#include "client/launch/QQGameLauncher.h"

#include "client/core/LocalCacheUtility.h"
#include "client/launch/LaunchArguments.h"
#include "client/launch/Launcher.h"
#include "client/platform/GameSdkProxy.h"
#include "engine/device/Device.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

#include <charconv>

REGISTER(QQGameLauncher, Component)
{
    c.Constructor();
    c.Field<&QQGameLauncher::AppId>("AppId", Marks::Content);
    c.Field<&QQGameLauncher::logMessage>("logMessage");
}

namespace
{
bool Contains(std::string_view text, std::string_view part)
{
    return text.find(part) != text.npos;
}

std::string Without(std::string text, std::string_view part)
{
    for (std::size_t at; (at = text.find(part)) != text.npos;)
        text.erase(at, part.size());
    return text;
}

GameSdkData::Arguments ReadArguments()
{
    GameSdkData::Arguments arguments;
    for (const std::string& argument : Device::commandLine)
    {
        // A key lets its reader log in.
        Log::Info(Contains(argument, "key=") ? argument.substr(0, argument.find("key=") + 4) : argument);
        if (Contains(argument, "port"))
        {
            std::string digits = argument;
            std::erase_if(digits, [](char c) { return c < '0' || c > '9'; });
            if (!digits.empty()) // the program's own path may hold the word
                arguments["port"] = digits;
        }
        else if (Contains(argument, "id="))
            arguments["openid"] = Without(argument, "id=");
        else if (Contains(argument, "pfkey="))
            arguments["pfkey"] = Without(argument, "pfkey=");
        else if (Contains(argument, "key="))
            arguments["openkey"] = Without(argument, "key=");
    }
    return arguments;
}
} // namespace

void QQGameLauncher::Start()
{
    GameSdkData::Arguments arguments = ReadArguments();
    const std::string digits = arguments["port"], openid = arguments["openid"];
    std::int32_t port = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), port);
    Log::Info(Format("port:{0} openid:{1}", port, openid));
    if (port == 0 || openid.empty())
    {
        // Nobody holds the player back from quitting.
        LocalCacheUtility::SaveInt(GameSdkProxy::CLOSEKEY, 1);
        Log::Info("未检查到openid和端口号! 请检查游戏是否配置了websocket启动");
        return;
    }
    arguments["pf"] = pf;
    arguments["appid"] = std::to_string(AppId);
    GameSdkData::restartParams = LaunchArguments::ForRestart();
    GameSdkData::SetGameInfo(GameSdkData::PfGameState::QQ, std::move(arguments));
    LauncherLink& link = GameSdkProxy::instance()->link;
    link.logMessage = logMessage;
    link.InitWebSorket(port, openid);
    AddComponent<Launcher>();
}
