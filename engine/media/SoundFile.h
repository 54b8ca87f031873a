#pragma once

#include "engine/io/Result.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

/// Samples from -1 to 1; those of all channels at one moment stand beside each other.
struct SoundSamples
{
    int channels = 1;
    int rate = 44100;
    std::vector<float> samples;
};

/// Decodes a sound file of any kind that the sound-file library knows. Used by one thread at a time.
class SoundFile
{
public:
    /// The bytes must outlast it, or belong to the owner, which it holds.
    static Result<std::unique_ptr<SoundFile>> Open(std::string_view bytes,
                                                   std::shared_ptr<const void> owner = nullptr);
    ~SoundFile();

    int channels() const { return m_channels; }
    int rate() const { return m_rate; }
    /// Of each channel, as the file has it; damaged ones claim anything.
    std::int64_t frames() const { return m_frames; }

    /// Gives the number of samples read; fewer than there is room for only at the end.
    std::size_t Read(std::span<float> into);
    void Rewind();
    /// All that is left.
    Result<SoundSamples> ReadAll();

private:
    struct State;

    explicit SoundFile(std::unique_ptr<State> state);

    std::unique_ptr<State> m_state;
    int m_channels = 0;
    int m_rate = 0;
    std::int64_t m_frames = 0;
};

/// The whole sound at once. On any thread.
Result<SoundSamples> DecodeSound(std::string_view bytes);
