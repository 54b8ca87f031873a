#pragma once

#include "client/assets/BaseAssetLoader.h"
#include "engine/rendering/textures/Sprite.h"

class Image;

/// Loads the sprite of the image on its object, which is hidden until then.
class XImageSpriteLoader : public AssetManagement::BaseAssetLoader<Sprite>
{
    REGISTERED(XImageSpriteLoader)

public:
    std::string spriteAssetName;
    std::string editorAssetName; ///< used by tools only

protected:
    std::string AssetName() const override { return spriteAssetName; }
    std::string EditorAssetName() const override { return editorAssetName; }
    void OnAssetAssigned(Sprite* sprite) override;
    void OnEnable() override;

private:
    Ref<Image> imageComponent;
};
