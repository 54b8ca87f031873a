/*
 * Sets up a client whose assets come from one small bundle written for the test. Options sends
 * asset names to the bundle "pictures" and turns editor loading off, SetUp hands it to the asset
 * manager and then writes the bundle at the path that Options gives. The pictures are encoded on
 * the spot by Png from a single colour, so a test can tell them apart by size and colour.
 */
#pragma once

#include "client/assets/AssetManager.h"
#include "client/assets/DefaultAssetLoaderOptions.h"
#include "engine/rendering/textures/Picture.h"
#include "tests/client/ClientFixture.h"
#include "tests/engine/ui/UIFixture.h"
#include "tests/support/Bundles.h"

/// A screen, and a client whose bundle holds pictures: "red.png" of 32 x 16 pixels, "blue.png" of 8 x 8 and
/// "red_night.png" of 4 x 4. Names with "unknown" in them are unknown.
class PicturesTest : public UITestOf<ClientTest>
{
protected:
    void SetUp() override
    {
        UITestOf<ClientTest>::SetUp();
        // The base SetUp comes first, and options already exists by now, since it is made with the
        // fixture itself.
        AssetManagement::AssetManager::Instance()->Initialize(options);
        // The path must come from the same options that the manager was given, or the manager
        // would look elsewhere. The sprite asset names "red.png", which lies in this same bundle.
        WriteFile(
            options->GetBuildinAssetPath("pictures"),
            BundleBytes({{"red.png", Png(32, 16, {255, 0, 0, 255})},
                         {"blue.png", Png(8, 8, {0, 0, 255, 255})},
                         {"red_night.png", Png(4, 4, {80, 0, 0, 255})},
                         {"faces.spriteasset", R"({"sprites": [{"asset": "red.png"}]})"},
                         {"default-texture.shader", R"({"shaderName": "X_Shader/G_GUI/FrameAnimation"})"},
                         {"gray.shader", R"({"shaderName": "X_Shader/G_GUI/Gray"})"},
                         {"blur.shader", R"({"shaderName": "X_Shader/G_GUI/Blur"})"},
                         {"dissovle.shader", R"({"shaderName": "X_Shader/G_GUI/Dissovle"})"},
                         {"guidemask.shader", R"({"shaderName": "X_Shader/G_GUI/GuideMask"})"}},
                        "pictures"));
    }

    static std::string Png(int width, int height, Color32 color)
    {
        // One colour fills the picture: 32 x 16 gives 512 equal pixels.
        std::vector<Color32> pixels(static_cast<std::size_t>(width * height), color);
        return Pictures::EncodePng(width, height, pixels);
    }

    struct Options : AssetManagement::DefaultAssetLoaderOptions
    {
        std::string GetAssetBundleName(const std::string&) const override { return "pictures"; }
        bool IsEditorLoad(const std::string&) const override { return false; }
        bool ContainsAsset(const std::string& name) const override
        {
            // Every other name counts as contained, even one that the bundle lacks: "green.png" is
            // claimed to exist, "unknown.png" is not.
            return name.find("unknown") == std::string::npos;
        }
    };
    // Made along with the fixture, so SetUp here and in derived fixtures can use it at once.
    Ref<Options> options = New<Options>();
};
