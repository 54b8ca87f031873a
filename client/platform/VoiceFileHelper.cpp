/*
 * Turns WAV bytes into audio clips and clips back into WAV bytes. Reading goes from
 * FileToAudioClip, which first confines the path to the data folders, to ByteToAudioClip, which
 * takes the header's fields at fixed offsets and scales the samples to floats. Writing goes from
 * AudioClipToByte, which rounds the floats to 16-bit numbers, to ToWav, which puts a 44-byte head
 * before them. Damaged input and values out of range end in exceptions; a path outside the folders
 * gives null.
 */
#include "client/platform/VoiceFileHelper.h"

#include "client/core/AssetDefine.h"
#include "engine/io/Files.h"
#include "engine/io/OrThrow.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using AssetManagement::AssetDefine;

REGISTER(VoiceFileHelper)
{
    c.Operation<&VoiceFileHelper::FileToAudioClip>("FileToAudioClip");
    c.Operation<&VoiceFileHelper::ByteToAudioClip>("ByteToAudioClip");
    c.Operation<&VoiceFileHelper::AudioClipToByte>("AudioClipToByte");
}

namespace
{
static_assert(std::endian::native == std::endian::little, "numbers stand in the file as in memory");

constexpr std::uint16_t c_pcm = 1;

// The width of T is the width of the field in the file, so callers cast to the exact type. Passing
// an int where two bytes belong would shift everything after it.
template <class T>
void Append(std::string& bytes, T number)
{
    bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
}

/// The file may end anywhere and name any size.
std::string_view Piece(std::string_view bytes, std::size_t offset, std::size_t size)
{
    // The size is compared with what is left after the offset, since offset plus size could wrap
    // around. The first test keeps that subtraction from going below zero.
    if (offset > bytes.size() || size > bytes.size() - offset)
        throw std::runtime_error("The WAV data end too early");
    return bytes.substr(offset, size);
}

template <class T>
T ReadAt(std::string_view bytes, std::size_t offset)
{
    T number;
    // Copied rather than cast, because a field may stand at an address that is not aligned for T.
    std::memcpy(&number, Piece(bytes, offset, sizeof number).data(), sizeof number);
    return number;
}

/// From -1 to 1. Samples of 8 bits have no sign.
float ToValue(std::string_view sample)
{
    constexpr float c_max = 2147483648.0f;
    switch (sample.size())
    {
    case 1:
        // 0 becomes -1, 128 becomes 0 and 255 about 0.99.
        return static_cast<float>(static_cast<unsigned char>(sample[0]) - 128) / 128;
    case 2:
        return static_cast<float>(ReadAt<std::int16_t>(sample, 0)) / 32767;
    default:
        std::int32_t number = 0; // shorter ones fill its upper bytes
        // For 24 bits the copy starts at the second byte and the lowest stays 0. The bytes 00 00
        // 40 become 0x40000000, which gives 0.5 and keeps the sign in the top bit.
        std::memcpy(reinterpret_cast<char*>(&number) + sizeof number - sample.size(), sample.data(),
                    sample.size());
        return static_cast<float>(number) / c_max;
    }
}

/// The file's real path; none when it lies elsewhere.
std::optional<std::string> InDataFolders(const std::string& path)
{
    auto plain = [](const std::string& name) { return std::filesystem::absolute(name).lexically_normal(); };
    // Made absolute and freed of ".." before it is compared, so that the comparison sees where the
    // path leads and not how it is spelled.
    const std::filesystem::path file = plain(path);
    for (const std::string& folder : {AssetDefine::persistentDataPath(), AssetDefine::dataPath()})
        if (Result<std::string> inside = Files::Join(folder, file.lexically_relative(plain(folder)).string()))
            return *inside;
    return {};
}
} // namespace

Ref<AudioClip> VoiceFileHelper::FileToAudioClip(const std::string& path)
{
    const std::optional<std::string> file = InDataFolders(path);
    if (!file)
    {
        Log::Warning("Only sounds in the game's data folders can be read: " + path);
        return nullptr;
    }
    return ByteToAudioClip(OrThrow(Files::ReadBytes(*file)));
}

Ref<AudioClip> VoiceFileHelper::ByteToAudioClip(std::string_view bytes)
{
    const std::size_t formatSize = ReadAt<std::uint32_t>(bytes, 16);
    const auto code = ReadAt<std::uint16_t>(bytes, 20);
    const int channels = ReadAt<std::uint16_t>(bytes, 22);
    const int rate = ReadAt<std::int32_t>(bytes, 24);
    const int bits = ReadAt<std::uint16_t>(bytes, 34);
    // The channels are a divisor further down, so zero must be refused here.
    if (channels < 1 || rate < 1)
        throw std::runtime_error("A WAV file needs a channel and a rate");
    constexpr std::uint16_t c_known[] = {c_pcm, 2, 3, 7, 65534}; // read alike, whatever they mean
    if (std::ranges::find(c_known, code) == std::end(c_known))
        Log::Warning(Format("Unknown wav code format:{0}", code));
    if (bits != 8 && bits != 16 && bits != 24 && bits != 32)
        throw std::runtime_error(Format("{0} bit depth is not supported.", bits));

    // The next chunk's size stands 24 bytes plus the format's length into the file. With a format
    // of 16 bytes that is 40, and the samples begin at 44.
    const std::size_t sizeAt = 24 + formatSize, sampleSize = static_cast<std::size_t>(bits) / 8;
    const std::string_view data = Piece(bytes, sizeAt + 4, ReadAt<std::uint32_t>(bytes, sizeAt));
    SoundSamples sound{channels, rate, {}};
    // Rounded down to whole moments of all channels: 10 bytes of 16-bit stereo are 5 samples, of
    // which 4 are kept.
    sound.samples.resize(data.size() / sampleSize / static_cast<std::size_t>(channels) *
                         static_cast<std::size_t>(channels));
    for (std::size_t i = 0; i < sound.samples.size(); ++i)
        sound.samples[i] = ToValue(data.substr(i * sampleSize, sampleSize));
    return New<AudioClip>("wav", std::move(sound));
}

std::string VoiceFileHelper::AudioClipToByte(const AudioClip& clip)
{
    std::vector<std::int16_t> samples;
    samples.reserve(clip.samples().size());
    for (float value : clip.samples())
    {
        const float rounded = std::nearbyint(value * 32767);
        // Written as a negation so that NaN, which fails both comparisons, is refused too. 1.0
        // becomes 32767 and passes; 1.1 becomes 36044 and throws.
        if (!(rounded >= -32768 && rounded <= 32767))
            throw std::out_of_range("The sound is too loud for a WAV file");
        samples.push_back(static_cast<std::int16_t>(rounded));
    }
    std::string bytes = ToWav(clip.channels(), clip.rate(), samples);
    Log::Info(Format("bytes={0}", bytes.size()));
    return bytes;
}

std::string VoiceFileHelper::ToWav(int channels, int rate, std::span<const std::int16_t> samples)
{
    const auto dataSize = static_cast<std::uint32_t>(samples.size_bytes());
    std::string bytes;
    bytes.reserve(c_headSize + samples.size_bytes());
    bytes += "RIFF";
    // RIFF counts what follows its first 8 bytes. One second of mono at 16000 Hz has 32000 bytes
    // of samples, so 32036 is written here and 32000 as the bytes per second.
    Append(bytes, dataSize + c_headSize - 8);
    bytes += "WAVEfmt ";
    Append(bytes, std::uint32_t(16));
    Append(bytes, c_pcm);
    Append(bytes, static_cast<std::uint16_t>(channels));
    Append(bytes, std::int32_t(rate));
    Append(bytes, std::int32_t(rate * channels * 2));
    Append(bytes, static_cast<std::uint16_t>(channels * 2));
    Append(bytes, std::uint16_t(16));
    bytes += "data";
    Append(bytes, dataSize);
    return bytes.append(reinterpret_cast<const char*>(samples.data()), samples.size_bytes());
}
