#pragma once

#include "engine/objects/Type.h"

/// Keys and addresses that belong to one deployment: they stand in "client.settings" beside the
/// configuration, and no script can read them from here. The source holds none.
struct ClientSettings
{
    std::string signingKey;   ///< mixed into every signed query
    std::string replySuffix;  ///< hashed with a reply to check its token
    std::string payloadKey;   ///< 32 characters: the fixed key of the payload cipher
    std::string imageService; ///< host address, used until the configuration names one
    std::string voiceService; ///< the same
    std::string gameKey360;   ///< names the game to the 360 platform
    std::string payKey360;    ///< 32 characters: lets it take payments there
    std::string injectKey;    ///< Base64: the public key that developers' scripts are signed with
    std::vector<std::string> crashReportIds; ///< iOS, Android, Android development build

    REGISTERED_VALUE(ClientSettings)

    /// Reads the file at its first use. Without it everything is empty, and a log line says so.
    static const ClientSettings& Get();
    /// Forgets it, so that the next use reads anew.
    static void Refresh();
};
