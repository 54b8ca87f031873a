#pragma once

#include "engine/rendering/materials/Material.h"
#include "engine/rendering/text/Font.h"
#include "engine/rendering/textures/Sprite.h"

/// A font with the material in which its distance fields are drawn.
class TextMeshFont : public Asset
{
    REGISTERED(TextMeshFont)

public:
    Ref<Font> font;         ///< the packaged one when there is none
    Ref<Material> material; ///< the shared default when there is none
};

/// Pictures that stand in texts. All lie in one texture.
class TextMeshSprites : public Asset
{
    REGISTERED(TextMeshSprites)

public:
    std::vector<Ref<Sprite>> sprites;
    Ref<Material> material; ///< the shared default when there is none

    /// By the sprite's name; -1 without one.
    int Find(std::string_view name) const;
};
