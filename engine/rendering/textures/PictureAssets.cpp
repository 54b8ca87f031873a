// Asset kinds of images, with a texture and a sprite each, and images in web replies.

#include "engine/assets/AssetKinds.h"
#include "engine/assets/WebRequest.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/rendering/textures/Picture.h"
#include "engine/rendering/textures/PictureSettings.h"
#include "engine/rendering/textures/Sprite.h"

#include <nlohmann/json.hpp>

// The names given here are also the keys in an image's settings. Read looks for "wrapMode" by that
// spelling to learn whether the author chose a wrap mode, so a rename has to be made in both
// places.
REGISTER(PictureSettings)
{
    c.Field<&PictureSettings::isSprite>("isSprite");
    c.Field<&PictureSettings::pivot>("pivot");
    c.Field<&PictureSettings::border>("border");
    c.Field<&PictureSettings::padding>("padding");
    c.Field<&PictureSettings::pixelsPerUnit>("pixelsPerUnit");
    c.Field<&PictureSettings::wrapMode>("wrapMode");
    c.Field<&PictureSettings::filterMode>("filterMode");
    c.Field<&PictureSettings::mipmaps>("mipmaps");
}

namespace
{
/// A sprite's clear pixels take the colour of those beside them, since edges blend with it wherever the picture is scaled.
std::string Pack(const AssetFile& file)
{
    Result<Picture> picture = Pictures::Decode(file.bytes);
    // Only sprites with an alpha channel are worth a repair. Everything else goes on byte for
    // byte, a file that cannot be decoded included: no error is raised here, as Read decodes the
    // bytes too and throws.
    if (!picture || picture->format != TextureFormat::Rgba32 || !file.Settings<PictureSettings>().isSprite)
        return file.bytes;
    // Neighbours are looked up in this copy, not in the pixels being changed. Otherwise a colour
    // filled in a moment ago would count as a source for the next pixel, and the result would
    // depend on the order of the loop.
    const Pixels given = picture->pixels;
    const int width = picture->width, height = picture->height;
    for (int i = 0; i < width * height; ++i)
    {
        if (given[i].a > 0)
            continue;
        // x, y and z add up the colours, w counts the visible neighbours. Two of them with red 200
        // and 101 give 301 / 2, which is cut to 150.
        Vector4 sum(0);
        // The 3 x 3 block is cut at the borders of the picture: for pixel 0 only rows 0 to 1 and
        // columns 0 to 1 remain.
        for (int y = std::max(i / width - 1, 0); y <= std::min(i / width + 1, height - 1); ++y)
            for (int x = std::max(i % width - 1, 0); x <= std::min(i % width + 1, width - 1); ++x)
                if (const Color32 beside = given[y * width + x]; beside.a > 0)
                    sum += Vector4(beside.r, beside.g, beside.b, 1);
        // A clear pixel without a visible neighbour keeps its colour, and w of 0 is never divided
        // by. Alpha stays 0, so the picture looks the same at its own size.
        if (sum.w > 0)
            picture->pixels[i] = {std::uint8_t(sum.x / sum.w), std::uint8_t(sum.y / sum.w),
                                  std::uint8_t(sum.z / sum.w), 0};
    }
    // When nothing changed, the original bytes are kept rather than encoded again.
    return picture->pixels == given ? file.bytes : Pictures::EncodePng(width, height, picture->pixels);
}

AssetMaker Read(AssetFile file)
{
    auto settings = file.Settings<PictureSettings>();
    // Otherwise one edge of a sprite would shine through at the other.
    if (settings.isSprite && !file.settings->contains("wrapMode"))
        settings.wrapMode = TextureWrap::Clamp;
    Result<Picture> decoded = Pictures::Decode(file.bytes);
    if (!decoded)
        throw std::runtime_error(decoded.error());
    // The captures of the closure below are const, but the picture behind a shared pointer is not,
    // so its pixels can be moved into the texture instead of copied. The closure can therefore do
    // its work only once.
    auto picture = std::make_shared<Picture>(*std::move(decoded));
    return [picture, settings, name = file.objectName()](AssetObjects& made)
    {
        // The size of 1 x 1 is a placeholder, which saves filling a large buffer just before
        // Replace swaps it out. Mipmaps have to be given here, since Replace does not set them.
        Ref<Texture> texture = New<Texture>(1, 1, picture->format, settings.mipmaps);
        texture->Replace(picture->width, picture->height, std::move(picture->pixels), picture->format);
        texture->setName(name);
        texture->wrapMode = settings.wrapMode;
        texture->filterMode = settings.filterMode;
        Rect whole{0, 0, float(texture->width()), float(texture->height())};
        Ref<Sprite> sprite =
            New<Sprite>(texture, whole, settings.pivot, settings.pixelsPerUnit, settings.border);
        sprite->setName(name);
        // Left plus right must fit the width, and bottom plus top the height: 40 and 30 on a
        // picture 64 wide make 70 and cause the warning. The sprite is made with that border all
        // the same.
        if (const Vector4 border = settings.border; glm::any(glm::lessThan(border, Vector4(0))) ||
                                                    border.x + border.z > whole.width ||
                                                    border.y + border.w > whole.height)
            Log::Warning("The border of the picture \"" + name + "\" goes beyond it");
        sprite->padding = settings.padding;
        // Asked for without a type, a picture answers as what it was authored for.
        if (settings.isSprite)
            made.insert(made.end(), {sprite, texture});
        else
            made.insert(made.end(), {texture, sprite});
    };
}

std::string Save(const Object& object, References&)
{
    // The cast to a reference throws std::bad_cast for an object that is not a texture.
    return Pictures::EncodePng(dynamic_cast<const Texture&>(object));
}

// The constant exists for its initializer, which adds the kind while static objects are set up.
const bool s_kind = AssetKinds::Add({.extensions = {".png", ".jpg", ".jpeg"},
                                     .gives = {&ClassOf<Texture>, &ClassOf<Sprite>},
                                     .settings = &TypeOf<PictureSettings>(),
                                     .pack = &Pack,
                                     .read = &Read,
                                     .save = &Save});
} // namespace

EXTEND(WebRequest)
{
    // Each call decodes the reply anew and makes another texture, so callers should keep the
    // result.
    constexpr auto texture = [](WebRequest& request) { return Pictures::Of(request); };
    c.Property<texture>("texture");
}

Ref<Texture> Pictures::Of(const WebRequest& request)
{
    // Load leaves the texture alone when it fails, and the empty one is then dropped with its
    // reference.
    Ref<Texture> texture = New<Texture>();
    Result<void> read = Load(request.data(), *texture);
    if (read)
        return texture;
    // The query may hold what lets its reader log in.
    Log::Warning(request.url().substr(0, request.url().find('?')) + ": " + read.error());
    return nullptr;
}
