#pragma once

#include "engine/lua/LuaState.h"

#include <span>

#include <nlohmann/json_fwd.hpp>

/// Prepares voice messages for their way to the server: packs the sound and signs the queries.
class VoiceUtils
{
public:
    REGISTERED_VALUE(VoiceUtils)

    static constexpr std::int32_t c_speech = 32; ///< 32 kbit/s on average; presets are those of the encoder

    /// Encodes a WAV file, given by its path or as its bytes, which begin with "RIFF". The MP3 file is replaced
    /// as a whole.
    static void WaveToMP3(const std::string& wav, const std::string& mp3File, std::int32_t preset = c_speech);

    /// The output must have room for all.
    static void ToShortArray(std::span<const float> input, std::span<std::int16_t> output);
    static void ToFloatArray(std::span<const std::int16_t> input, std::span<float> output,
                             std::int32_t length);
    static std::int16_t ToShort(float value); ///< cut towards zero, and clamped

    // BZip2. What does not unpack, or not to a sensible size, is an error.
    static std::string CompressByteToByte(std::string_view bytes);
    static std::string DecompressByteToByte(std::string_view bytes);

    /// A signed query out of a table's values.
    static std::string GenServiceMessageVoice(const nlohmann::json& table);
    /// Without the characters that the voice server does not take, the rest in percent form.
    static std::string EscapeURLExt(std::string_view text);
    static std::string ReplaceSpecialCharExt(std::string_view text);
    static std::string UrlEncode(std::string_view text); ///< every byte in percent form
    static bool PHPSpecialChar(std::string_view text) { return text == "." || text == "-" || text == "_"; }
    static bool isNumberChar(std::string_view character);
};
