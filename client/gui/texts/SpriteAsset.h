#pragma once

#include "engine/objects/Math.h"
#include "engine/rendering/textures/Sprite.h"

namespace XGUI::EmojiText
{

/// Frame of a sprite.
struct SpriteInfor
{
    std::int32_t Id = 0;
    std::string Name;
    Vector2 Pivot{0};
    ::Rect Rect; ///< in the sheet
    Ref<::Sprite> Sprite;
    std::string Tag;
    std::vector<Vector2> Uv; ///< texture coordinates of the corners, in the order of a glyph's vertices

    REGISTERED_VALUE(SpriteInfor)
};

/// Sprite that texts refer to by its tag.
struct SpriteInforGroup
{
    std::string Tag;
    std::vector<SpriteInfor> ListSpriteInfor;
    float Width = 1; ///< in relation to the height
    float Size = 24; ///< height in units of the text

    REGISTERED_VALUE(SpriteInforGroup)
};

/// Sprite sheet for use in texts.
class SpriteAsset : public Asset
{
    REGISTERED(SpriteAsset)

public:
    std::int32_t Id = 0;   ///< number of the sheet in texts
    bool IsStatic = false; ///< whether the sprites have a single frame
    Ref<Texture> TexSource;
    std::vector<SpriteInforGroup> ListSpriteGroup;
    float maxUVX = 1;
};

} // namespace XGUI::EmojiText
