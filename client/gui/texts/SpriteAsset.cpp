/*
 * Registers the fields of a sprite sheet under their own names, from the sheet down to its groups
 * and their frames.
 */
#include "client/gui/texts/SpriteAsset.h"

#include "engine/objects/Register.h"

using namespace XGUI::EmojiText;

REGISTER(SpriteInfor)
{
    c.Field<&SpriteInfor::Id>("Id");
    c.Field<&SpriteInfor::Name>("Name");
    c.Field<&SpriteInfor::Pivot>("Pivot");
    c.Field<&SpriteInfor::Rect>("Rect");
    c.Field<&SpriteInfor::Sprite>("Sprite");
    c.Field<&SpriteInfor::Tag>("Tag");
    c.Field<&SpriteInfor::Uv>("Uv");
}

REGISTER(SpriteInforGroup)
{
    c.Field<&SpriteInforGroup::Tag>("Tag");
    c.Field<&SpriteInforGroup::ListSpriteInfor>("ListSpriteInfor");
    c.Field<&SpriteInforGroup::Width>("Width");
    c.Field<&SpriteInforGroup::Size>("Size");
}

// The sheet alone is an Asset; groups are values stored in its ListSpriteGroup, and frames are
// values in the ListSpriteInfor of a group.
REGISTER(SpriteAsset, Asset)
{
    c.Field<&SpriteAsset::Id>("Id");
    c.Field<&SpriteAsset::IsStatic>("IsStatic");
    c.Field<&SpriteAsset::TexSource>("TexSource");
    c.Field<&SpriteAsset::ListSpriteGroup>("ListSpriteGroup");
    c.Field<&SpriteAsset::maxUVX>("maxUVX");
}
