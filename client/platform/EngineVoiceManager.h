#pragma once

#include "engine/lua/LuaState.h"
#include "engine/objects/State.h"

class AudioClip;
class Routine;

/// Voice messages for scripts: records and sends them, fetches and plays received ones. Only the id and the length
/// of a message travel between players, in chat messages of the scripts' own.
class EngineVoiceManager : public Counted
{
    REGISTERED(EngineVoiceManager)

public:
    /// A message that the server has stored.
    class VoiceItem : public Counted
    {
        REGISTERED(VoiceItem)

    public:
        std::string content;
        std::string fid;
        float second = 0;
    };

    using Finished = Action<VoiceItem*>;
    using Failed = Action<std::string>;
    using Response = Action<std::string>;
    using Download = Action<std::optional<std::string>>;

    EngineVoiceManager();
    static EngineVoiceManager* instance(); ///< made on first use

    Finished m_OnUploadFinish;
    /// "100" nothing was recorded, "101" the same message was asked for a moment ago, "102" nothing came; any other
    /// text is the server's code.
    Failed m_OnUploadFailed;
    void SetHold(Finished callback) { m_OnUploadFinish = std::move(callback); }
    void SetErrHold(Failed callback) { m_OnUploadFailed = std::move(callback); }
    void SetPlayComplete(Action<> callback);

    /// A JSON object that says who the player is, and the samples a second of his recordings.
    void loginSdk(const std::string& jsonStr, std::int32_t frequency);
    std::int32_t RequestPermissions(); ///< 0 when the microphone may be used; otherwise the player is asked
    std::int32_t RequestAppPermissions();

    void StartRecord();
    /// With `isUpload`, sends the message; true when it is on its way.
    bool StopRecord(bool isUpload);
    void DownVoice(const std::string& fileId, float voiceSec);
    void PlayVoice(float voiceSec); ///< the last download again
    void StopVoice();               ///< also one that is still on its way
    void SetMicVolume(float vol);   ///< of what is played

    static State<std::string> sf; ///< the query of an upload, without its signature
    std::string CreateUpUrlParam() const;
    std::string CreateDownUrlParam(const std::string& id) const;

    std::string m_CurrentVoiceId; ///< of the last download

    // Straight to the voice server, with a signed query or, for the JSON forms, an object to make one of.
    static void UpLoadVoice(const std::string& paramStr, Response response, std::string bytes);
    static void UpLoadVoiceJson(const std::string& param, Response response, std::string bytes);
    static void DownLoadVoice(const std::string& paramStr, Download response);
    static void DownLoadVoiceJson(const std::string& param, Download response);

    static void ForgetHandlers();

private:
    std::optional<std::string> Encode(const AudioClip& clip, std::int32_t count) const;
    void OnUploaded(const std::string& reply, std::int32_t samples);
    void OnDownloaded(const std::optional<std::string>& bytes, const std::string& id, float voiceSec);

    static inline State<Ref<EngineVoiceManager>> m_instance;

    // Each message replaces the one before.
    const std::string m_LocalRecordPath;
    const std::string m_LocalMp3Path;
    const std::string m_DownFilePath;
    std::string m_strPlayerId;
    std::string m_strPlayerName;
    std::string m_strServerId;
    float m_CurrentTime = 0; ///< game time of the last download's start
    Ref<Routine> m_reqCoroutine;
};
