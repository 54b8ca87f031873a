#pragma once

#include "engine/rendering/textures/Color32.h"

#include <functional>
#include <span>
#include <string>
#include <vector>

/// Pictures that follow each other, and the sound beside them.
struct Film
{
    static constexpr int c_rate = 25; ///< pictures a second

    int width = 64;
    int height = 48;
    int pictures = c_rate;
    std::function<void(int picture, std::span<Color32> pixels)> paint; ///< row 0 is the lowest
    std::vector<float> sound;                                          ///< none for a silent film
    const char* container = "mp4";                                     ///< by the library's name
    int bFrames = 0; ///< frames in a row that need a later one
};

/// Makes the bytes of sound and video files. Equal content gives equal bytes.
namespace Encoder
{
constexpr int c_rate = 44100; ///< samples a second

/// One channel, as a WAV file.
std::string Sound(std::span<const float> samples);
/// The size must be even.
std::string Video(const Film& film);
} // namespace Encoder
