#pragma once

#include "engine/objects/Type.h"

/// Keys and addresses of one deployment, from "client.settings" beside the
/// configuration. Scripts cannot read them here, and the source contains none.
struct ClientSettings
{
    std::string signingKey;   ///< mixed into every signed query
    std::string replySuffix;  ///< hashed with a reply to check its token
    std::string payloadKey;   ///< 32 characters: the fixed key of the payload cipher
    std::string imageService; ///< host address, until the configuration names one
    std::string voiceService; ///< host address, like `imageService`
    std::string gameKey360;   ///< id of the game on the 360 platform
    std::string payKey360;    ///< 32 characters: lets it take payments there
    std::string injectKey;    ///< Base64: the public key that developers' scripts are signed with
    std::vector<std::string> crashReportIds; ///< iOS, Android, Android development build

    REGISTERED_VALUE(ClientSettings)

    /// Reads the file at its first use. Without it all values are empty, with a line in the log.
    static const ClientSettings& Get();
    /// Drops the values, so that the next use reads the file again.
    static void Refresh();
};
