/*
 * Registers the image and keeps its sprite's asset name; setting the name only stores it.
 */
#include "client/gui/XImage.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XImage, Image)
{
    c.Property<&XImage::spriteAssetName, &XImage::setSpriteAssetName>("spriteAssetName");
}

void XImage::setSpriteAssetName(const std::string& name)
{
    m_SpriteAssetName = name;
}
