#include "client/platform/VoicePhpManager.h"

// Set when the configuration is read.
std::string VoicePhpManager::url_voice;
std::string VoicePhpManager::url_voice_download;
