#pragma once

#include "engine/objects/Component.h"

/// Starts the game for the QQ game platform, whose client gives the player's login and the port of its local link on
/// the command line.
class QQGameLauncher : public Component
{
    REGISTERED(QQGameLauncher)

public:
    bool logMessage = true; ///< the link keeps a log

protected:
    void Start() override;

private:
    std::int32_t AppId = 0; ///< of the game on the platform; the first scene sets it
    std::string pf = "qqgame";
};
