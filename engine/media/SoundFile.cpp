/*
 * Decodes sound from bytes in memory with libsndfile, which reaches them through callbacks that
 * keep a position. Open checks the channels and the rate of the header, Read hands out interleaved
 * samples, and ReadAll and DecodeSound gather them. Reading shares one position, so ReadAll
 * continues where the last Read stopped.
 */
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
        // The comparisons below come before the sum, which might overflow. With 100 bytes and
        // position 40, a relative 80 lands at 100 and -50 at 0. The position thus stays between 0
        // and the size, which `read` relies on.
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

// The library keeps the address of `memory`, so a state stays in one place on the heap. `file` is
// the last member and so closes first, while the bytes still exist.
struct SoundFile::State
{
    Memory memory;
    std::shared_ptr<const void> owner;
    SF_INFO info{};
    std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file{nullptr, &sf_close};
};

// The other fields read m_state, not the argument, which is empty after the move. So m_state has
// to stay the first member.
SoundFile::SoundFile(std::unique_ptr<State> state)
    : m_state(std::move(state))
    , m_channels(m_state->info.channels)
    , m_rate(m_state->info.samplerate)
    , m_frames(m_state->info.frames)
{
}

SoundFile::~SoundFile() = default;

Result<std::unique_ptr<SoundFile>> SoundFile::Open(std::string_view bytes, std::shared_ptr<const void> owner)
{
    auto state = std::make_unique<State>(State{.memory = {bytes}, .owner = std::move(owner)});
    state->file.reset(sf_open_virtual(&s_fromMemory, SFM_READ, &state->info, &state->memory));
    if (!state->file)
        return Failure{std::string("no sound that can be read: ") + sf_strerror(nullptr)};
    if (state->info.channels < 1 || state->info.samplerate < 1)
        return Failure{"a sound needs a channel and a rate"};
    // Both decide how much memory a moment of it takes.
    constexpr int c_maxChannels = 32, c_highestRate = 768'000;
    if (state->info.channels > c_maxChannels || state->info.samplerate > c_highestRate)
        return Failure{"the sound claims to have " + std::to_string(state->info.channels) + " channels at " +
                       std::to_string(state->info.samplerate) + " Hz"};
    return std::unique_ptr<SoundFile>(new SoundFile(std::move(state)));
}

std::size_t SoundFile::Read(std::span<float> into)
{
    // Counts whole frames: room for 10 samples at 3 channels reads 9. A span smaller than one
    // frame gives 0, which callers take for the end, and so does a negative count.
    auto room = sf_count_t(into.size()) / m_channels;
    return std::size_t(std::max<sf_count_t>(sf_readf_float(m_state->file.get(), into.data(), room), 0)) *
           std::size_t(m_channels);
}

void SoundFile::Rewind()
{
    sf_seek(m_state->file.get(), 0, SEEK_SET);
}

Result<SoundSamples> SoundFile::ReadAll()
{
    constexpr std::size_t c_maxSamples = std::size_t(1) << 28; // more than 50 minutes of stereo
    constexpr std::size_t c_framesAtOnce = 16384;

    // The header may promise any length, so memory grows with what really comes.
    SoundSamples sound{m_channels, m_rate, {}};
    std::vector<float> piece(c_framesAtOnce * std::size_t(m_channels));
    while (std::size_t count = Read(piece))
    {
        sound.samples.insert(sound.samples.end(), piece.begin(), piece.begin() + std::ptrdiff_t(count));
        // Checked after each piece, so the samples pass the limit by one piece at most.
        if (sound.samples.size() > c_maxSamples)
            return Failure{"the sound is too long"};
    }
    if (sound.samples.empty())
        return Failure{std::string("the sound holds nothing: ") + sf_strerror(m_state->file.get())};
    return sound;
}

Result<SoundSamples> DecodeSound(std::string_view bytes)
{
    // The bytes need to last only for this call, as the samples are copied out.
    Result<std::unique_ptr<SoundFile>> file = SoundFile::Open(bytes);
    return file ? (*file)->ReadAll() : Failure{file.error()};
}
