#pragma once

#include <span>

/// Sound output: the system's device beside a window, else a buffer that follows the time of the frames.
/// Main thread only.
namespace Sound
{
constexpr int c_rate = 44100;

/// Opens the output at the first call. False, after a line in the log, when there is none.
bool Open();

/// Output of the last frame, interleaved stereo; empty when a device plays it.
std::span<const float> mixed();

/// Silences everything, which goes on meanwhile.
void SetMuted(bool isMuted);

/// Called once a frame: renders a duration into the buffer. `feed` sends the next parts of long sounds.
void Advance(double seconds, void (*feed)());
} // namespace Sound
