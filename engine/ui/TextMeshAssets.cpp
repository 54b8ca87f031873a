/*
 * Makes the two kinds of text-mesh assets known with their fields and file extensions, and finds
 * sprites by name.
 */
#include "engine/ui/TextMeshAssets.h"

#include "engine/assets/AssetKinds.h"
#include "engine/objects/Register.h"

REGISTER(TextMeshFont, Asset)
{
    c.Field<&TextMeshFont::font>("font");
    c.Field<&TextMeshFont::material>("material");
}

REGISTER(TextMeshSprites, Asset)
{
    c.Field<&TextMeshSprites::sprites>("sprites");
    c.Field<&TextMeshSprites::material>("material");
}

[[maybe_unused]] static const bool s_kinds =
    AssetKinds::Add<TextMeshFont>(".fontasset") && AssetKinds::Add<TextMeshSprites>(".spriteasset");

// Empty entries are skipped but counted, so the result is an index into `sprites`. The first of
// several equal names wins.
int TextMeshSprites::Find(std::string_view name) const
{
    for (std::size_t i = 0; i < sprites.size(); ++i)
        if (sprites[i] && sprites[i]->name() == name)
            return static_cast<int>(i);
    return -1;
}
