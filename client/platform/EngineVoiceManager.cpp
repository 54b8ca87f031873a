/*
 * Records, sends, fetches and plays voice messages for scripts through one shared manager.
 * StopRecord has the clip encoded to MP3 and sends it with a signed query; the reply reaches
 * OnUploaded, which raises the finish or the failure handler. DownVoice fetches a message by its
 * id, and OnDownloaded writes it to a single file that PlayVoice then plays. loginSdk has to come
 * before the first upload, because its ids go into the query and its frequency turns samples into
 * seconds. RuntimeRecordManager does the recording and VoicePhpManager the transfers.
 */
#include "client/platform/EngineVoiceManager.h"

#include "client/core/AssetDefine.h"
#include "client/core/GameSdkData.h"
#include "client/core/ScriptJson.h"
#include "client/core/TimerManager.h"
#include "client/core/XConfig.h"
#include "client/core/XWebUtility.h"
#include "client/platform/AndroidPermission.h"
#include "client/platform/RuntimeRecordManager.h"
#include "client/platform/RuntimeVoiceManager.h"
#include "client/platform/VoicePhpManager.h"
#include "client/platform/VoiceUtils.h"
#include "engine/assets/WebRequest.h"
#include "engine/io/Files.h"
#include "engine/io/Json.h"
#include "engine/io/OrThrow.h"
#include "engine/io/Text.h"
#include "engine/media/Microphone.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

#include <nlohmann/json.hpp>

using AssetManagement::AssetDefine;

REGISTER(EngineVoiceManager::VoiceItem, Counted)
{
    c.Constructor<>();
    c.Field<&VoiceItem::content>("content");
    c.Field<&VoiceItem::fid>("fid");
    c.Field<&VoiceItem::second>("second");
}

REGISTER(EngineVoiceManager, Counted)
{
    using Manager = EngineVoiceManager;
    c.Property<&Manager::instance>("instance");
    c.Callback<&Manager::m_OnUploadFinish>("m_OnUploadFinish");
    c.Callback<&Manager::m_OnUploadFailed>("m_OnUploadFailed");
    c.Static<&Manager::sf>("sf");
    c.Field<&Manager::m_CurrentVoiceId>("m_CurrentVoiceId");
// The method's own name becomes the name that scripts call, so renaming a method breaks the
// scripts that use it.
#define OPERATION(name) c.Operation<&Manager::name>(#name)
    OPERATION(loginSdk);
    OPERATION(RequestPermissions);
    OPERATION(RequestAppPermissions);
    OPERATION(StartRecord);
    OPERATION(StopRecord);
    OPERATION(DownVoice);
    OPERATION(PlayVoice);
    OPERATION(StopVoice);
    OPERATION(SetHold);
    OPERATION(SetErrHold);
    OPERATION(SetPlayComplete);
    OPERATION(SetMicVolume);
    OPERATION(CreateUpUrlParam);
    OPERATION(CreateDownUrlParam);
    OPERATION(UpLoadVoice);
    OPERATION(UpLoadVoiceJson);
    OPERATION(DownLoadVoice);
    OPERATION(DownLoadVoiceJson);
#undef OPERATION

    // Scripts call these; there is nothing to do.
    c.Operation<[](Manager&, bool) {}>("OnApplicationPause");
    c.Operation<[](Manager&, std::int32_t) {}>("SetSpeakerVolume");
    c.Operation<[](Manager&, std::int32_t) {}>("SetMaxMessageLength");
}

namespace
{
// CreateUpUrlParam fills the seven places by position. This is only the first value of sf, which
// is what the upload reads.
constexpr const char* c_query =
    "osCode={0}&platform={1}&playerId={2}&playerName={3}&project={4}&serverId={5}&time={6}";

/// Escapes only what would end the value or begin another: names and ids are what players make them.
std::string AsValue(std::string_view text)
{
    std::string value;
    // Works byte by byte: "a&b" becomes "a%26b", while a space stays as it is. The cast matters
    // where char is signed: without it, the bytes of non-ASCII names would be negative, count as
    // control characters and be escaped.
    for (char character : text)
        if (std::string_view("&=#%+?\x7f").find(character) != std::string_view::npos ||
            static_cast<unsigned char>(character) < ' ')
            value += VoiceUtils::UrlEncode({&character, 1});
        else
            value += character;
    return value;
}

// Throws std::invalid_argument for broken JSON and also for valid JSON of another kind, such as
// "[1]". OnUploaded catches that; loginSdk and the JSON forms of the transfers let it out to their
// caller.
nlohmann::json ReadObject(const std::string& text)
{
    Result<nlohmann::json> json = ParseJson(text);
    if (!json || !json->is_object())
        throw std::invalid_argument(json ? "No JSON object" : json.error());
    return *std::move(json);
}

// Only logs the player's answer. Nothing is recorded as a result, so StartRecord has to be called
// again after consent.
Ref<Routine> AskForMicrophone()
{
    Ref<Waitable> answer = Microphone::RequestAuthorization();
    co_await answer;
    Log::Info(Format("Microphone Authorization State {0}", Microphone::isAuthorized()));
}
} // namespace

State<std::string> EngineVoiceManager::sf = c_query;

EngineVoiceManager* EngineVoiceManager::instance()
{
    if (!m_instance)
        m_instance = New<EngineVoiceManager>();
    return m_instance;
}

EngineVoiceManager::EngineVoiceManager()
    : m_LocalRecordPath(AssetDefine::persistentDataPath() + "/recording.wav")
    , m_LocalMp3Path(AssetDefine::persistentDataPath() + "/recording.mp3")
    , m_DownFilePath(AssetDefine::persistentDataPath() + "/download.mp3")
{
}

void EngineVoiceManager::SetPlayComplete(Action<> callback)
{
    RuntimeRecordManager::Instance()->SetPlayCompelete(std::move(callback));
}

void EngineVoiceManager::loginSdk(const std::string& jsonStr, std::int32_t frequency)
{
    // Parsed before the first assignment, so bad JSON leaves the previous player in place. A
    // missing member becomes an empty string.
    const nlohmann::json player = ReadObject(jsonStr);
    m_strPlayerId = TextAt(player, "player_id").value_or("");
    m_strPlayerName = TextAt(player, "player_name").value_or("");
    m_strServerId = TextAt(player, "server_id").value_or("");
    RuntimeRecordManager::Instance()->Frequency = frequency;
}

std::int32_t EngineVoiceManager::RequestPermissions()
{
    return XConfig::Get().m_SDKPattern ? AndroidPermission::RequestMicrophone() : RequestAppPermissions();
}

std::int32_t EngineVoiceManager::RequestAppPermissions()
{
    if (Microphone::isAuthorized())
        return 0;
    Log::Info("init RequestUserAuthorization");
    // Removes the routine of an earlier request first, so that repeated requests do not pile up.
    if (m_reqCoroutine)
        TimerManager::DelCoroutine(m_reqCoroutine);
    m_reqCoroutine = TimerManager::AddCoroutine(AskForMicrophone());
    // Returned at once, before the player has answered; a later call gives 0 if he agreed.
    return -1;
}

void EngineVoiceManager::StartRecord()
{
    // Without permission this call only asks for it, and no handler is told.
    if (RequestAppPermissions() == 0)
        RuntimeRecordManager::Instance()->StartRecord();
}

bool EngineVoiceManager::StopRecord(bool isUpload)
{
    Ref<AudioClip> clip;
    // Runs even when nothing is to be sent, because a cancelled message must also end the
    // recording. It fills in the clip and returns the number of samples.
    const std::int32_t count = RuntimeRecordManager::Instance()->StopRecord(clip);
    if (!isUpload)
        return false;
    const std::string query = CreateUpUrlParam(); // with the moment of the stop
    // A missing clip and a failed encoding both end as "100" below.
    std::optional<std::string> mp3 = clip ? Encode(*clip, count) : std::nullopt;
    if (!mp3)
    {
        m_OnUploadFailed.Raise("100");
        return false;
    }
    // The handler holds a Ref, so the manager lives until the reply comes. It carries the sample
    // count along because the length is worked out only then.
    UpLoadVoice(
        query,
        [self = Ref<EngineVoiceManager>(this), count](const std::string& reply)
        { self->OnUploaded(reply, count); },
        *std::move(mp3));
    return true;
}

/// The MP3 file's bytes; none when anything fails, since the file is an earlier message then.
std::optional<std::string> EngineVoiceManager::Encode(const AudioClip& clip, std::int32_t count) const
{
    // Turns a failure of any of the three steps into an empty result, so that StopRecord can
    // report it through the handler.
    try
    {
        RuntimeRecordManager::Instance()->SaveToWav(clip, m_LocalRecordPath, count);
        VoiceUtils::WaveToMP3(m_LocalRecordPath, m_LocalMp3Path);
        return OrThrow(Files::ReadBytes(m_LocalMp3Path));
    }
    catch (const std::exception& error)
    {
        Log::Exception(error);
        return {};
    }
}

// A code other than "1" goes to the failure handler unchanged. A reply that is no object or has no
// code, and a success with no finish handler set, end in the log.
void EngineVoiceManager::OnUploaded(const std::string& reply, std::int32_t samples)
{
    try
    {
        const nlohmann::json result = ReadObject(reply);
        const std::optional<std::string> code = TextAt(result, "code");
        if (!code)
            throw std::runtime_error("The reply has no code");
        if (*code != "1")
            return m_OnUploadFailed.Raise(*code);
        if (!m_OnUploadFinish)
            throw std::runtime_error("Nobody waits for the message");
        auto item = New<VoiceItem>();
        item->content = "This is Voice";
        item->fid = TextAt(result, "voiceId").value_or("");
        // Both numbers are made float first, so fractions survive: 24000 samples at 16000 a second
        // give 1.5, where whole numbers would give 1. The frequency is the one set when the reply
        // arrives.
        item->second =
            static_cast<float>(samples) / static_cast<float>(RuntimeRecordManager::Instance()->Frequency);
        m_OnUploadFinish(item);
    }
    catch (const std::exception& error)
    {
        Log::Error(std::string("UpLoadVoice Exception : ") + error.what());
    }
}

void EngineVoiceManager::DownVoice(const std::string& fileId, float voiceSec)
{
    const auto now = static_cast<float>(Clock::gameTime());
    // Holds back only a repeat of the same id: asked for at 10.0 and again at 10.8 it gives "101",
    // at 11.5 it goes through. Another id is fetched at once.
    if (fileId == m_CurrentVoiceId && now - m_CurrentTime <= 1)
    {
        Log::Info("only down one voice in 1s");
        return m_OnUploadFailed.Raise("101");
    }
    // Noted before the download starts, so a failed one also holds back its repeat for a second.
    m_CurrentVoiceId = fileId;
    m_CurrentTime = now;
    DownLoadVoice(CreateDownUrlParam(fileId), [self = Ref<EngineVoiceManager>(this), fileId,
                                               voiceSec](const std::optional<std::string>& bytes)
                  { self->OnDownloaded(bytes, fileId, voiceSec); });
}

void EngineVoiceManager::OnDownloaded(const std::optional<std::string>& bytes, const std::string& id,
                                      float voiceSec)
{
    std::string error;
    // The two error texts are joined, and an empty result means that both steps succeeded. Missing
    // bytes leave it empty too, which is why the next test looks at both.
    if (bytes)
        error =
            Files::CreateFoldersFor(m_DownFilePath).error() + Files::Write(m_DownFilePath, *bytes).error();
    if (bytes && error.empty())
        return PlayVoice(voiceSec);
    // AsValue escapes line breaks in the id, which keeps the message on one line.
    Log::Error("down voice failed : " + AsValue(id) + error);
    m_OnUploadFailed.Raise("102");
}

void EngineVoiceManager::PlayVoice(float voiceSec)
{
    RuntimeRecordManager::Instance()->PlayRecord(m_DownFilePath, voiceSec);
}

void EngineVoiceManager::StopVoice()
{
    // A message may be in any of three stages, so the download, the loading of the file and the
    // playing are stopped in turn. The local Ref keeps the request alive during Abort.
    if (const Ref<WebRequest> onItsWay = VoicePhpManager::downVoice)
        onItsWay->Abort();
    RuntimeRecordManager::Instance()->StopLoading();
    RuntimeVoiceManager::instance()->StopVoice();
}

void EngineVoiceManager::SetMicVolume(float vol)
{
    Log::Info("Set Audio Volume");
    RuntimeVoiceManager::instance()->SetAudioVolume(vol);
}

std::string EngineVoiceManager::CreateUpUrlParam() const
{
    // Ticks are tenths of a microsecond. Subtracting this moves the start of the count from year 1
    // to 1601, as in Windows file times; the start of 1970 becomes 116444736000000000.
    constexpr std::int64_t c_ticksUntil1601 = 504'911'232'000'000'000;
    const std::string query = Format(sf, "2", AsValue(GameSdkData::platform.value_or("")),
                                     AsValue(m_strPlayerId), AsValue(m_strPlayerName), "kovanuq",
                                     AsValue(m_strServerId), Clock::utcTicks() - c_ticksUntil1601);
    // The signature covers the query exactly as it is sent, escapes included, so it has to be
    // added last.
    return query + "&sign=" + XWebUtility::Sign(query);
}

std::string EngineVoiceManager::CreateDownUrlParam(const std::string& id) const
{
    // Unlike an upload's query, this one holds no time, so the same id gives the same signed text.
    const std::string query = "voiceId=" + AsValue(id);
    return query + "&sign=" + XWebUtility::Sign(query);
}

void EngineVoiceManager::UpLoadVoice(const std::string& paramStr, Response response, std::string bytes)
{
    VoicePhpManager::SendVoice(paramStr, std::move(response), std::move(bytes));
}

void EngineVoiceManager::UpLoadVoiceJson(const std::string& param, Response response, std::string bytes)
{
    // A text that is no JSON object throws here, before anything is sent.
    VoicePhpManager::SendVoice(ReadObject(param), std::move(response), std::move(bytes));
}

void EngineVoiceManager::DownLoadVoice(const std::string& paramStr, Download response)
{
    VoicePhpManager::DownLoadVoice(paramStr, std::move(response));
}

void EngineVoiceManager::DownLoadVoiceJson(const std::string& param, Download response)
{
    VoicePhpManager::DownLoadVoice(ReadObject(param), std::move(response));
}

void EngineVoiceManager::ForgetHandlers()
{
    // Looks at m_instance itself, since instance() would make a manager just to clear it. The
    // callback given to SetPlayComplete is held by RuntimeRecordManager and is not cleared here.
    if (!m_instance)
        return;
    m_instance->m_OnUploadFinish.Clear();
    m_instance->m_OnUploadFailed.Clear();
}
