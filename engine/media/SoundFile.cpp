#include "engine/media/SoundFile.h"

#include <sndfile.h>

namespace
{
struct Memory
{
    std::string_view bytes;
    sf_count_t at = 0;
};

SF_VIRTUAL_IO s_fromMemory{
    .get_filelen = [](void* user) { return sf_count_t(static_cast<Memory*>(user)->bytes.size()); },
    .seek =
        [](sf_count_t offset, int whence, void* user)
    {
        auto& memory = *static_cast<Memory*>(user);
        auto size = sf_count_t(memory.bytes.size());
        sf_count_t start = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? memory.at : size;
        // Damaged headers name any offset.
        return memory.at = offset < -start ? 0 : offset > size - start ? size : start + offset;
    },
    .read =
        [](void* to, sf_count_t count, void* user)
    {
        auto& memory = *static_cast<Memory*>(user);
        count = std::clamp<sf_count_t>(count, 0, sf_count_t(memory.bytes.size()) - memory.at);
        std::memcpy(to, memory.bytes.data() + memory.at, std::size_t(count));
        memory.at += count;
        return count;
    },
    .write = [](const void*, sf_count_t, void*) { return sf_count_t(0); },
    .tell = [](void* user) { return static_cast<Memory*>(user)->at; }};
} // namespace

Result<SoundSamples> DecodeSound(std::string_view bytes)
{
    constexpr std::size_t c_mostSamples = std::size_t(1) << 28; // more than 50 minutes of stereo
    constexpr std::size_t c_framesAtOnce = 16384;

    Memory memory{bytes};
    SF_INFO info{};
    std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file(sf_open_virtual(&s_fromMemory, SFM_READ, &info, &memory),
                                                     &sf_close);
    if (!file)
        return Failure{std::string("no sound that can be read: ") + sf_strerror(nullptr)};
    if (info.channels < 1 || info.samplerate < 1)
        return Failure{"a sound needs a channel and a rate"};

    // The header may promise any length, so memory grows with what really comes.
    SoundSamples sound{info.channels, info.samplerate, {}};
    std::vector<float> piece(c_framesAtOnce * std::size_t(info.channels));
    while (sf_count_t frames = sf_readf_float(file.get(), piece.data(), c_framesAtOnce))
    {
        if (frames < 0)
            break;
        sound.samples.insert(sound.samples.end(), piece.begin(), piece.begin() + frames * info.channels);
        if (sound.samples.size() > c_mostSamples)
            return Failure{"the sound is too long"};
    }
    if (sound.samples.empty())
        return Failure{std::string("the sound holds nothing: ") + sf_strerror(file.get())};
    return sound;
}
