/*
 * Keeps a sound in one of two states: encoded bytes with the frame count that the file claims, or
 * decoded samples. The loader and the web request choose the state at creation; the first access
 * to samples, or a request for a mixer buffer, decodes the clip for good. Until then Stream can
 * open decoders over the shared bytes, and afterwards it gives null. A caller that wants to stream
 * must therefore ask for that before it calls Buffer, Read or Write.
 */
#include "engine/media/AudioClip.h"

#include "engine/assets/AssetKinds.h"
#include "engine/assets/WebRequest.h"
#include "engine/media/SoundBuffer.h"
#include "engine/media/SoundStream.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

namespace
{
// `count` is in samples, not frames, and is limited to the size of the clip before memory is
// reserved. With 60 samples left, a request for 100 returns 60. Asking for the size already
// decodes the clip.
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

// Turns a failed result into an exception, so that ReadClip can use results as plain values.
template <class T>
T Get(Result<T> result)
{
    if (!result)
        throw std::runtime_error(result.error());
    return *std::move(result);
}

AssetMaker ReadClip(AssetFile file)
{
    constexpr std::int64_t c_long = 10, c_longest = 4 * 3600; // seconds
    // The name is taken before the bytes are moved out of `file`.
    std::string name = file.objectName();
    auto bytes = std::make_shared<const std::string>(std::move(file.bytes));
    std::shared_ptr<SoundFile> opened = Get(SoundFile::Open(*bytes, bytes));
    const std::int64_t seconds = opened->frames() / opened->rate();
    // Whole seconds count: at a rate of 44100, 440999 frames give 9 and are decoded now, 441000
    // give 10 and stay encoded. A claimed length beyond four hours or the range of int is not
    // relied on; decoding shows the real one. The samples are moved out of the maker, so it can
    // deliver them once.
    if (seconds < c_long || seconds > c_longest || opened->frames() > std::numeric_limits<int>::max())
        return [name, sound = std::make_shared<SoundSamples>(Get(opened->ReadAll()))](AssetObjects& made)
        { made.push_back(New<AudioClip>(name, std::move(*sound))); };
    // Decodes a single frame as a test, so that a file without sound fails here and not when it is
    // played.
    std::vector<float> first(std::size_t(opened->channels()));
    if (opened->Read(first) == 0)
        throw std::runtime_error("the sound holds nothing");
    return [name, bytes, opened](AssetObjects& made)
    { made.push_back(New<AudioClip>(name, bytes, *opened)); };
}

const bool s_kind = AssetKinds::Add(
    {.extensions = {".ogg", ".wav", ".mp3"}, .gives = {&ClassOf<AudioClip>}, .read = &ReadClip});

SoundSamples Silence(int frames, int channels, int rate)
{
    constexpr int c_most = 1 << 26; // samples: 256 MiB, which play for more than twenty minutes
    if (frames < 0 || channels < 1 || rate < 1)
        throw std::invalid_argument("a sound needs a length, a channel and a rate");
    // Divides instead of multiplying, which could overflow: two channels allow 33554432 frames.
    if (frames > c_most / channels)
        throw std::invalid_argument("a sound of that length does not fit in memory");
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
    // Each read of the property copies the reply and makes a new clip, so a caller should keep the
    // one it got.
    constexpr auto clip = [](WebRequest& request) { return AudioClip::Of(request); };
    c.Property<clip>("audioClip");
}

Ref<AudioClip> AudioClip::Of(const WebRequest& request)
{
    // Decoded as it plays: a small file can hold hours of silence.
    auto bytes = std::make_shared<const std::string>(request.data());
    Result<std::unique_ptr<SoundFile>> file = SoundFile::Open(*bytes, bytes);
    // The clip stores its frame count as int, hence the upper limit.
    if (file && (*file)->frames() > 0 && (*file)->frames() <= std::numeric_limits<int>::max())
        return New<AudioClip>("", std::move(bytes), **file);
    // The query may hold what lets its reader log in.
    Log::Warning(request.url().substr(0, request.url().find('?')) + ": " +
                 (file ? "the sound has no length" : file.error()));
    return nullptr;
}

AudioClip::AudioClip(std::string name, SoundSamples sound) : m_sound(std::move(sound))
{
    setName(std::move(name));
}

// Leaves the samples empty and keeps the bytes; a set `m_file` is what marks the clip as encoded.
// The frame count must fit an int.
AudioClip::AudioClip(std::string name, std::shared_ptr<const std::string> bytes, const SoundFile& file)
    : AudioClip(std::move(name), SoundSamples{file.channels(), file.rate(), {}})
{
    m_file = std::move(bytes);
    m_framesInFile = int(file.frames());
}

AudioClip::AudioClip(std::string name, int frames, int channels, int rate)
    : AudioClip(std::move(name), Silence(frames, channels, rate))
{
}

// May drop when a damaged file is decoded, since the count then comes from the samples that were
// really there.
int AudioClip::frames() const
{
    return m_file ? m_framesInFile : int(m_sound.samples.size()) / m_sound.channels;
}

void AudioClip::Decode() const
{
    // The bytes are given up first, so decoding runs once even if it fails. A failure leaves an
    // empty clip.
    if (auto file = std::exchange(m_file, nullptr))
        m_sound.samples = DecodeSound(*file).ValueOr({}).samples;
}

std::span<const float> AudioClip::samples() const
{
    Decode();
    return m_sound.samples;
}

std::span<const float> AudioClip::From(int frame) const
{
    Decode(); // a damaged file holds fewer frames than it claims
    if (frame < 0 || frame >= frames())
        return {};
    // Samples of the channels alternate, so frame 100 of a stereo clip starts at sample 200.
    return samples().subspan(std::size_t(frame) * std::size_t(channels()));
}

// Counts in samples: from frame 90 of 100 in stereo, at most 20 are copied.
int AudioClip::Read(std::span<float> into, int fromFrame) const
{
    std::span<const float> from = From(fromFrame);
    std::size_t count = std::min(from.size(), into.size());
    std::copy_n(from.begin(), count, into.begin());
    return int(count);
}

// Overwrites in place and does not lengthen the clip; what reaches past the end is left out. From
// has decoded the clip by the time `m_sound` is written.
int AudioClip::Write(std::span<const float> samples, int fromFrame)
{
    std::size_t count = std::min(From(fromFrame).size(), samples.size());
    if (count == 0)
        return 0;
    std::copy_n(samples.begin(), count, m_sound.samples.begin() + std::ptrdiff_t(fromFrame) * channels());
    // Buffers made from the old samples are dropped, and Buffer builds new ones on demand.
    m_buffers = {};
    return int(count);
}

std::shared_ptr<SoundBuffer> AudioClip::Buffer(bool inSpace) const
{
    Decode();
    // The flag is the index: 0 for plain, 1 for spatial playback. Each kind is built on first use
    // and then shared.
    auto& buffer = m_buffers[inSpace];
    if (!buffer)
        buffer = SoundBuffer::Of(m_sound, inSpace);
    return buffer;
}

std::unique_ptr<SoundStream> AudioClip::Stream() const
{
    if (!m_file)
        return nullptr;
    // Each call opens a decoder of its own over the same bytes, so several can play one clip at
    // different positions. They share ownership of the bytes and outlast a later Decode.
    Result<std::unique_ptr<SoundFile>> file = SoundFile::Open(*m_file, m_file);
    return file ? std::make_unique<SoundStream>(*std::move(file)) : nullptr;
}
