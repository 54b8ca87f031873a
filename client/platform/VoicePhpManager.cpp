/*
 * Uploads voice messages to the voice server and downloads them over HTTP. The public methods
 * append the query to an address, start the request and hand it to a coroutine of TimerManager,
 * which waits for the end and then raises the callback. The overloads that take a table turn it
 * into a signed query first and call the ones that take text. Downloads share the slot downVoice,
 * so a new one ends the one before it; uploads have no such slot and may overlap.
 */
#include "client/platform/VoicePhpManager.h"

#include "client/core/ScriptJson.h"
#include "client/core/TimerManager.h"
#include "client/core/XWebUtility.h"
#include "client/platform/VoiceUtils.h"
#include "engine/assets/WebRequest.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

#include <nlohmann/json.hpp>

REGISTER(VoicePhpManager)
{
    using Voice = VoicePhpManager;
    c.Static<&XWebUtility::s_UploadVoiceUrl>("url_voice");
    c.Static<&XWebUtility::s_DownloadVoiceUrl>("url_voice_download");
    c.Static<&Voice::downVoice>("downVoice");
    // Both forms share one script name: a query given as text must be signed already, a table is
    // signed on the way.
    c.Operation<Overload<const std::string&, Voice::Response, std::string>(&Voice::SendVoice)>("SendVoice");
    c.Operation<[](const LuaTable& parameters, Voice::Response response, std::string bytes) {
        Voice::SendVoice(FromLuaTable(parameters), std::move(response), std::move(bytes));
    }>("SendVoice");
    c.Operation<Overload<const std::string&, Voice::Download>(&Voice::DownLoadVoice)>("DownLoadVoice");
    c.Operation<[](const LuaTable& parameters, Voice::Download response)
                { Voice::DownLoadVoice(FromLuaTable(parameters), std::move(response)); }>("DownLoadVoice");
}

// Set when the configuration is read.

namespace
{
constexpr const char* c_type = "application/octet-stream";

/// What another player has stored. The longest message takes a twentieth of this.
class VoiceBytes : public WebReceiver
{
public:
    VoiceBytes() : WebReceiver(64 << 10) {}

    bool ReceiveData(ByteView piece) override
    {
        constexpr std::size_t c_max = 1 << 20;
        // Tested before the piece is added, so the buffer never grows past 1048576 bytes, however
        // the reply is cut up.
        if (bytes.size() + piece.size() > c_max)
        {
            Log::Warning("A voice message is too large");
            return false;
        }
        bytes += piece.text();
        return true;
    }

    std::string bytes;
};

// The parameters are taken by value, since they must outlive the caller while the coroutine waits.
// The callback stays silent after an error and after an empty reply.
Ref<Routine> Send(Ref<WebRequest> request, VoicePhpManager::Response response)
{
    co_await request;
    if (!request->error().empty())
    {
        Log::Warning("error" + request->error());
        co_return;
    }
    const std::string text(request->text());
    if (!response)
        co_return;
    Log::Info("PostVoice response text \n " + XWebUtility::JsonForLog(text));
    if (!text.empty())
        response.Raise(text);
}

Ref<Routine> Fetch(Ref<WebRequest> request, std::shared_ptr<VoiceBytes> voice,
                   VoicePhpManager::Download response)
{
    co_await request;
    // A newer download may already stand in the slot, and clearing it blindly would leave that one
    // out of reach of the next Abort. This comes before the early returns so that a failed
    // download frees the slot as well.
    if (VoicePhpManager::downVoice == request)
        VoicePhpManager::downVoice = nullptr;
    if (!request->error().empty())
    {
        Log::Warning("error" + request->error());
        co_return;
    }
    if (!response)
        co_return;
    // An incomplete reply would be an error, so the rest is there.
    Log::Info(Format("下载语音结果：{0}          字节长度：{1}", true, voice->bytes.size()));
    // A reply without error but without bytes still reaches the callback, as none, so the caller
    // can tell that the wait is over.
    if (voice->bytes.empty())
    {
        Log::Error(Format("DownVoice isDone : {0}", true));
        Log::Error("DownVoice data : 0 bytes");
        Log::Error("DownVoice text : ");
        response.Raise(std::nullopt);
    }
    else
        response.Raise(std::move(voice->bytes));
}
} // namespace

void VoicePhpManager::SendVoice(const std::string& parameters, Response response, std::string bytes)
{
    const std::string address = XWebUtility::s_UploadVoiceUrl + "?" + parameters;
    Log::Info("PostVoice:" + XWebUtility::ForLog(address));
    TimerManager::AddCoroutine(
        Send(WebRequest::Post(address, std::move(bytes), c_type)->Send(), std::move(response)));
}

void VoicePhpManager::SendVoice(const nlohmann::json& parameters, Response response, std::string bytes)
{
    SendVoice(VoiceUtils::GenServiceMessageVoice(parameters), std::move(response), std::move(bytes));
}

void VoicePhpManager::DownLoadVoice(const std::string& parameters, Download response)
{
    // Must come before the slot is overwritten, as it holds the only handle used to break off the
    // old request.
    if (downVoice)
        downVoice->Abort();
    const std::string address = XWebUtility::s_DownloadVoiceUrl + "?" + parameters;
    Log::Info(XWebUtility::ForLog(address));
    auto voice = std::make_shared<VoiceBytes>();
    downVoice = WebRequest::Get(address);
    downVoice->SetHeader("Content-Type", c_type);
    // The request and Fetch share the buffer: one fills it, the other empties it once the request
    // has ended. Header and receiver are set before Send starts the transfer.
    downVoice->SetReceiver(voice);
    TimerManager::AddCoroutine(Fetch(downVoice->Send(), std::move(voice), std::move(response)));
}

void VoicePhpManager::DownLoadVoice(const nlohmann::json& parameters, Download response)
{
    DownLoadVoice(VoiceUtils::GenServiceMessageVoice(parameters), std::move(response));
}
