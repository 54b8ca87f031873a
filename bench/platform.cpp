// uses client/platform
// What blocks a frame when a player speaks or saves a picture: 10 seconds of voice, and a capture of a large screen.

#include "bench/Measure.h"
#include "client/platform/ImageExtensionUtil.h"
#include "client/platform/RuntimeRecordManager.h"
#include "client/platform/VoiceUtils.h"
#include "engine/objects/Log.h"

#include <filesystem>

namespace
{
// Times two pieces of client work on inputs made in memory, each against a narrower job of
// matching size, so that the ratio says more about overhead than about the speed of the machine.
// The voice goes from samples to a WAV file and on to an MP3; the picture is a blank texture that
// gets cut. main silences the log first, runs both and returns the verdict.
void EncodeAVoice()
{
    // Tones and noise, as speech has them.
    std::vector<float> voice(80000);
    std::uint32_t noise = 1;
    for (std::size_t i = 0; i < voice.size(); ++i)
    {
        noise = noise * 1664525 + 1013904223;
        // The tones stay within 0.7 and the noise within 0.1, so a sample never leaves -0.8 to 0.8
        // and nothing clips.
        voice[i] = std::sin(static_cast<float>(i) * 0.3f) * std::sin(static_cast<float>(i) * 0.001f) * 0.7f +
                   (static_cast<float>(noise >> 16) / 65536 - 0.5f) * 0.2f;
    }
    const AudioClip clip("", {1, 8000, std::move(voice)});
    const std::string folder = std::filesystem::temp_directory_path();
    const std::string wav = folder + "/virad_bench.wav", mp3 = folder + "/virad_bench.mp3";

    const std::string bytes = VoiceFileHelper::AudioClipToByte(clip);
    auto whole = [&]
    {
        RuntimeRecordManager::Instance()->SaveToWav(clip, wav, -1);
        VoiceUtils::WaveToMP3(wav, mp3);
    };
    Report("a voice message from the recording to its file, against the encoding alone",
           Ratio(whole, [&] { VoiceUtils::WaveToMP3(bytes, mp3); }), 1.5);
    std::printf("  %.1f ms, %ju bytes\n", SecondsFor(whole) * 1e3, std::filesystem::file_size(mp3));
    std::filesystem::remove(wav);
    std::filesystem::remove(mp3);
}

void CutACapture()
{
    auto capture = New<Texture>(1920, 1080, TextureFormat::Rgb24);
    auto copy = New<Texture>(960, 540, TextureFormat::Rgb24);
    const std::vector<Color32> pixels(copy->pixels().begin(), copy->pixels().end());
    auto cut = [&] { ImageExtensionUtil::CutTexture2D(capture); };
    auto copyAll = [&]
    {
        // The copy makes a new texture on each run, so it pays for the allocation too and not just
        // for its 518,400 pixels.
        copy = New<Texture>(960, 540, TextureFormat::Rgb24);
        copy->SetPixels(pixels);
    };
    Report("halving a full-HD capture, against copying as many pixels", Ratio(cut, copyAll), 5);
    std::printf("  %.1f ms\n", SecondsFor(cut) * 1e3);
}
} // namespace

int main()
{
    Log::SetSink([](Log::Level, std::string_view) {});
    EncodeAVoice();
    CutACapture();
    return Verdict();
}
