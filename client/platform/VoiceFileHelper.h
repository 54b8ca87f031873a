#pragma once

#include "engine/media/AudioClip.h"

/// Sounds as WAV files of 16-bit samples, in memory.
class VoiceFileHelper
{
public:
    REGISTERED_VALUE(VoiceFileHelper)

    /// Only from the folders that the game keeps its data in; none, with a warning, from anywhere else.
    static Ref<AudioClip> FileToAudioClip(const std::string& path);
    static Ref<AudioClip> ByteToAudioClip(std::string_view bytes);
    /// An error when a value is too loud for the file.
    static std::string AudioClipToByte(const AudioClip& clip);

    static constexpr std::int32_t c_headSize = 44;
    /// The samples of all channels at one moment stand beside each other.
    static std::string ToWav(int channels, int rate, std::span<const std::int16_t> samples);
};
