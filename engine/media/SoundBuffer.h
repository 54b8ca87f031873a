#pragma once

#include <span>

/// Samples as the sound library keeps them.
class SoundBuffer
{
public:
    SoundBuffer(std::span<const float> samples, int channels, int rate);
    ~SoundBuffer();
    SoundBuffer(const SoundBuffer&) = delete;

    unsigned id() const { return m_id; }
    int channels() const { return m_channels; }

private:
    unsigned m_id = 0;
    int m_channels;
};
