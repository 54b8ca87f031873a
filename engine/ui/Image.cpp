/*
 * Supplies the sprite, its size and its texture to the base Graphic. The override sprite wins over
 * the normal one while it is set, and the size, texture and layout queries all read that choice
 * through activeSprite. A changed sprite marks layout, vertices and material together, because
 * each can depend on it.
 */
#include "engine/ui/Image.h"

#include "engine/objects/Register.h"

REGISTER_ENUM(Image::Type)
{
    c.Value("Simple", Image::Type::Simple);
    c.Value("Sliced", Image::Type::Sliced);
    c.Value("Tiled", Image::Type::Tiled);
    c.Value("Filled", Image::Type::Filled);
}

REGISTER_ENUM(Image::FillMethod)
{
    c.Value("Horizontal", Image::FillMethod::Horizontal);
    c.Value("Vertical", Image::FillMethod::Vertical);
    c.Value("Radial90", Image::FillMethod::Radial90);
    c.Value("Radial180", Image::FillMethod::Radial180);
    c.Value("Radial360", Image::FillMethod::Radial360);
}

REGISTER(Image, Graphic)
{
    c.Field<&Image::m_sprite>("sprite", Marks::Content);
    c.Property<&Image::sprite, &Image::setSprite>("sprite");
    c.Property<&Image::overrideSprite, &Image::setOverrideSprite>("overrideSprite");
    c.Property<&Image::type, &Image::setType>("type", Marks::All);
    c.Property<&Image::fillCenter, &Image::setFillCenter>("fillCenter", Marks::All);
    c.Property<&Image::fillMethod, &Image::setFillMethod>("fillMethod", Marks::All);
    c.Property<&Image::fillOrigin, &Image::setFillOrigin>("fillOrigin", Marks::All);
    c.Property<&Image::fillClockwise, &Image::setFillClockwise>("fillClockwise", Marks::All);
    c.Property<&Image::fillAmount, &Image::setFillAmount>("fillAmount", Marks::All);
    c.Property<&Image::pixelsPerUnit>("pixelsPerUnit");
    c.Operation<&Image::SetNativeSize>("SetNativeSize");
}

void Image::SetSprite(Ref<Sprite>& field, Ref<Sprite> sprite)
{
    // Setting the same sprite again costs no rebuild.
    if (field == sprite)
        return;
    field = std::move(sprite);
    SetAllDirty();
}

void Image::setSprite(Ref<Sprite> sprite)
{
    SetSprite(m_sprite, std::move(sprite));
}

void Image::setOverrideSprite(Ref<Sprite> sprite)
{
    SetSprite(m_overrideSprite, std::move(sprite));
}

float Image::pixelsPerUnit() const
{
    const Sprite* shown = activeSprite();
    // Relative to 100 pixels per unit: a sprite with 200 gives 2, and one with 100 gives 1, as
    // does a missing sprite, so callers can divide by the result.
    return shown ? shown->pixelsPerUnit() / 100 : 1;
}

Vector2 Image::nativeSize() const
{
    const Sprite* shown = activeSprite();
    // A sprite 64 pixels wide with 200 pixels per unit is 64 / 2 = 32 canvas units wide.
    return shown ? shown->rect().size() / pixelsPerUnit() : Vector2(0);
}

void Image::SetNativeSize()
{
    // Without a sprite the native size is 0, which would collapse the rectangle, so its size is
    // left alone.
    if (activeSprite())
        rectTransform()->setSize(nativeSize());
}

Texture* Image::mainTexture() const
{
    const Sprite* shown = activeSprite();
    return shown ? shown->texture() : nullptr;
}

LayoutSize Image::GetLayoutSize(int axis) const
{
    // The wanted size follows the shown sprite, which is why SetSprite has to mark the layout as
    // well; without a sprite it is 0.
    return {0, nativeSize()[axis], -1};
}
