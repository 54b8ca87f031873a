/*
 * Records the player's voice, writes clips as WAV and plays recorded files. StartRecord and
 * StopRecord form a pair around the shared state IsRecording and audioClip, with a routine that
 * watches over the recording in between. The device is looked up on first use. Playback goes to
 * RuntimeVoiceManager; a file is first loaded and decoded by LoadRecord.
 */
#include "client/platform/RuntimeRecordManager.h"

#include "client/core/TimerManager.h"
#include "client/platform/RuntimeVoiceManager.h"
#include "client/platform/VoiceUtils.h"
#include "engine/assets/WebRequest.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "engine/io/OrThrow.h"
#include "engine/io/Text.h"
#include "engine/lua/LuaState.h"
#include "engine/media/Microphone.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

REGISTER(RuntimeRecordManager, Counted)
{
    using Manager = RuntimeRecordManager;
    c.Property<&Manager::Instance>("Instance");
    c.Constant("HEADS", std::int64_t(Manager::HEADS));
    c.Field<&Manager::IsRecording>("IsRecording");
    c.Field<&Manager::Frequency>("Frequency");
    c.Operation<&Manager::SetRecordFrequency>("SetRecordFrequency");
    c.Operation<&Manager::GetRecordFrequency>("GetRecordFrequency");
    c.Operation<&Manager::StartRecord>("StartRecord");
    c.Operation<&Manager::StopRecord>("StopRecord");
    c.Operation<&Manager::SaveToWav>("SaveToWav");
    c.Operation<Overload<const std::string&, float>(&Manager::PlayRecord)>("PlayRecord");
    c.Operation<Overload<Ref<AudioClip>, float>(&Manager::PlayRecord)>("PlayRecord");
    c.Operation<&Manager::SetPlayCompelete>("SetPlayCompelete");
}

/// Another player made the file, and a small one can hold hours of silence: it is cut after several minutes. None, with
/// a warning, when it holds no sound.
static Ref<AudioClip> ReadVoice(std::string_view bytes)
{
    // Counts the samples of all channels together: 4194304 of them last about 262 seconds in mono
    // at 16000 Hz.
    constexpr std::size_t c_maxSamples = 1 << 22;
    Result<std::unique_ptr<SoundFile>> file = SoundFile::Open(bytes);
    if (!file)
    {
        Log::Warning(file.error());
        return nullptr;
    }
    SoundSamples sound{(*file)->channels(), (*file)->rate(), std::vector<float>(c_maxSamples)};
    // The buffer starts at full size, 16 MB, and shrinks to what was really read, so a short voice
    // doesn't keep that memory.
    sound.samples.resize((*file)->Read(sound.samples));
    sound.samples.shrink_to_fit();
    return sound.samples.empty() ? nullptr : New<AudioClip>("", std::move(sound));
}

RuntimeRecordManager* RuntimeRecordManager::Instance()
{
    if (!m_instance)
        m_instance = New<RuntimeRecordManager>();
    return m_instance;
}

// Takes the first device. The flag is set even when there is none; deviceName is then empty.
void RuntimeRecordManager::FindDevice()
{
    const std::vector<std::string> devices = Microphone::devices();
    deviceName = devices.empty() ? "" : devices.front();
    isInitDeDevice = true;
    Log::Info("deviceName:" + deviceName);
}

// Returns the current clip in any case. While a recording runs that is the running one, and after
// a failed start it is the earlier one or none, so the result alone doesn't prove that a recording
// began; IsRecording does.
AudioClip* RuntimeRecordManager::StartRecord()
{
    if (!isInitDeDevice)
        FindDevice();
    Log::Info(Format("StartRecord:{0} {1}", deviceName, float(Clock::gameTime())));
    // An earlier search may have found nothing, so a device plugged in since then gets its chance
    // here.
    if (deviceName.empty())
        FindDevice();
    if (IsRecording || deviceName.empty())
    {
        Log::Info("IsRecording now or deviceName is null");
        return audioClip;
    }
    Microphone::End({});
    if (Ref<AudioClip> clip = Microphone::Start(deviceName, false, maxLength, Frequency))
    {
        audioClip = std::move(clip);
        IsRecording = true;
        TimerManager::AddCoroutine(WatchRecording());
    }
    return audioClip;
}

/// Nobody else would turn the microphone off.
Ref<Routine> RuntimeRecordManager::WatchRecording()
{
    // The clip identifies the recording. Once StartRecord has put another in its place, this
    // routine ends and leaves the new one to its own watcher.
    const Ref<AudioClip> own = audioClip;
    const int scripts = LuaState::generation();
    while (IsRecording && audioClip == own)
    {
        // A changed script generation or a paused application ends the recording, and its sound is
        // thrown away.
        if (LuaState::generation() != scripts || Application::paused())
        {
            Ref<AudioClip> dropped;
            StopRecord(dropped);
        }
        co_await NextFrame();
    }
}

// Gives the recorded length as a position in the clip. The result is 0 and the clip null when
// nothing was being recorded; the clip is also null when the position isn't above 0.
std::int32_t RuntimeRecordManager::StopRecord(Ref<AudioClip>& clip)
{
    if (!isInitDeDevice)
        FindDevice();
    Log::Info(Format("StopRecord{0}", float(Clock::gameTime())));
    clip = nullptr;
    if (!IsRecording || deviceName.empty())
    {
        Log::Info("no audio recording now");
        return 0;
    }
    // Has to be read before End.
    const int position = Microphone::Position(deviceName); // unknown once it has ended
    Microphone::End(deviceName);
    Log::Info(Format("StopRecord pos={0}", position));
    // Also lets WatchRecording finish at its next check.
    IsRecording = false;
    if (position > 0)
        clip = audioClip;
    return position;
}

// A negative count writes the whole clip. Otherwise it counts samples per channel: 1000 in stereo
// means 2000 values, and more than the clip holds is cut to its end.
void RuntimeRecordManager::SaveToWav(const AudioClip& clip, const std::string& path, std::int32_t count) const
{
    std::span<const float> values = clip.samples();
    if (count >= 0)
        values = values.first(std::min(values.size(), std::size_t(count) * std::size_t(clip.channels())));
    std::vector<std::int16_t> samples(values.size());
    VoiceUtils::ToShortArray(values, samples);
    OrThrow(Files::Write(path, VoiceFileHelper::ToWav(clip.channels(), clip.rate(), samples)));
    Log::Info(" OK ");
}

void RuntimeRecordManager::PlayRecord(const std::string& path, float voiceSec)
{
    Log::Info("WriteWav:" + path);
    voiceCoroutine.Run(LoadRecord(path, voiceSec));
}

// A missing file is logged as an error and ends the routine before any request. Bytes without
// sound give a null clip, and nothing is played.
Ref<Routine> RuntimeRecordManager::LoadRecord(std::string path, float voiceSec)
{
    Log::Info("ReadWav=" + path);
    if (!Files::Exists(path))
    {
        Log::Error("path not found:" + path);
        co_return;
    }
    const std::string address = "file:///" + path;
    Log::Info("filepath:" + address);
    Ref<WebRequest> request = WebRequest::Get(address)->Send();
    co_await request;
    if (Ref<AudioClip> clip = ReadVoice(request->data()))
        PlayRecord(std::move(clip), voiceSec);
    else
        Log::Info("playclip null");
}

void RuntimeRecordManager::PlayRecord(Ref<AudioClip> clip, float voiceSec)
{
    RuntimeVoiceManager::instance()->PlayVoice(std::move(clip), voiceSec);
}

void RuntimeRecordManager::SetPlayCompelete(Action<> callback)
{
    RuntimeVoiceManager::instance()->SetPlayComplete(std::move(callback));
}
