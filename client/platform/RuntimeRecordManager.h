#pragma once

#include "client/core/LatestRequest.h"
#include "client/platform/VoiceFileHelper.h"
#include "engine/objects/Action.h"
#include "engine/objects/State.h"

/// Records voice messages of up to 10 seconds from the first microphone, and plays those in files.
class RuntimeRecordManager : public Counted
{
    REGISTERED(RuntimeRecordManager)

public:
    static RuntimeRecordManager* Instance(); ///< made on first use

    static constexpr std::int32_t HEADS =
        VoiceFileHelper::c_headSize; ///< bytes before the samples of a WAV file

    bool IsRecording = false;
    std::int32_t Frequency = 8000; ///< samples a second of the next recording
    void SetRecordFrequency(std::int32_t frequency) { Frequency = frequency; }
    std::int32_t GetRecordFrequency() const { return Frequency; }

    /// Gives the clip that fills from now on; the last one when no recording can start. It is dropped when the scripts
    /// end or the player leaves the program.
    AudioClip* StartRecord();
    /// Gives the number of samples, and the clip if there are any.
    std::int32_t StopRecord(Ref<AudioClip>& clip);
    /// So many samples of each channel from the clip's start, or all for -1. An error leaves the file as it was.
    void SaveToWav(const AudioClip& clip, const std::string& path, std::int32_t count) const;

    /// `voiceSec` tells when to say that the message is over.
    void PlayRecord(const std::string& path, float voiceSec);
    void PlayRecord(Ref<AudioClip> clip, float voiceSec);
    /// A file that is still being read is not heard any more.
    void StopLoading() { voiceCoroutine.Drop(); }
    void SetPlayCompelete(Action<> callback);

private:
    static constexpr std::int32_t maxLength = 10; ///< seconds

    void FindDevice();
    Ref<Routine> WatchRecording();
    Ref<Routine> LoadRecord(std::string path, float voiceSec);

    static inline State<Ref<RuntimeRecordManager>> m_instance;

    std::string deviceName; ///< empty without a microphone
    bool isInitDeDevice = false;
    Ref<AudioClip> audioClip; ///< of the last recording
    LatestRequest voiceCoroutine;
};
