#pragma once

#include "engine/rendering/materials/Material.h"
#include "engine/rendering/text/Font.h"
#include "engine/rendering/textures/Sprite.h"

/// Font with the material that draws its distance fields.
class TextMeshFont : public Asset
{
    REGISTERED(TextMeshFont)

public:
    Ref<Font> font;         ///< null: the packaged font
    Ref<Material> material; ///< null: the shared default
};

/// Sprites for use in texts, all in one texture.
class TextMeshSprites : public Asset
{
    REGISTERED(TextMeshSprites)

public:
    std::vector<Ref<Sprite>> sprites;
    Ref<Material> material; ///< null: the shared default

    /// Index of a sprite by its name; -1 for unknown names.
    int Find(std::string_view name) const;
};
