/*
 * Joins an image to its group on creation and at once applies the group's current suffix, so a
 * node created late matches the others.
 */
#include "client/gui/images/XImageNode.h"

#include "client/assets/AssetUtility.h"
#include "client/gui/images/XImageGroup.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XImageNode, Component)
{
    c.Field<&XImageNode::imageGroup>("imageGroup");
    c.Field<&XImageNode::imageName>("imageName");
    c.Field<&XImageNode::image>("image", Marks::ReadWrite);
}

void XImageNode::OnCreate()
{
    // Must come first, as ShowVariant does nothing without an image.
    image = GetComponent<XImage>();
    if (!imageGroup)
        return;
    imageGroup->RegisterGroup(*this);
    ShowVariant(imageGroup->nameSuffix());
}

void XImageNode::ShowVariant(const std::string& suffix)
{
    if (!image || suffix.empty())
        return;
    // For "icon" and "red" this is "icon_red.png". If it does not exist, "icon.png" replaces
    // whatever variant was shown before.
    const std::string variant = imageName + "_" + suffix + ".png";
    image->setSpriteAssetName(AssetManagement::AssetUtility::Contains(variant) ? variant
                                                                               : imageName + ".png");
}
