#pragma once

#include "engine/objects/Math.h"
#include "engine/rendering/textures/Sprite.h"

namespace XGUI::EmojiText
{

/// A frame of a picture.
struct SpriteInfor
{
    std::int32_t Id = 0;
    std::string Name;
    Vector2 Pivot{0};
    ::Rect Rect; ///< in the sheet
    Ref<::Sprite> Sprite;
    std::string Tag;
    std::vector<Vector2> Uv; ///< first its corners, in the order in which glyphs have theirs

    REGISTERED_VALUE(SpriteInfor)
};

/// A picture as texts name it.
struct SpriteInforGroup
{
    std::string Tag;
    std::vector<SpriteInfor> ListSpriteInfor;
    float Width = 1; ///< in heights
    float Size = 24; ///< its height in units of the text

    REGISTERED_VALUE(SpriteInforGroup)
};

/// A sheet of pictures that can stand in texts.
class SpriteAsset : public Asset
{
    REGISTERED(SpriteAsset)

public:
    std::int32_t Id = 0;   ///< by which texts name the sheet
    bool IsStatic = false; ///< without further frames
    Ref<Texture> TexSource;
    std::vector<SpriteInforGroup> ListSpriteGroup;
    float maxUVX = 1;
};

} // namespace XGUI::EmojiText
