/*
 * Puts a bundle of shaders where the pictures were and loads them on request. SetUp writes to the
 * path that PicturesTest has just used, and LoadShaders makes an XShader component and waits until
 * it reports success.
 */
#pragma once

#include "client/assets/XShader.h"
#include "tests/client/gui/PicturesFixture.h"

/// A client whose bundle holds the shaders of the image effects.
class ShadersTest : public PicturesTest
{
protected:
    void SetUp() override
    {
        PicturesTest::SetUp();
        std::vector<ContentFile> files{
            {"default-texture.shader", R"({"shaderName": "X_Shader/G_GUI/Gray"})"},
            {"FadeAnimeViaTexture.mat", R"({"shader": {"asset": "FadeAnimeViaTexture.shader"}})"}};
        // "MaskGray" becomes the file "MaskGray.shader" that names "X_Shader/G_GUI/MaskGray".
        for (std::string name : {"MaskGray", "MaskRotate", "SimpleTween", "FadeAnimeViaTexture"})
            files.push_back({name + ".shader", R"({"shaderName": "X_Shader/G_GUI/)" + name + R"("})"});
        // This takes the place of the earlier bundle, so "red.png" and the other pictures are not
        // to be had in these tests.
        WriteFile(options->GetBuildinAssetPath("pictures"), BundleBytes(files, "pictures"));
    }
    // Tests have to call this themselves, as SetUp only writes the files.
    void LoadShaders()
    {
        SceneObject::Make("shaders")->AddComponent<XShader>();
        WaitUntil([] { return XShader::isInitSuccessful.stored(); });
    }
};
