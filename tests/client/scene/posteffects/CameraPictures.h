/*
 * Gives tests a camera over a recording device, so that effects can be checked by the passes they
 * make and not by pixels. SetUp makes the camera without shaders; a test calls LoadShaders() when
 * it wants them, which also allows checking what effects do before that. Passes() then draws a
 * frame and turns its record into short texts.
 */
#pragma once

#include "client/assets/XShader.h"
#include "engine/device/Screen.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/device/NullDevice.h"
#include "engine/ui/RawImage.h"
#include "tests/client/PackageAssets.h"

/// A camera over a screen of 1920 by 1080, with the shaders of the image effects.
class CameraPicturesTest : public PackageAssetsTest
{
protected:
    void SetUp() override
    {
        PackageAssetsTest::SetUp();
        Screen::SetActual(1920, 1080);
        camera = SceneObject::Make("camera")->AddComponent<Camera>();
    }
    /// Beside them the package may have more.
    void LoadShaders(std::vector<ContentFile> files = {})
    {
        const std::vector<ContentFile> shaders{
            {"Default-Texture.shader", R"({"shaderName": "Default-Texture"})"},
            {"fastblur.shader", R"({"shaderName": "X_Shader/P_PosEffect/FastBlur"})"},
            {"simple.shader", R"({"shaderName": "Custom/SimpleBlurEffect"})"},
            {"radial.shader", R"({"shaderName": "UlmShader/PostEffect/RadialBlurShader2"})"},
            {"flares.shader", R"({"shaderName": "Hidden/LensFlareCreate"})"},
            {"blend.shader", R"({"shaderName": "Hidden/BlendForBloom"})"},
            {"streaks.shader", R"({"shaderName": "Hidden/BlurAndFlares"})"},
            {"bright.shader", R"({"shaderName": "Hidden/BrightPassFilter2"})"},
            {"unreal.shader", R"({"shaderName": "X_Shader/P_PosEffect/PosEffectCameraUnreal"})"},
            {"grey.shader", R"({"shaderName": "Hidden/Custom/Grayscale"})"},
            {"burst.shader", R"({"shaderName": "Hidden/Custom/RadialBlur"})"},
            {"PostProcessResources.asset", R"({"type": "PostProcessResources", "fields": {"shaders": {
                    "grayScale": {"asset": "grey.shader"}, "radiaBlur": {"asset": "burst.shader"}}}})"}};
        // The caller's files come first and the shaders follow, all offered in one go.
        files.insert(files.end(), shaders.begin(), shaders.end());
        Offer(files);
        SceneObject::Make("shaders")->AddComponent<XShader>();
        // Loading takes some frames, so the test goes on only once the shaders can be found.
        StepUntil([] { return XShader::isInitSuccessful.stored(); });
    }
    RawImage* AddImage() { return SceneObject::Make("image")->AddComponent<RawImage>(); }
    /// The full-screen passes of a frame: shader's pass, then the size of what it drew to.
    std::vector<std::string> Passes()
    {
        // Draws a frame of its own, so every call also moves fades and timers on by one.
        Step();
        std::vector<std::string> passes;
        // Other kinds of steps are left out. A pass without a shader reads "copy 960x540", one
        // with a shader "2 960x540".
        for (const RecordedStep& step : NullDevice::Current().thisFrame())
            if (step.kind == RecordedStep::FullScreen)
                passes.push_back((step.shader ? std::to_string(step.pass) : "copy") + " " +
                                 std::to_string(static_cast<int>(step.targetSize.x)) + "x" +
                                 std::to_string(static_cast<int>(step.targetSize.y)));
        return passes;
    }

    // A plain pointer: a test that destroys the camera's object must not use it afterwards.
    Camera* camera = nullptr;
};
