#pragma once

#include "engine/io/Result.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

/// Interleaved samples from -1 to 1.
struct SoundSamples
{
    int channels = 1;
    int rate = 44100;
    std::vector<float> samples;
};

/// Decodes sound files of all formats that the sound-file library knows. For one thread at a time.
class SoundFile
{
public:
    /// The bytes must outlive it, or belong to `owner`, which it holds.
    static Result<std::unique_ptr<SoundFile>> Open(std::string_view bytes,
                                                   std::shared_ptr<const void> owner = nullptr);
    ~SoundFile();

    int channels() const { return m_channels; }
    int rate() const { return m_rate; }
    /// Frames according to the file; damaged files may claim any number.
    std::int64_t frames() const { return m_frames; }

    /// Returns the number of samples read; fewer than requested only at the end.
    std::size_t Read(std::span<float> into);
    void Rewind();
    /// Reads all remaining samples.
    Result<SoundSamples> ReadAll();

private:
    struct State;

    explicit SoundFile(std::unique_ptr<State> state);

    std::unique_ptr<State> m_state;
    int m_channels = 0;
    int m_rate = 0;
    std::int64_t m_frames = 0;
};

/// Decodes a whole sound. On any thread.
Result<SoundSamples> DecodeSound(std::string_view bytes);
