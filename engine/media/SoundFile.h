#pragma once

#include "engine/io/Result.h"

#include <string_view>
#include <vector>

/// Samples from -1 to 1; those of all channels at one moment stand beside each other.
struct SoundSamples
{
    int channels = 1;
    int rate = 44100;
    std::vector<float> samples;
};

/// Decodes a whole sound file of any kind that the sound-file library knows. On any thread.
Result<SoundSamples> DecodeSound(std::string_view bytes);
