#pragma once

#include <memory>
#include <span>

/// The way out for all sound: the system's device beside a window, else a buffer that grows with the frames' time.
/// Main thread only.
namespace Sound
{
constexpr int c_rate = 44100;

/// Opens the way out at the first call. False when there is none, which the log has told.
bool Open();

/// What the last frame's time sounded like, left and right beside each other; empty when a device plays it.
std::span<const float> mixed();

/// For the frame: lets so much time sound into the buffer.
void Advance(double seconds);
} // namespace Sound

/// Samples as the sound library keeps them.
class SoundBuffer
{
public:
    SoundBuffer(std::span<const float> samples, int channels, int rate);
    ~SoundBuffer();
    SoundBuffer(const SoundBuffer&) = delete;

    unsigned id() const { return m_id; }
    int channels() const { return m_channels; }
    double length() const { return m_length; }

private:
    unsigned m_id = 0;
    int m_channels;
    double m_length;
};
