/*
 * Opens the sound library once, and mixes into a buffer when no device plays. Beside a window it
 * takes the system's default device, which plays by itself; without one, or when that fails, it
 * takes a loopback device that makes sound only when Advance asks for it. s_render tells the two
 * apart: it is set for the loopback device alone, and Advance does nothing without it. The span
 * from mixed() holds until the next Advance.
 */
#include "engine/media/Sound.h"

#include "engine/device/Window.h"
#include "engine/objects/Log.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

namespace
{
LPALCRENDERSAMPLESSOFT s_render = nullptr; ///< none when a device plays by itself

/// Open until the program ends.
struct Output
{
    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;

    ~Output()
    {
        if (context)
        {
            // The context must not be current when it is destroyed, and the device closes only
            // after its context is gone.
            alcMakeContextCurrent(nullptr);
            alcDestroyContext(context);
        }
        if (device)
            alcCloseDevice(device);
    }
};
Output s_output;

std::vector<float> s_mixed;
double s_owed = 0; ///< frames of sound that time has passed for

template <class F>
F Extension(const char* name)
{
    return reinterpret_cast<F>(alcGetProcAddress(nullptr, name));
}

bool OpenContext(ALCdevice* device, std::vector<ALCint> attributes)
{
    // Crowds are loud: the library's own limit is 256 sounds.
    attributes.insert(attributes.end(), {ALC_MONO_SOURCES, 1024, ALC_HRTF_SOFT, ALC_FALSE, 0});
    Output output{device};
    output.context = device ? alcCreateContext(device, attributes.data()) : nullptr;
    if (!output.context || !alcMakeContextCurrent(output.context))
        return false;
    // The local object now holds the empty former output. On the failing path above, it closes the
    // device and the context itself.
    std::swap(s_output, output);
    alDistanceModel(AL_NONE); // sources work out their own
    return true;
}

bool OpenAny()
{
    if (Window::isOpen())
    {
        if (OpenContext(alcOpenDevice(nullptr), {}))
            return true;
        Log::Warning("There is no sound device, so nothing will be heard");
    }
    auto open = Extension<LPALCLOOPBACKOPENDEVICESOFT>("alcLoopbackOpenDeviceSOFT");
    auto render = Extension<LPALCRENDERSAMPLESSOFT>("alcRenderSamplesSOFT");
    if (open && render &&
        OpenContext(open(nullptr), {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT,
                                    ALC_FLOAT_SOFT, ALC_FREQUENCY, Sound::c_rate}))
    {
        s_render = render;
        return true;
    }
    Log::Error("The sound library does not start");
    return false;
}
} // namespace

bool Sound::Open()
{
    // A failure is kept too, and a window opened after the first call changes nothing.
    static const bool s_open = OpenAny();
    return s_open;
}

std::span<const float> Sound::mixed()
{
    return s_mixed;
}

void Sound::SetMuted(bool isMuted)
{
    if (s_output.context)
        alListenerf(AL_GAIN, isMuted ? 0 : 1);
}

void Sound::Advance(double seconds, void (*feed)())
{
    if (!s_render)
        return;
    constexpr std::int64_t c_atOnce = c_rate / 4, c_kept = 10 * c_rate; // frames
    s_mixed.clear();
    s_owed += seconds * c_rate;
    // Fractions of a frame wait for the next call: 1/48 s brings 918.75, so the first call renders
    // 918 and the second 919. The small addition keeps a rounding error from holding back a whole
    // frame.
    for (auto left = std::int64_t(s_owed + 1e-6); left > 0;)
    {
        // Long sounds need new parts before each piece, or they would run dry when much time
        // passes at once.
        feed();
        auto frames = std::min(left, c_atOnce);
        // A test may let hours pass in one frame; only the end of them is kept.
        if (s_mixed.size() >= std::size_t(c_kept) * 2)
            s_mixed.clear();
        s_mixed.resize(s_mixed.size() + std::size_t(frames) * 2);
        s_render(s_output.device, s_mixed.data() + s_mixed.size() - std::size_t(frames) * 2,
                 ALCsizei(frames));
        left -= frames;
        s_owed -= double(frames);
    }
}
