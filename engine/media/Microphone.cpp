/*
 * Records from one microphone at a time into a mono clip that the caller already holds while it
 * fills. Start checks the device and the permission, opens the capture device and leaves a
 * recording in shared state. Advance then moves what has arrived into the clip, and End or Reset
 * drops the recording. A simulation replaces the device list and the capture device, so Feed
 * supplies the samples through the same path. The shared state has no lock, so the calls belong on
 * one thread.
 */
#include "engine/media/Microphone.h"

#include "engine/device/Mobile.h"
#include "engine/device/Window.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

namespace
{
using CaptureDevice = std::unique_ptr<ALCdevice, ALCboolean (*)(ALCdevice*)>;

struct Recording
{
    std::string device;
    Ref<AudioClip> clip;
    bool loop = false;
    // Frame of the clip where the next sample goes. The clip has one channel, so samples and
    // frames count the same.
    int position = 0;
    CaptureDevice capture{nullptr, &alcCaptureCloseDevice}; ///< none when simulated
};

struct Simulation
{
    std::vector<std::string> devices;
    bool isAuthorized = true;
    bool answer = true;
};

std::optional<Recording> s_recording;
std::optional<Simulation> s_simulated;

constexpr const char* c_permission = "android.permission.RECORD_AUDIO";

Mobile Support()
{
    return Mobile("androidx.core.app.ActivityCompat");
}

/// A phone keeps the player's answer itself. PCs ask nobody.
bool PhoneAllows()
{
    const Mobile activity = Mobile::currentActivity();
    // Zero is Android's code for a granted permission.
    return !activity || Support().Call<std::int32_t>("checkSelfPermission", activity, c_permission) == 0;
}

void AskOnPhone()
{
    constexpr std::int32_t c_microphoneRequest = 3;
    if (!PhoneAllows())
        Support().Call("requestPermissions", Mobile::currentActivity(),
                       std::vector<std::string>{c_permission}, c_microphoneRequest);
}

// Waits for a frame after the one it was made in. It carries no result, so the caller reads
// isAuthorized() afterwards.
class AuthorizationRequest final : public Waitable
{
public:
    AuthorizationRequest() { AskOnPhone(); }

    bool Advance() override
    {
        if (Clock::frameCount() == m_frame)
            return true;
        // A permission once granted stays, even when the simulated answer is no.
        if (s_simulated)
            s_simulated->isAuthorized = s_simulated->isAuthorized || s_simulated->answer;
        return false;
    }

private:
    std::int64_t m_frame = Clock::frameCount();
};

/// The device's full name; none when there is no such device.
std::optional<std::string> Find(const std::string& device)
{
    std::vector<std::string> all = Microphone::devices();
    // With no devices at all, begin equals end, so an empty name finds nothing either.
    auto found = device.empty() ? all.begin() : std::ranges::find(all, device);
    return found == all.end() ? std::nullopt : std::optional(*found);
}

void Take(std::span<const float> samples)
{
    Recording& recording = *s_recording;
    while (!samples.empty())
    {
        // The wrap waits for the next sample, so a looping recording can report the full length
        // for a while. With 100 frames, position 90 and 25 samples, 10 go to the end and 15 to the
        // start, if Write takes what fits.
        if (recording.loop && recording.position == recording.clip->frames())
            recording.position = 0;
        int taken = recording.clip->Write(samples, recording.position);
        if (taken == 0)
            return;
        recording.position += taken;
        samples = samples.subspan(std::size_t(taken));
    }
    if (!recording.loop && recording.position == recording.clip->frames())
        recording.capture.reset(); // it listens no longer than it must
}
} // namespace

REGISTER(Microphone)
{
    c.Property<&Microphone::devices>("devices");
    c.Property<&Microphone::isAuthorized>("isAuthorized");
    c.Operation<&Microphone::RequestAuthorization>("RequestAuthorization");
    c.Operation<&Microphone::Start>("Start");
    c.Operation<&Microphone::IsRecording>("IsRecording");
    c.Operation<&Microphone::Position>("Position");
    c.Operation<&Microphone::End>("End");
}

std::vector<std::string> Microphone::devices()
{
    if (s_simulated)
        return s_simulated->devices;
    std::vector<std::string> names;
    // The names follow each other, an empty one ends them.
    const char* name = Window::isOpen() ? alcGetString(nullptr, ALC_CAPTURE_DEVICE_SPECIFIER) : nullptr;
    // Steps over a name and its closing zero: after "mic" it moves by 4.
    for (; name && *name; name += names.back().size() + 1)
        names.emplace_back(name);
    return names;
}

bool Microphone::isAuthorized()
{
    return (!s_simulated || s_simulated->isAuthorized) && PhoneAllows();
}

Ref<Waitable> Microphone::RequestAuthorization()
{
    return New<AuthorizationRequest>();
}

Ref<AudioClip> Microphone::Start(const std::string& device, bool loop, int seconds, int rate)
{
    std::optional<std::string> name = Find(device);
    if (!name || !isAuthorized())
        return nullptr;
    // The division tests the product without overflowing: at 44100 Hz, 48695 seconds still fit an
    // int.
    if (seconds < 1 || rate < 1 || seconds > std::numeric_limits<int>::max() / rate)
        throw std::invalid_argument("a recording needs a length and a rate");
    // The checks above leave a running recording alone; from here on it is gone, even when the new
    // device fails to open. The old device closes before the new one opens, as both may be the
    // same.
    s_recording.reset();

    Recording recording{
        .device = *name, .clip = New<AudioClip>(*name, seconds * rate, 1, rate), .loop = loop};
    if (!s_simulated)
    {
        // Holds a second, should a frame take that long.
        recording.capture.reset(
            alcCaptureOpenDevice(name->c_str(), ALCuint(rate), AL_FORMAT_MONO_FLOAT32, rate));
        if (!recording.capture)
        {
            Log::Warning("The microphone \"" + *name + "\" cannot record");
            return nullptr;
        }
        alcCaptureStart(recording.capture.get());
    }
    s_recording = std::move(recording);
    return s_recording->clip;
}

bool Microphone::IsRecording(const std::string& device)
{
    return s_recording && (device.empty() || device == s_recording->device);
}

int Microphone::Position(const std::string& device)
{
    return IsRecording(device) ? s_recording->position : 0;
}

void Microphone::End(const std::string& device)
{
    if (IsRecording(device))
        s_recording.reset();
}

void Microphone::Simulate(std::vector<std::string> devices, bool isAuthorized, bool answer)
{
    // Ends the recording first, since its device may be missing from the new list.
    s_recording.reset();
    s_simulated = {std::move(devices), isAuthorized, answer};
}

void Microphone::Feed(const std::vector<float>& samples)
{
    if (s_recording)
        Take(samples);
}

void Microphone::Advance()
{
    if (!s_recording || !s_recording->capture)
        return;
    ALCint ready = 0;
    // Asks how many frames wait, since the library refuses a request for more than it holds.
    alcGetIntegerv(s_recording->capture.get(), ALC_CAPTURE_SAMPLES, 1, &ready);
    std::vector<float> samples(std::size_t(std::max(ready, 0)));
    alcCaptureSamples(s_recording->capture.get(), samples.data(), ready);
    Take(samples);
}

void Microphone::Reset()
{
    s_recording.reset();
    s_simulated.reset();
}
