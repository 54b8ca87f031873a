/*
 * Loader components are given an asset name and fill an Image or a text once they are enabled. The
 * tests wait for the result and check that the cache lets go of sprites no longer in use.
 */
#include "client/gui/images/XImageSpriteLoader.h"
#include "client/gui/texts/XTextMeshSpriteAssetLoader.h"
#include "engine/ui/Image.h"
#include "engine/ui/TextMeshText.h"
#include "tests/client/gui/PicturesFixture.h"

using AssetManagement::AssetCache;

class SpriteLoaderTest : public PicturesTest
{
};

TEST_F(SpriteLoaderTest, ALoaderFillsAnEmptyImageOnly)
{
    auto& image = Add<Image>("image");
    // Kept inactive while the loader is added, so the name is set before enabling starts the load.
    image.sceneObject()->SetActive(false);
    auto& loader = *image.AddComponent<XImageSpriteLoader>();
    loader.spriteAssetName = "red.png";
    image.sceneObject()->SetActive(true);
    EXPECT_EQ(image.rendererAlpha(), 0);
    WaitUntil([&] { return image.sprite() != nullptr; });
    EXPECT_EQ(image.rendererAlpha(), 1);
    image.setSprite(nullptr);
    // Switching the loader off and on makes it load the new name. Red must then leave the cache,
    // and blue follows when the image is destroyed.
    loader.setEnabled(false);
    loader.spriteAssetName = "blue.png";
    loader.setEnabled(true);
    WaitUntil([&] { return image.sprite() != nullptr; });
    EXPECT_FALSE(AssetCache::ContainsRawObject("red.png"));
    DestroyNow(image.sceneObject());
    EXPECT_FALSE(AssetCache::ContainsRawObject("blue.png"));
}

TEST_F(SpriteLoaderTest, ATextGetsItsSheet)
{
    auto& text = Add<TextMeshText>("text");
    text.sceneObject()->SetActive(false);
    text.AddComponent<XTextMeshSpriteAssetLoader>()->fontName = "faces.spriteasset";
    text.sceneObject()->SetActive(true);
    WaitUntil([&] { return text.spriteAsset() != nullptr; });
    EXPECT_EQ(text.spriteAsset()->sprites.size(), 1u);
}
