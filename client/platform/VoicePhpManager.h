#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/State.h"

#include <nlohmann/json_fwd.hpp>

class WebRequest;

/// The voice server: stores voice messages and gives them back by their id. Queries must be signed; those made out of
/// a table are signed here. A request that fails is only logged.
class VoicePhpManager
{
public:
    REGISTERED_VALUE(VoicePhpManager)

    using Response = Action<std::string>;                ///< the reply's text
    using Download = Action<std::optional<std::string>>; ///< the MP3 file's bytes, or none

    static inline State<Ref<WebRequest>> downVoice; ///< the download that runs, if any

    static void SendVoice(const std::string& parameters, Response response, std::string bytes);
    static void SendVoice(const nlohmann::json& parameters, Response response, std::string bytes);
    /// Breaks off a download that still runs; its callback hears nothing.
    static void DownLoadVoice(const std::string& parameters, Download response);
    static void DownLoadVoice(const nlohmann::json& parameters, Download response);
};
