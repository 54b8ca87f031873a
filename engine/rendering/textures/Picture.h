#pragma once

#include "engine/io/Bytes.h"
#include "engine/io/Result.h"
#include "engine/rendering/textures/Texture.h"

/// Decoded pixels on their way into a texture. Row 0 is the lowest.
struct Picture
{
    int width = 0;
    int height = 0;
    TextureFormat format = TextureFormat::Rgba32;
    Pixels pixels;
};

class WebRequest;

/// PNG and JPG files. Any thread may call these.
namespace Pictures
{
constexpr int c_largestSide = 8192;
constexpr std::int64_t c_maxPixels = 32 << 20;

/// Refuses damaged files, and those whose announced size is out of all proportion before any memory is taken.
Result<Picture> Decode(ByteView file, std::int64_t maxPixels = c_maxPixels);

std::string EncodePng(int width, int height, std::span<const Color32> pixels, bool withAlpha = true);
/// `quality` goes from 0 to 100.
std::string EncodeJpg(int width, int height, std::span<const Color32> pixels, int quality = 75);

/// The same for a texture that the main thread holds.
std::string EncodePng(const Texture& texture);
std::string EncodeJpg(const Texture& texture, int quality = 75);
/// Gives the texture the file's size, format and pixels. One that cannot be read, or holds up the frame for more than a
/// moment, leaves it as it was.
Result<void> Load(ByteView file, Texture& into);
/// What a request brought; none, with a warning, when that is no picture.
Ref<Texture> Of(const WebRequest& request);
} // namespace Pictures
