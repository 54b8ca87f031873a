#pragma once

#include "engine/objects/Object.h"
#include "engine/rendering/textures/Color32.h"
#include "engine/rendering/textures/GpuResourceSlot.h"

#include <span>

enum class FilterMode : std::uint8_t
{
    Point,
    Bilinear,
    Trilinear
};

enum class TextureWrap : std::uint8_t
{
    Repeat,
    Clamp,
    Mirror
};

/// Original format of an image. In memory, pixels always have four bytes; the format is informative.
enum class TextureFormat : std::uint8_t
{
    Rgba32,
    Rgb24,
    Alpha8,
    Compressed
};

/// Image for materials and the user interface. Row 0 is the lowest; colours are not converted.
class Texture : public Asset
{
    REGISTERED(Texture)

public:
    Texture() = default;
    /// White and opaque. Throws when the size is not positive or too large for the GPU.
    Texture(int width, int height, TextureFormat format = TextureFormat::Rgba32, bool mipmaps = false);

    virtual int width() const { return m_width; }
    virtual int height() const { return m_height; }
    TextureFormat format() const { return m_format; }
    bool hasMipmaps() const { return m_mipmaps; }
    FilterMode filterMode = FilterMode::Bilinear;
    TextureWrap wrapMode = TextureWrap::Repeat;
    int anisotropy = 1; ///< stored, but not used

    /// Colour of a pixel, clamped to the edges.
    Color GetPixel(int x, int y) const;
    void SetPixel(int x, int y, Color color);
    /// Bilinear sample, with coordinates from 0 to 1.
    Color GetPixelBilinear(float u, float v) const;
    std::span<const Color32> pixels() const { return m_pixels; }
    /// For changes of many pixels; call `Apply` afterwards.
    std::span<Color32> writablePixels() { return m_pixels; }
    void SetPixels(std::span<const Color32> pixels);
    /// Uploads changed pixels with the next draw.
    void Apply() { ++m_revision; }
    /// Replaces size, format and pixels.
    void Replace(int width, int height, Pixels pixels, TextureFormat format);
    void Compress() { m_format = TextureFormat::Compressed; }

    /// Counts calls of `Apply`, so that the device knows when to upload the pixels again.
    std::uint32_t revision() const { return m_revision; }

    mutable GpuResourceSlot device;

    /// Texture coordinates in pixels instead of 0 to 1: glyph atlases grow while texts refer to them.
    bool coordinatesInPixels = false;

protected:
    static constexpr int c_largest = 16384;

    int m_width = 0;
    int m_height = 0;

private:
    TextureFormat m_format = TextureFormat::Rgba32;
    bool m_mipmaps = false;
    std::uint32_t m_revision = 0;
    Pixels m_pixels;
};

ENUMERATION(FilterMode)
ENUMERATION(TextureWrap)
ENUMERATION(TextureFormat)
