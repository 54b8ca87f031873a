#pragma once

#include "engine/io/Result.h"
#include "tools/studio/Painting.h"

enum class Wave : std::uint8_t
{
    Sine,
    Triangle,
    Square,
    Noise
};

/// One line of notes: "C4:1 D#4:0.5 -:1" is a note of one beat, one of half a beat and a rest.
struct VoiceSketch
{
    std::string notes;
    Wave wave = Wave::Sine;
    float volume = 0.3f;
    float fade = 0; ///< seconds in which a note falls to half its volume; 0 holds it

    REGISTERED_VALUE(VoiceSketch)
};

/// Bands of colour that wander over the picture and end as they began.
struct FilmSketch
{
    int width = 160;
    int height = 90;
    float seconds = 0; ///< 0 for a sound without pictures
    std::vector<Color> colors;

    REGISTERED_VALUE(FilmSketch)
};

/// A picture, a sound or a video as content writes it: the file "click.wav.sketch" becomes "click.wav".
struct Sketch
{
    float tempo = 120; ///< beats a minute
    std::vector<VoiceSketch> voices;
    FilmSketch film;
    PaintingSketch painting;

    REGISTERED_VALUE(Sketch)

    static constexpr std::string_view c_extension = ".sketch";

    /// `name` is the new file's; pictures go by its extension.
    static Result<std::string> Draw(std::string_view text, std::string_view name);
};

ENUMERATION(Wave)
