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

/// How a picture was stored. Its pixels are always four bytes each here; the format is a tag.
enum class TextureFormat : std::uint8_t
{
    Rgba32,
    Rgb24,
    Alpha8,
    Compressed
};

/// A picture that materials and the interface show. Row 0 is the lowest; colours are kept as given.
class Texture : public Asset
{
    REGISTERED(Texture)

public:
    Texture() = default;
    /// White and opaque. Throws when the size is not positive or too large for the device.
    Texture(int width, int height, TextureFormat format = TextureFormat::Rgba32, bool mipmaps = false);

    virtual int width() const { return m_width; }
    virtual int height() const { return m_height; }
    TextureFormat format() const { return m_format; }
    bool hasMipmaps() const { return m_mipmaps; }
    FilterMode filterMode = FilterMode::Bilinear;
    TextureWrap wrapMode = TextureWrap::Repeat;
    int anisotropy = 1; ///< stored only

    /// Outside the picture, the nearest pixel at its edge.
    Color GetPixel(int x, int y) const;
    void SetPixel(int x, int y, Color color);
    /// Between the four nearest pixels, at a place from 0 to 1.
    Color GetPixelBilinear(float u, float v) const;
    std::span<const Color32> pixels() const { return m_pixels; }
    /// For filling many at once; `Apply` shows them.
    std::span<Color32> writablePixels() { return m_pixels; }
    void SetPixels(std::span<const Color32> pixels);
    /// Makes what was set visible.
    void Apply() { ++m_revision; }
    /// Takes the size, format and pixels of a decoded picture.
    void Replace(int width, int height, Pixels pixels, TextureFormat format);
    void Compress() { m_format = TextureFormat::Compressed; }

    /// Counts what was applied, so that the device knows when to load the pixels anew.
    std::uint32_t revision() const { return m_revision; }

    mutable GpuResourceSlot device;

    /// Glyph atlases grow while texts refer to them, so their coordinates count pixels, not shares of the size.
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
