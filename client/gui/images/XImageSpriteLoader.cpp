/*
 * Hides an image without a sprite, lets the base class load one, and shows the image when it
 * arrives. An image that already has a sprite starts no load.
 */
#include "client/gui/images/XImageSpriteLoader.h"

#include "client/gui/base/Beside.h"
#include "engine/objects/Register.h"
#include "engine/ui/Image.h"

REGISTER(XImageSpriteLoader, Component)
{
    c.Field<&XImageSpriteLoader::spriteAssetName>("spriteAssetName");
    c.Field<&XImageSpriteLoader::editorAssetName>("editorAssetName");
}

void XImageSpriteLoader::OnEnable()
{
    if (!Beside(*this, imageComponent) || imageComponent->sprite())
        return;
    // Hidden before loading starts: done afterwards, it would hide a sprite that was assigned at
    // once.
    imageComponent->setRendererAlpha(0);
    BaseAssetLoader::OnEnable();
}

void XImageSpriteLoader::OnAssetAssigned(Sprite* sprite)
{
    if (!imageComponent)
        return;
    imageComponent->setSprite(sprite);
    imageComponent->setRendererAlpha(1);
}
