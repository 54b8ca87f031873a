#pragma once

#include <string>

/// The voice server: stores voice messages and gives them back by their id.
class VoicePhpManager
{
public:
    static std::string url_voice; ///< upload
    static std::string url_voice_download;
};
