#pragma once

#include "client/assets/BaseAssetLoader.h"
#include "engine/ui/TextMeshAssets.h"

/// Loads the sprite sheet of the text on its object.
class XTextMeshSpriteAssetLoader : public AssetManagement::BaseAssetLoader<TextMeshSprites>
{
    REGISTERED(XTextMeshSpriteAssetLoader)

public:
    std::string fontName; ///< name of the sheet

protected:
    std::string AssetName() const override { return fontName; }
    std::string EditorAssetName() const override { throw std::logic_error("not implemented"); }
    void OnAssetAssigned(TextMeshSprites* sprites) override;
};
