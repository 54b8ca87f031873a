#pragma once

#include <memory>
#include <span>

struct SoundSamples;

/// Buffer of the sound library.
class SoundBuffer
{
public:
    SoundBuffer(std::span<const float> samples, int channels, int rate);
    ~SoundBuffer();
    SoundBuffer(const SoundBuffer&) = delete;

    /// Converts to one channel for spatial sound, or else to two: the library plays single-channel sounds
    /// too softly.
    static std::shared_ptr<SoundBuffer> Of(const SoundSamples& sound, bool inSpace);

    unsigned id() const { return m_id; }
    int channels() const { return m_channels; }
    double length() const { return m_length; } ///< in seconds

private:
    unsigned m_id = 0;
    int m_channels;
    double m_length;
};
