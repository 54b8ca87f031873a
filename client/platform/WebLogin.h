#pragma once

#include "client/core/GameSdkData.h"
#include "engine/objects/Routine.h"

#include <nlohmann/json_fwd.hpp>

class GameSdkProxy;

/// Makes a player of the game out of one who is known to the SDK or to a PC platform: the web back end checks the login.
/// Scripts know all of it, under these names, as members of `GameSdkProxy`, whose callbacks tell them how it ends.
class WebLogin
{
public:
    explicit WebLogin(GameSdkProxy& bridge) : m_bridge(bridge) {}

    LuaTable phpLoginInfo; ///< what the web back end knows of the player

    /// Ends what runs of an earlier login.
    void Start();
    /// The same for a player known from a PC platform.
    void GameLogin(const std::string& game);
    /// Sends a login's parameters; tries anew up to three times when no answer comes.
    void SendPhpLogin(nlohmann::json parameters);
    /// Tells the SDK who has logged in.
    void PhpLoginSuccess(const LuaTable& data);
    Ref<Routine> QZLoginFailed();
    Ref<Routine> CJ360LoginFailed();

    GameSdkData::Text GetPhpUID() const;
    std::string GetUserName() const;

private:
    Ref<Routine> Run();
    nlohmann::json GetParameters();
    void OnReply(std::string reply);
    void OnAccepted(const std::string& player);
    Ref<Routine> NextTimeLogin(nlohmann::json parameters);

    GameSdkProxy& m_bridge;
    std::int32_t m_number = 0; ///< of the latest login; answers to earlier ones come too late
};
