#include "client/launch/QZLauncher.h"

#include "client/core/Split.h"
#include "client/core/XConfig.h"
#include "client/core/XWebUtility.h"
#include "client/launch/LaunchArguments.h"
#include "client/launch/Launcher.h"
#include "client/platform/KQGAMEHelper.h"
#include "engine/device/Device.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(QZLauncher, Component) {}
REGISTER(QZFlashLauncher, QZLauncher)
{
    c.Constructor();
}
REGISTER(QZPCLauncher, QZLauncher)
{
    c.Constructor();
}

namespace
{
/// The command line without what would let its reader log in.
std::string WithoutSecrets()
{
    std::string line;
    for (const std::string& argument : Device::commandLine)
    {
        const std::string name = argument.substr(0, argument.find(':'));
        line += (line.empty() ? "" : " ") + (XWebUtility::IsSecret(name) ? name + ":" : argument);
    }
    return line;
}

GameSdkData::Arguments ReadArguments()
{
    GameSdkData::Arguments arguments;
    for (const std::string& argument : Device::commandLine)
        if (const std::vector<std::string_view> parts = Split(argument, ':'); parts.size() > 1)
            arguments[std::string(parts[0])] = parts[1];
    return arguments;
}
} // namespace

void QZLauncher::Start()
{
    LogCommandLine("启动命令行参数：" + WithoutSecrets());
    KQGAME::KQGAMEHelper& helper = *KQGAME::KQGAMEHelper::Instance();
    GameSdkData::Arguments arguments = ReadArguments();
    if (!arguments.contains("uid") || !arguments.contains("extraInfo") || !arguments.contains("auth_key"))
        helper.KQIsparameter(0);
    else
    {
        if (arguments["uid"].empty() || arguments["auth_key"].empty())
        {
            Log::Info("QZPC SDK参数不全");
            helper.KQIsparameter(0);
            return;
        }
        if (const std::string& extra = arguments["extraInfo"]; !extra.empty())
            arguments["sdk_sign"] = extra.substr(0, extra.find(','));
        helper.KQIsparameter(1);
        const std::int32_t status =
            helper.KqUserAuthentic(KQGAME::Win32API::GetProcessWnd(), arguments["uid"]);
        Log::Info("实名认证 信息" + std::to_string(status));
        arguments["is_adult"] = std::to_string(status);
    }
    arguments["channel"] = Channel();
    GameSdkData::restartParams = LaunchArguments::ForRestart();
    GameSdkData::SetGameInfo(platform(), std::move(arguments));
    AddComponent<Launcher>();
}

void QZFlashLauncher::LogCommandLine(const std::string& line)
{
    Log::Error(line);
}

void QZPCLauncher::LogCommandLine(const std::string& line)
{
    Log::Info(line);
}

std::string QZPCLauncher::Channel()
{
    const Ref<XConfig> config = XConfig::ReadConfigAtFile();
    return config ? config->m_ChannelId : "";
}
