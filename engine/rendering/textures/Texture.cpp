/*
 * Holds an image in main memory, row after row from the lowest, and offers checked access to
 * single pixels as well as bulk changes. SetPixel and SetPixels leave the revision alone, so their
 * changes count for an upload only after Apply; Replace calls it by itself. A texture may have no
 * pixels at all, in which case reads give the clear colour and writes do nothing.
 */
#include "engine/rendering/textures/Texture.h"

#include "engine/objects/Register.h"

REGISTER_ENUM(FilterMode)
{
    c.Value("Point", FilterMode::Point);
    c.Value("Bilinear", FilterMode::Bilinear);
    c.Value("Trilinear", FilterMode::Trilinear);
}

REGISTER_ENUM(TextureWrap)
{
    c.Value("Repeat", TextureWrap::Repeat);
    c.Value("Clamp", TextureWrap::Clamp);
    c.Value("Mirror", TextureWrap::Mirror);
}

REGISTER_ENUM(TextureFormat)
{
    c.Value("Rgba32", TextureFormat::Rgba32);
    c.Value("Rgb24", TextureFormat::Rgb24);
    c.Value("Alpha8", TextureFormat::Alpha8);
    c.Value("Compressed", TextureFormat::Compressed);
}

REGISTER(Texture, Asset)
{
    c.Constructor<int, int>();
    c.Property<&Texture::width>("width");
    c.Property<&Texture::height>("height");
    c.Property<&Texture::format>("format");
    c.Field<&Texture::filterMode>("filterMode");
    c.Field<&Texture::wrapMode>("wrapMode");
    c.Field<&Texture::anisotropy>("anisotropy");
    c.Operation<&Texture::GetPixel>("GetPixel");
    c.Operation<&Texture::SetPixel>("SetPixel");
    c.Operation<&Texture::GetPixelBilinear>("GetPixelBilinear");
    c.Operation<&Texture::Apply>("Apply");
    c.Operation<&Texture::Compress>("Compress");
}

Texture::Texture(int width, int height, TextureFormat format, bool mipmaps)
    : m_format(format)
    , m_mipmaps(mipmaps)
{
    // Tested before memory is allocated: 16384 is still allowed, while 0 or 16385 throws.
    if (width <= 0 || height <= 0 || width > c_largest || height > c_largest)
        throw std::invalid_argument("A texture cannot have the size " + std::to_string(width) + " x " +
                                    std::to_string(height));
    m_width = width;
    m_height = height;
    m_pixels.assign(std::size_t(width) * height, Color32());
}

Color Texture::GetPixel(int x, int y) const
{
    // A render texture has a size but no pixels here. The test also keeps the clamps below from
    // getting an upper limit of -1.
    if (m_pixels.empty())
        return c_clear;
    x = std::clamp(x, 0, m_width - 1);
    y = std::clamp(y, 0, m_height - 1);
    // In a texture 4 wide, (1, 2) is element 2 * 4 + 1 = 9. The index is computed as size_t.
    return m_pixels[std::size_t(y) * m_width + x].ToColor();
}

void Texture::SetPixel(int x, int y, Color color)
{
    // Positions outside are ignored and not clamped as in GetPixel, so a shape drawn across the
    // edge does not smear along it.
    if (x >= 0 && y >= 0 && x < m_width && y < m_height && !m_pixels.empty())
        m_pixels[std::size_t(y) * m_width + x] = ToColor32(color);
}

Color Texture::GetPixelBilinear(float u, float v) const
{
    // Pixel centres lie at halves: with a width of 4, u = 0.375 gives x = 1, which is purely pixel
    // 1.
    float x = u * m_width - 0.5f, y = v * m_height - 0.5f;
    // Converting NaN or infinity to int would be undefined. The clamps that follow keep finite
    // values within the range of int.
    if (!std::isfinite(x) || !std::isfinite(y))
        return c_clear;
    x = std::clamp(x, 0.0f, float(m_width));
    y = std::clamp(y, 0.0f, float(m_height));
    int left = int(x), low = int(y);
    // Neighbours beyond the last column or row are clamped by GetPixel, so the edge colour
    // continues whatever the wrap mode is.
    return Lerp(Lerp(GetPixel(left, low), GetPixel(left + 1, low), x - left),
                Lerp(GetPixel(left, low + 1), GetPixel(left + 1, low + 1), x - left), y - low);
}

void Texture::SetPixels(std::span<const Color32> pixels)
{
    if (pixels.size() != m_pixels.size())
        throw std::invalid_argument("The pixels do not fill the texture");
    std::copy(pixels.begin(), pixels.end(), m_pixels.begin());
}

void Texture::Replace(int width, int height, Pixels pixels, TextureFormat format)
{
    // Checked before the first change, so the texture stays as it was when this throws.
    if (pixels.size() != std::size_t(width) * height)
        throw std::invalid_argument("The pixels do not fill the texture");
    m_width = width;
    m_height = height;
    m_pixels = std::move(pixels);
    m_format = format;
    Apply();
}
