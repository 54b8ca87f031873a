// Asset kinds of images, with a texture and a sprite each, and images in web replies.

#include "engine/assets/AssetKinds.h"
#include "engine/assets/WebRequest.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/rendering/textures/Picture.h"
#include "engine/rendering/textures/PictureSettings.h"
#include "engine/rendering/textures/Sprite.h"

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
AssetMaker Read(AssetFile file)
{
    auto settings = file.Settings<PictureSettings>();
    Result<Picture> decoded = Pictures::Decode(file.bytes);
    if (!decoded)
        throw std::runtime_error(decoded.error());
    auto picture = std::make_shared<Picture>(*std::move(decoded));
    return [picture, settings, name = file.objectName()](AssetObjects& made)
    {
        Ref<Texture> texture = New<Texture>(1, 1, picture->format, settings.mipmaps);
        texture->Replace(picture->width, picture->height, std::move(picture->pixels), picture->format);
        texture->setName(name);
        texture->wrapMode = settings.wrapMode;
        texture->filterMode = settings.filterMode;
        Rect whole{0, 0, float(texture->width()), float(texture->height())};
        Ref<Sprite> sprite =
            New<Sprite>(texture, whole, settings.pivot, settings.pixelsPerUnit, settings.border);
        sprite->setName(name);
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
    return Pictures::EncodePng(dynamic_cast<const Texture&>(object));
}

const bool s_kind = AssetKinds::Add({.extensions = {".png", ".jpg", ".jpeg"},
                                     .gives = {&ClassOf<Texture>, &ClassOf<Sprite>},
                                     .settings = &TypeOf<PictureSettings>(),
                                     .read = &Read,
                                     .save = &Save});
} // namespace

EXTEND(WebRequest)
{
    constexpr auto texture = [](WebRequest& request) { return Pictures::Of(request); };
    c.Property<texture>("texture");
}

Ref<Texture> Pictures::Of(const WebRequest& request)
{
    Ref<Texture> texture = New<Texture>();
    Result<void> read = Load(request.data(), *texture);
    if (read)
        return texture;
    // The query may hold what lets its reader log in.
    Log::Warning(request.url().substr(0, request.url().find('?')) + ": " + read.error());
    return nullptr;
}
