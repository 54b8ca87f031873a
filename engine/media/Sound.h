#pragma once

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

/// For the frame: lets so much time sound into the buffer. Long sounds get their next pieces in `feed`.
void Advance(double seconds, void (*feed)());
} // namespace Sound
