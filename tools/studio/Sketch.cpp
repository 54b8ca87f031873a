/*
 * Turns a JSON sketch into the bytes of a picture, a sound or a video. Draw parses and reads the
 * text, and Make picks the kind: a painting goes first, then a film that has a length, else plain
 * sound. Voices are mixed into one list of samples, which a video takes along. Errors thrown while
 * reading or making become a Failure in Draw.
 */
#include "tools/studio/Sketch.h"

#include "engine/assets/JsonReader.h"
#include "engine/io/Json.h"
#include "engine/objects/Register.h"
#include "engine/rendering/textures/Picture.h"
#include "tools/studio/Encoder.h"

#include <numbers>
#include <random>
#include <sstream>

#include <nlohmann/json.hpp>

REGISTER_ENUM(Wave)
{
    c.Value("Sine", Wave::Sine);
    c.Value("Triangle", Wave::Triangle);
    c.Value("Square", Wave::Square);
    c.Value("Noise", Wave::Noise);
}

REGISTER(VoiceSketch)
{
    c.Field<&VoiceSketch::notes>("notes");
    c.Field<&VoiceSketch::wave>("wave");
    c.Field<&VoiceSketch::volume>("volume");
    c.Field<&VoiceSketch::fade>("fade");
}

REGISTER(FilmSketch)
{
    c.Field<&FilmSketch::width>("width");
    c.Field<&FilmSketch::height>("height");
    c.Field<&FilmSketch::seconds>("seconds");
    c.Field<&FilmSketch::colors>("colors");
}

REGISTER(Sketch)
{
    c.Field<&Sketch::tempo>("tempo");
    c.Field<&Sketch::voices>("voices");
    c.Field<&Sketch::film>("film");
    c.Field<&Sketch::painting>("painting");
}

namespace
{
constexpr double c_longest = 600; ///< seconds

struct Note
{
    double frequency = 0; ///< 0 for a rest
    double beats = 1;
};

// For "D#4:0.5" the letter is at place 2, so fromA4 is 2 + 1 - 9 + 0 = -6 and the frequency 440 *
// 2 ^ -0.5 = 311.1. Without a colon a note lasts one beat; beats that are no number come out as 0
// and are refused.
Note ReadNote(const std::string& word)
{
    static constexpr std::string_view c_names = "C D EF G A B"; // a place for each half tone
    const std::size_t colon = word.find(':');
    const std::string tone = word.substr(0, colon);
    Note note;
    if (colon != std::string::npos)
        note.beats = std::strtod(word.c_str() + colon + 1, nullptr);
    const std::size_t step = tone.empty() ? std::string::npos : c_names.find(tone[0]);
    const bool isSharp = tone.size() == 3 && tone[1] == '#';
    const bool isTone = step != std::string::npos && (tone.size() == 2 || isSharp) && tone.back() >= '0' &&
                        tone.back() <= '9';
    if (!(note.beats > 0) || (tone != "-" && !isTone))
        throw JsonError("\"" + word + "\" is no note");
    if (isTone)
    {
        const int fromA4 = static_cast<int>(step) + isSharp - 9 + 12 * (tone.back() - '4');
        note.frequency = 440 * std::pow(2, fromA4 / 12.0);
    }
    return note;
}

/// `phase` counts the waves.
double Shape(Wave wave, double phase, std::minstd_rand& chance)
{
    const double part = phase - std::floor(phase);
    switch (wave)
    {
    case Wave::Sine:
        return std::sin(2 * std::numbers::pi * part);
    case Wave::Triangle:
        // Runs from -1 at the start of a wave to 1 in its middle and back.
        return 1 - 4 * std::abs(part - 0.5);
    case Wave::Square:
        return part < 0.5 ? 1 : -1;
    case Wave::Noise:
        // Ignores the phase: each sample draws a new value between -1 and 1.
        return static_cast<double>(chance()) / (std::minstd_rand::max() / 2.0) - 1;
    }
    return 0;
}

void Sing(const VoiceSketch& voice, double tempo, std::vector<float>& sound)
{
    constexpr double c_edge = 0.005; // seconds at both ends of a note, so that it does not click
    std::minstd_rand chance;
    std::istringstream words(voice.notes);
    // Each voice starts at 0 and adds to the samples already there, so voices sound together.
    double start = 0;
    for (std::string word; words >> word;)
    {
        const Note note = ReadNote(word);
        const double seconds = note.beats * 60 / tempo;
        if (start + seconds > c_longest)
            throw JsonError("the sound is too long");
        const auto first = static_cast<std::size_t>(start * Encoder::c_rate);
        start += seconds;
        // Both ends come from the running time, so a note begins at the sample where the last one
        // ended and rounding does not add up. A rest makes the sound longer too, but leaves its
        // samples as they are.
        const auto end = static_cast<std::size_t>(start * Encoder::c_rate);
        sound.resize(std::max(sound.size(), end));
        for (std::size_t i = first; i < end && note.frequency > 0; ++i)
        {
            const double time = static_cast<double>(i - first) / Encoder::c_rate;
            // Rises over the first 5 ms and falls over the last 5; a note shorter than 10 ms never
            // reaches its full volume.
            double level = voice.volume * std::min({1.0, time / c_edge, (seconds - time) / c_edge});
            if (voice.fade > 0)
                level *= std::pow(0.5, time / voice.fade);
            sound[i] += static_cast<float>(level * Shape(voice.wave, time * note.frequency, chance));
        }
    }
}

Color ColorAt(const std::vector<Color>& colors, float place)
{
    const auto count = static_cast<float>(colors.size());
    const float at = Repeat(place, 1) * count;
    // With 3 colours a place of 0.5 gives 1.5, half way from the second to the third. The last
    // colour blends into the first, so the bands close without a seam.
    const auto index = std::min(static_cast<std::size_t>(at), colors.size() - 1);
    return Lerp(colors[index], colors[(index + 1) % colors.size()], at - static_cast<float>(index));
}

Film Shoot(const FilmSketch& sketch)
{
    if (sketch.colors.empty() || sketch.width < 2 || sketch.height < 2 || sketch.width > 1920 ||
        sketch.height > 1080 || sketch.width % 2 || sketch.height % 2 || sketch.seconds > c_longest)
        throw JsonError("a film needs colours, an even size and an end");
    Film film{.width = sketch.width,
              .height = sketch.height,
              .pictures = std::max(1, static_cast<int>(sketch.seconds * Film::c_rate))};
    // Holds the sketch by reference, so that must live until the last picture is painted. Over the
    // whole film the place moves by 1, one round of the colours, so the end leads back to the
    // beginning.
    film.paint = [&sketch, count = film.pictures](int picture, std::span<Color32> pixels)
    {
        const auto width = static_cast<std::size_t>(sketch.width);
        for (std::size_t i = 0; i < pixels.size(); ++i)
        {
            const float x = static_cast<float>(i % width) / static_cast<float>(sketch.width);
            const float y = static_cast<float>(i / width) / static_cast<float>(sketch.height);
            pixels[i] = ToColor32(ColorAt(sketch.colors, (x + y) / 2 + static_cast<float>(picture) /
                                                                           static_cast<float>(count)));
        }
    };
    return film;
}

std::string Make(const Sketch& sketch, std::string_view name)
{
    // A width or a layer is enough to make it a picture; voices and film are then left out.
    if (const PaintingSketch& painting = sketch.painting; painting.width != 0 || !painting.layers.empty())
    {
        const std::vector<Color32> pixels = painting.Paint();
        return name.ends_with(".jpg") ? Pictures::EncodeJpg(painting.width, painting.height, pixels, 90)
                                      : Pictures::EncodePng(painting.width, painting.height, pixels);
    }
    if (!(sketch.tempo > 0))
        throw JsonError("the tempo must be above 0");
    std::vector<float> sound;
    for (const VoiceSketch& voice : sketch.voices)
        Sing(voice, sketch.tempo, sound);
    if (!(sketch.film.seconds > 0))
        return Encoder::Sound(sound);
    Film film = Shoot(sketch.film);
    // Cuts the sound, or fills it up with silence, to the length of the pictures. Multiplying
    // first keeps the whole-number division from dropping part of a second.
    if (!sound.empty())
        sound.resize(static_cast<std::size_t>(film.pictures) * Encoder::c_rate / Film::c_rate);
    film.sound = std::move(sound);
    return Encoder::Video(film);
}
} // namespace

Result<std::string> Sketch::Draw(std::string_view text, std::string_view name)
{
    Result<nlohmann::json> json = ParseJson(text);
    if (!json)
        return Failure{json.error()};
    try
    {
        Sketch sketch;
        JsonReader reader;
        reader.refuseUnknown = true;
        reader.Read(*json, TypeOf<Sketch>(), &sketch);
        return Make(sketch, name);
    }
    catch (const std::exception& error)
    {
        return Failure{error.what()};
    }
}
