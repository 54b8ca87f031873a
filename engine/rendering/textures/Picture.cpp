/*
 * Reads PNG and JPG files into pictures and writes textures as either. Decode chooses by the first
 * bytes, and each decoder checks the size in the header before it reserves memory for the pixels.
 * Load adds a limit that depends on the length of the file and passes the result to a texture.
 * Reading reports bad files as a Failure, while the encoders throw.
 */
#include "engine/rendering/textures/Picture.h"

#include "engine/objects/Register.h"
#include "engine/rendering/textures/PngFile.h"

#include <turbojpeg.h>

EXTEND(Texture)
{
    c.Operation<[](const Texture& self) { return Pictures::EncodePng(self); }>("EncodePng");
    c.Operation<[](const Texture& self, int quality) { return Pictures::EncodeJpg(self, quality); }>(
        "EncodeJpg", {std::int64_t(75)});
    // Tells only whether it worked; the reason for a failure is dropped.
    c.Operation<[](Texture& self, std::string_view file) { return bool(Pictures::Load(file, self)); }>(
        "Load");
}

namespace
{
// Owns a handle of the library and destroys it on every way out. Take the error text while the
// object still lives.
struct Jpeg
{
    tjhandle handle;
    explicit Jpeg(tjhandle made) : handle(made) {}
    ~Jpeg() { tjDestroy(handle); }
    Jpeg(const Jpeg&) = delete;
    std::string error() const { return tjGetErrorStr2(handle); }
};

std::optional<std::string> TooLarge(std::int64_t width, std::int64_t height, std::int64_t maxPixels)
{
    // The sides are checked first, so the product is computed only for sides within the limit.
    // Zero and negative sizes are refused as well.
    if (width > 0 && height > 0 && width <= Pictures::c_largestSide && height <= Pictures::c_largestSide &&
        width * height <= maxPixels)
        return {};
    return "The picture claims to have " + std::to_string(width) + " x " + std::to_string(height) +
           " pixels, which is too large";
}

/// Some files are written in several goes over the whole picture. Each takes time, and hardly a byte.
bool HasManyScans(std::string_view file)
{
    constexpr int c_max = 20; // twice as many as usual
    int scans = 0;
    // These two bytes start a scan. Compressed data does not contain them, as a 0xFF there is
    // followed by a zero or a restart marker. Twenty scans pass, 21 do not.
    for (std::size_t at = 0; (at = file.find("\xFF\xDA", at)) != file.npos; ++at)
        ++scans;
    return scans > c_max;
}

Result<Picture> DecodeJpg(ByteView file, std::int64_t maxPixels)
{
    // Comes before the decoder, which would spend its time on each scan.
    if (HasManyScans(file.text()))
        return Failure{"The JPG picture has too many parts"};
    Jpeg jpeg(tjInitDecompress());
    Picture picture;
    int sampling = 0, space = 0;
    if (tjDecompressHeader3(jpeg.handle, file.data(), file.size(), &picture.width, &picture.height, &sampling,
                            &space))
        return Failure{"This is no JPG picture: " + jpeg.error()};
    if (space == TJCS_CMYK || space == TJCS_YCCK)
        return Failure{"The JPG picture has the colours of a printer; RGB is needed"};
    if (auto reason = TooLarge(picture.width, picture.height, maxPixels))
        return Failure{*reason};
    // Rows are stored from the lowest up, while the file starts with the top one.
    constexpr int c_flags = TJFLAG_BOTTOMUP | TJFLAG_STOPONWARNING; // gives up at the first damage
    // The format records that there is no alpha. In memory each pixel still has four bytes, and
    // the library sets the fourth to 255.
    picture.format = TextureFormat::Rgb24;
    picture.pixels.resize(std::size_t(picture.width) * picture.height);
    // Writes through the first channel as plain bytes, so Color32 must stay four bytes in the
    // order r, g, b, a. The 0 means rows without gaps.
    if (tjDecompress2(jpeg.handle, file.data(), file.size(), &picture.pixels[0].r, picture.width, 0,
                      picture.height, TJPF_RGBA, c_flags))
        return Failure{"The JPG picture is damaged: " + jpeg.error()};
    return picture;
}

Result<Picture> DecodePng(ByteView file, std::int64_t maxPixels)
{
    PngReader png(file);
    if (!png.ReadHeader())
        return Failure{"This is no PNG picture: " + png.error()};
    if (auto reason = TooLarge(png.width(), png.height(), maxPixels))
        return Failure{*reason};
    // Compression gains at most a factor of 1032, so a tiny file cannot hold a huge picture.
    constexpr std::int64_t c_bestCompression = 1032;
    // The division drops the remainder: for a file of 1000 bytes, a stored size of 1033032 is the
    // first to be refused.
    if (png.storedSize() / c_bestCompression > static_cast<std::int64_t>(file.size()))
        return Failure{"The PNG picture is cut off"};
    Picture picture{png.width(), png.height(), png.hasAlpha() ? TextureFormat::Rgba32 : TextureFormat::Rgb24};
    picture.pixels.resize(std::size_t(picture.width) * picture.height);
    if (!png.ReadPixels(picture.pixels.data()))
        return Failure{"The PNG picture is damaged: " + png.error()};
    return picture;
}
} // namespace

Result<Picture> Pictures::Decode(ByteView file, std::int64_t maxPixels)
{
    std::string_view text = file.text();
    // Only tells the formats apart; whether the rest is valid is up to the decoder.
    if (text.starts_with("\x89PNG"))
        return DecodePng(file, maxPixels);
    if (text.starts_with("\xFF\xD8"))
        return DecodeJpg(file, maxPixels);
    return Failure{"The picture is neither PNG nor JPG"};
}

Result<void> Pictures::Load(ByteView file, Texture& into)
{
    // The frame waits for it, and a tiny file can hold a huge picture; photos have more than half a bit for each pixel.
    constexpr std::int64_t c_alwaysGood = 4 << 20, c_perByte = 16;
    const auto size = static_cast<std::int64_t>(file.size());
    // Allows 16 pixels per byte, but at least 4194304: a file of 100000 bytes gets that minimum,
    // one of 1000000 bytes gets 16000000 unless c_maxPixels is lower. The clamp needs c_maxPixels
    // to be no less than the minimum.
    Result<Picture> picture = Decode(file, std::clamp(size * c_perByte, c_alwaysGood, c_maxPixels));
    // On failure the texture keeps what it had.
    if (!picture)
        return Failure{picture.error()};
    into.Replace(picture->width, picture->height, std::move(picture->pixels), picture->format);
    return {};
}

std::string Pictures::EncodePng(const Texture& texture)
{
    return EncodePng(texture.width(), texture.height(), texture.pixels(),
                     texture.format() != TextureFormat::Rgb24);
}

std::string Pictures::EncodeJpg(const Texture& texture, int quality)
{
    return EncodeJpg(texture.width(), texture.height(), texture.pixels(), quality);
}

std::string Pictures::EncodePng(int width, int height, std::span<const Color32> pixels, bool withAlpha)
{
    // WritePng gets a bare pointer and cannot check the length itself.
    if (pixels.size() != std::size_t(width) * height || pixels.empty())
        throw std::invalid_argument("The pixels do not fill the picture");
    return WritePng(width, height, pixels.data(), withAlpha);
}

std::string Pictures::EncodeJpg(int width, int height, std::span<const Color32> pixels, int quality)
{
    if (pixels.size() != std::size_t(width) * height || pixels.empty())
        throw std::invalid_argument("The pixels do not fill the picture");
    Jpeg jpeg(tjInitCompress());
    // Null lets the library allocate the buffer, which must go back through tjFree.
    unsigned char* data = nullptr;
    unsigned long size = 0;
    // The library counts from 1.
    bool failed = tjCompress2(jpeg.handle, &pixels[0].r, width, 0, height, TJPF_RGBA, &data, &size,
                              TJSAMP_420, std::clamp(quality, 1, 100), TJFLAG_BOTTOMUP);
    std::string file(reinterpret_cast<const char*>(data), failed ? 0 : size);
    // Released before the failure is reported, since the throw would skip it.
    tjFree(data);
    if (failed)
        throw std::runtime_error("The picture cannot be encoded: " + jpeg.error());
    return file;
}
