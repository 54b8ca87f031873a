#include "engine/media/AudioClip.h"

#include "engine/assets/AssetKinds.h"
#include "engine/assets/WebRequest.h"
#include "engine/media/SoundBuffer.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

namespace
{
std::vector<float> ReadSamples(AudioClip& clip, int fromFrame, int count)
{
    std::vector<float> samples(std::size_t(std::clamp(count, 0, int(clip.samples().size()))));
    samples.resize(std::size_t(clip.Read(samples, fromFrame)));
    return samples;
}

int WriteSamples(AudioClip& clip, const std::vector<float>& samples, int fromFrame)
{
    return clip.Write(samples, fromFrame);
}

AssetMaker ReadClip(AssetFile file)
{
    Result<SoundSamples> decoded = DecodeSound(file.bytes);
    if (!decoded)
        throw std::runtime_error(decoded.error());
    return [sound = std::make_shared<SoundSamples>(*std::move(decoded)), name = file.objectName()](
               AssetObjects& made) { made.push_back(New<AudioClip>(name, std::move(*sound))); };
}

const bool s_kind = AssetKinds::Add(
    {.extensions = {".ogg", ".wav", ".mp3"}, .gives = {&ClassOf<AudioClip>}, .read = &ReadClip});

SoundSamples Silence(int frames, int channels, int rate)
{
    if (frames < 0 || channels < 1 || rate < 1 || frames > std::numeric_limits<int>::max() / channels)
        throw std::invalid_argument("a sound needs a length, a channel and a rate");
    return {channels, rate, std::vector<float>(std::size_t(frames) * std::size_t(channels))};
}
} // namespace

REGISTER(AudioClip, Asset)
{
    c.Constructor<std::string, int, int, int>();
    c.Property<&AudioClip::frames>("frames");
    c.Property<&AudioClip::channels>("channels");
    c.Property<&AudioClip::rate>("rate");
    c.Property<&AudioClip::length>("length");
    c.Operation<&ReadSamples>("Read");
    c.Operation<&WriteSamples>("Write");
}

EXTEND(WebRequest)
{
    constexpr auto clip = [](WebRequest& request) { return AudioClip::Of(request); };
    c.Property<clip>("audioClip");
}

Ref<AudioClip> AudioClip::Of(const WebRequest& request)
{
    Result<SoundSamples> sound = DecodeSound(request.data());
    if (sound)
        return New<AudioClip>("", *std::move(sound));
    Log::Warning(request.url() + ": " + sound.error());
    return nullptr;
}

AudioClip::AudioClip(std::string name, SoundSamples sound) : m_sound(std::move(sound))
{
    setName(std::move(name));
}

AudioClip::AudioClip(std::string name, int frames, int channels, int rate)
    : AudioClip(std::move(name), Silence(frames, channels, rate))
{
}

std::span<const float> AudioClip::From(int frame) const
{
    if (frame < 0 || frame >= frames())
        return {};
    return samples().subspan(std::size_t(frame) * std::size_t(channels()));
}

int AudioClip::Read(std::span<float> into, int fromFrame) const
{
    std::span<const float> from = From(fromFrame);
    std::size_t count = std::min(from.size(), into.size());
    std::copy_n(from.begin(), count, into.begin());
    return int(count);
}

int AudioClip::Write(std::span<const float> samples, int fromFrame)
{
    std::size_t count = std::min(From(fromFrame).size(), samples.size());
    if (count == 0)
        return 0;
    std::copy_n(samples.begin(), count, m_sound.samples.begin() + std::ptrdiff_t(fromFrame) * channels());
    m_flat.reset();
    m_inSpace.reset();
    return int(count);
}

std::shared_ptr<SoundBuffer> AudioClip::Buffer(bool inSpace) const
{
    // Only one and two channels play as they are; more come from one place too.
    if (channels() == 1 || (channels() == 2 && !inSpace))
    {
        if (!m_flat)
            m_flat = std::make_shared<SoundBuffer>(samples(), channels(), rate());
        return m_flat;
    }
    if (!m_inSpace)
        m_inSpace = std::make_shared<SoundBuffer>(MixedDown(), 1, rate());
    return m_inSpace;
}

std::vector<float> AudioClip::MixedDown() const
{
    std::vector<float> mixed(std::size_t(frames()), 0.0f);
    for (std::size_t i = 0; i < m_sound.samples.size(); ++i)
        mixed[i / std::size_t(channels())] += m_sound.samples[i] / float(channels());
    return mixed;
}
