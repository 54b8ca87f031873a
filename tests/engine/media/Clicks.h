#pragma once

#include "engine/media/Sound.h"

#include <algorithm>
#include <cmath>
#include <utility>

/// Largest jump between two samples of the last frame's sound, on the left, where `last` came before it. A large one is
/// heard as a click.
inline float LargestJump(float& last)
{
    float largest = 0;
    for (std::size_t i = 0; i < Sound::mixed().size(); i += 2)
        largest = std::max(largest, std::abs(Sound::mixed()[i] - std::exchange(last, Sound::mixed()[i])));
    return largest;
}
