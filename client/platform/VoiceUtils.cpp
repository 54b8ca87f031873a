/*
 * Prepares voice data for transport: encodes sound as MP3 with LAME, converts samples between
 * floats and 16-bit numbers, packs bytes with bzip2 and builds signed queries. WaveToMP3 loads and
 * decodes the sound, encodes it in memory and only then writes the file. GenServiceMessageVoice
 * has each value cleaned and escaped by EscapeURLExt and signs the finished query. The methods are
 * static and share no state; failures in encoding and packing are thrown.
 */
#include "client/platform/VoiceUtils.h"

#include "client/core/ScriptJson.h"
#include "client/core/XWebUtility.h"
#include "engine/io/Files.h"
#include "engine/io/OrThrow.h"
#include "engine/io/Text.h"
#include "engine/media/SoundFile.h"
#include "engine/objects/Register.h"

#include <bzlib.h>
#include <lame/lame.h>
#include <nlohmann/json.hpp>

REGISTER(VoiceUtils)
{
    using Floats = std::vector<float>;
    using Shorts = std::vector<std::int16_t>;
    // The default is repeated for scripts, because a C++ default argument is not part of the
    // function's type.
    c.Operation<&VoiceUtils::WaveToMP3>("WaveToMP3", {std::int64_t(VoiceUtils::c_speech)});
    // A span cannot grow, so the script must pass an output array that already has its full
    // length.
    c.Operation<[](const Floats& input, InOut<Shorts> output)
                { VoiceUtils::ToShortArray(input, output.value); }>("ToShortArray");
    c.Operation<[](const Shorts& input, InOut<Floats> output, std::int32_t length)
                { VoiceUtils::ToFloatArray(input, output.value, length); }>("ToFloatArray");
    c.Operation<&VoiceUtils::CompressByteToByte>("CompressByteToByte");
    c.Operation<&VoiceUtils::DecompressByteToByte>("DecompressByteToByte");
    c.Operation<[](const LuaTable& table) {
        return VoiceUtils::GenServiceMessageVoice(FromLuaTable(table));
    }>("GenServiceMessageVoice");
    c.Operation<&VoiceUtils::EscapeURLExt>("EscapeURLExt");
    c.Operation<&VoiceUtils::ReplaceSpecialCharExt>("ReplaceSpecialCharExt");
    c.Operation<&VoiceUtils::UrlEncode>("UrlEncode");
    c.Operation<&VoiceUtils::PHPSpecialChar>("PHPSpecialChar");
    c.Operation<&VoiceUtils::isNumberChar>("isNumberChar");
}

namespace
{
std::string EncodeMp3(const SoundSamples& sound, int preset)
{
    // The deleter closes the encoder on every way out, the exceptions included.
    const std::unique_ptr<lame_global_flags, int (*)(lame_global_flags*)> encoder(lame_init(), &lame_close);
    lame_set_in_samplerate(encoder.get(), sound.rate);
    lame_set_num_channels(encoder.get(), sound.channels);
    lame_set_preset(encoder.get(), preset);
    // lame_init_params works out the encoder's settings from the values above, so it comes after
    // them and before the first sample.
    if (sound.channels > 2 || lame_init_params(encoder.get()) < 0)
        throw std::runtime_error("No MP3 file can hold such a sound");

    const float* samples = sound.samples.data();
    const int frames = static_cast<int>(sound.samples.size()) / sound.channels;
    constexpr std::size_t c_rest = 7200; // of the encoder's own bounds
    // Five quarters of the frames plus 7200 bytes is the encoder's worst case for the samples, and
    // the second 7200 is for the flush. 16000 frames get 20000 + 14400 = 34400 bytes.
    std::string mp3(static_cast<std::size_t>(frames) / 4 * 5 + 2 * c_rest, '\0');
    auto* at = reinterpret_cast<unsigned char*>(mp3.data());
    // Mono passes the same samples for both sides. The interleaved call reads two values for each
    // frame and would run past the end of mono data.
    int size =
        sound.channels == 1
            ? lame_encode_buffer_ieee_float(encoder.get(), samples, samples, frames, at, int(mp3.size()))
            : lame_encode_buffer_interleaved_ieee_float(encoder.get(), samples, frames, at, int(mp3.size()));
    // A negative size is an error code and must not be added to the pointer, so the flush is
    // skipped and the code is carried on to the check below. The flush writes out the frames that
    // the encoder still holds back.
    const int rest = size < 0 ? size : lame_encode_flush(encoder.get(), at + size, int(c_rest));
    if (rest < 0)
        throw std::runtime_error("The MP3 encoder failed");
    // Cut to what was really written. Shrinking leaves the buffer in place, so the pointer still
    // leads to the first frame.
    mp3.resize(static_cast<std::size_t>(size + rest));
    // The first frame was left open for what is known only now, such as the length.
    lame_get_lametag_frame(encoder.get(), at, mp3.size());
    return mp3;
}
} // namespace

void VoiceUtils::WaveToMP3(const std::string& wav, const std::string& mp3File, std::int32_t preset)
{
    const SoundSamples sound =
        OrThrow(DecodeSound(wav.starts_with("RIFF") ? wav : OrThrow(Files::ReadBytes(wav))));
    // The encoding is done before Write is called, so a sound that cannot be encoded leaves an
    // existing file alone.
    OrThrow(Files::Write(mp3File, EncodeMp3(sound, preset)));
}

std::int16_t VoiceUtils::ToShort(float value)
{
    // In this order, so that no number at all ends as one too.
    return static_cast<std::int16_t>(std::fmin(std::fmax(value * 32767, -32768.0f), 32767.0f));
}

void VoiceUtils::ToShortArray(std::span<const float> input, std::span<std::int16_t> output)
{
    // Checked up front, as the transform itself has no bound for the output. Room beyond the
    // input's length stays as it was.
    if (output.size() < input.size())
        throw std::invalid_argument(Format("in: {0}, out: {1}", input.size(), output.size()));
    std::ranges::transform(input, output.begin(), &VoiceUtils::ToShort);
}

void VoiceUtils::ToFloatArray(std::span<const std::int16_t> input, std::span<float> output,
                              std::int32_t length)
{
    // A negative length counts as zero and converts nothing; unchecked, it would turn into a huge
    // unsigned number.
    const auto count = static_cast<std::size_t>(std::max(length, 0));
    if (input.size() < count || output.size() < count)
        throw std::invalid_argument(
            Format("in: {0}, out: {1}, length: {2}", input.size(), output.size(), length));
    std::ranges::transform(input.first(count), output.begin(),
                           [](std::int16_t value) { return static_cast<float>(value) / 32767; });
}

std::string VoiceUtils::CompressByteToByte(std::string_view bytes)
{
    constexpr int c_bestBlocks = 9;
    std::string packed(bytes.size() + bytes.size() / 100 + 600, '\0'); // the library's own bound
    // Goes in as the room available and comes back as the bytes used. Comparing it with the full
    // size catches input too large for the library's 32-bit lengths; 1000 bytes get a room of
    // 1610.
    auto size = static_cast<unsigned>(packed.size());
    if (size != packed.size() ||
        BZ2_bzBuffToBuffCompress(packed.data(), &size, const_cast<char*>(bytes.data()),
                                 static_cast<unsigned>(bytes.size()), c_bestBlocks, 0, 0) != BZ_OK)
        throw std::runtime_error("Cannot compress so much at once");
    packed.resize(size);
    return packed;
}

std::string VoiceUtils::DecompressByteToByte(std::string_view bytes)
{
    constexpr std::size_t c_max = 4 << 20; // minutes of speech; a few bytes could fill the memory
    bz_stream stream{};
    if (BZ2_bzDecompressInit(&stream, 0, 0) != BZ_OK)
        throw std::bad_alloc();
    // Created only after the start has succeeded, and after the stream, so that it is destroyed
    // before it.
    const std::unique_ptr<bz_stream, int (*)(bz_stream*)> end(&stream, &BZ2_bzDecompressEnd);
    stream.next_in = const_cast<char*>(bytes.data());
    stream.avail_in = static_cast<unsigned>(bytes.size());

    std::string whole;
    for (int state = BZ_OK; state != BZ_STREAM_END;)
    {
        char piece[1 << 14];
        stream.next_out = piece;
        stream.avail_out = sizeof piece;
        // Unpacks at most 16384 bytes at a time, so the limit is checked long before a tiny input
        // can grow huge.
        state = BZ2_bzDecompress(&stream);
        const std::size_t count = sizeof piece - stream.avail_out;
        whole.append(piece, count);
        // BZ_OK without any output means that the input ran out before the stream's end. Without
        // this test, cut off or empty input would keep the loop running forever.
        if ((state != BZ_OK && state != BZ_STREAM_END) || (state == BZ_OK && count == 0) ||
            whole.size() > c_max)
            throw std::runtime_error("No compressed data, or too much of it");
    }
    return whole;
}

std::string VoiceUtils::GenServiceMessageVoice(const nlohmann::json& table)
{
    const std::string query = XWebUtility::GenUrlParam(table, &VoiceUtils::EscapeURLExt);
    // The signature covers the query in its escaped form, so nothing before it may be changed or
    // reordered afterwards.
    return query + "&99=" + XWebUtility::Sign(query);
}

std::string VoiceUtils::EscapeURLExt(std::string_view text)
{
    // The removal has to come first. Done after the escaping, it would also delete percent forms
    // that the escaping had just made.
    return XWebUtility::EscapeURL(ReplaceSpecialCharExt(text));
}

std::string VoiceUtils::ReplaceSpecialCharExt(std::string_view text)
{
    std::string kept(text);
    // One after the other: what one leaves behind may be the next.
    for (std::string_view piece : {"<", ">", " ", "=", "*", "%3D", "%3A", "%2F", "\n"})
    {
        std::string next;
        std::size_t from = 0;
        for (std::size_t at; (at = kept.find(piece, from)) != std::string::npos; from = at + piece.size())
            next.append(kept, from, at - from);
        kept = next.append(kept, from);
    }
    return kept;
}

std::string VoiceUtils::UrlEncode(std::string_view text)
{
    constexpr char c_digits[] = "0123456789ABCDEF";
    std::string result;
    // Unsigned, because a negative char would index outside the digits. "a/" becomes "%61%2F".
    for (unsigned char byte : text)
        result.append({'%', c_digits[byte >> 4], c_digits[byte & 15]});
    return result;
}

bool VoiceUtils::isNumberChar(std::string_view character)
{
    // Letters count as well as digits: "7" and "a" are accepted, "10" and an empty text are not.
    // The cast matters because isalnum is undefined for negative values.
    return character.size() == 1 && std::isalnum(static_cast<unsigned char>(character[0]));
}
