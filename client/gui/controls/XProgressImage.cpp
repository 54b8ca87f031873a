/*
 * Draws a sliced sprite as a bar whose length follows the fill amount, and looks for sprites in
 * its own list by name before it leaves the name to XImage.
 */
#include "client/gui/controls/XProgressImage.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XProgressImage, XImage)
{
    c.Field<&XProgressImage::spriteAssets>("spriteAssets");
    c.Property<&XProgressImage::spriteAssetName, &XProgressImage::setSpriteAssetName>("spriteAssetName");
}

const std::string& XProgressImage::spriteAssetName() const
{
    return m_spriteAssetName.empty() ? XImage::spriteAssetName() : m_spriteAssetName;
}

void XProgressImage::setSpriteAssetName(const std::string& name)
{
    for (const Ref<Sprite>& sprite : spriteAssets)
        if (sprite && sprite->name() + ".png" == name)
        {
            setSprite(sprite);
            m_spriteAssetName = name;
            return;
        }
    // From here on the name reported is that of XImage again.
    m_spriteAssetName.clear();
    XImage::setSpriteAssetName(name);
}

void XProgressImage::OnPopulateMesh(GraphicMesh& mesh)
{
    if (!visible() || !activeSprite() || type() != Type::Sliced)
        return XImage::OnPopulateMesh(mesh);
    const Rect rect = pixelAdjustedRect();
    const Vector4 border = AdjustedBorder(rect);
    const float end = rect.width * fillAmount();
    // If both ends do not fit, they are scaled down.
    const bool isShort = end < border.x + border.z;
    // Positions of the four vertical cuts. With borders of 8, a length of 100 gives 0, 8, 92, 100,
    // and a length of 10 gives 0, 5, 5, 10.
    const float places[] = {0, isShort ? end / 2 : border.x, isShort ? end / 2 : end - border.z, end};

    Slices bar = SlicesOf(rect);
    for (int line = 0; line < 4; ++line)
        bar.places[line].x = rect.x + places[line];
    // One row over the whole height.
    bar.places[0].y = rect.y;
    bar.places[1].y = rect.y + rect.height;
    // The far edge of the row takes the sprite's last cut, so the row shows its full height.
    bar.uvs[1].y = bar.uvs[3].y;
    AddSlices(mesh, bar, 3, 1);
}
