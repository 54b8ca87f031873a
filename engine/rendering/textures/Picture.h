#pragma once

#include "engine/io/Bytes.h"
#include "engine/io/Result.h"
#include "engine/rendering/textures/Texture.h"

/// Decoded image. Row 0 is the lowest.
struct Picture
{
    int width = 0;
    int height = 0;
    TextureFormat format = TextureFormat::Rgba32;
    Pixels pixels;
};

class WebRequest;

/// Reads and writes PNG and JPG files. On any thread.
namespace Pictures
{
constexpr int c_largestSide = 8192;
constexpr std::int64_t c_maxPixels = 32 << 20;

/// Decodes an image. Fails for damaged files, and for absurd sizes before any memory is allocated.
Result<Picture> Decode(ByteView file, std::int64_t maxPixels = c_maxPixels);

std::string EncodePng(int width, int height, std::span<const Color32> pixels, bool withAlpha = true);
/// `quality` is between 0 and 100.
std::string EncodeJpg(int width, int height, std::span<const Color32> pixels, int quality = 75);

/// Encodes a texture. Main thread only.
std::string EncodePng(const Texture& texture);
std::string EncodeJpg(const Texture& texture, int quality = 75);
/// Replaces the texture's size, format and pixels by those of the file. The texture is unchanged when the
/// file cannot be decoded, or would take too long for one frame.
Result<void> Load(ByteView file, Texture& into);
/// Decodes the reply of a request; null, with a warning, when it is no image.
Ref<Texture> Of(const WebRequest& request);
} // namespace Pictures
