/*
 * Checks the components that change how a camera's picture reaches the screen: smaller targets,
 * blurred stills, scaled buffers and blurs that fade. The largest part is about CameraResolution,
 * which shows the camera's target or a still in a RawImage and switches the camera off while a
 * still stands in for it. The tests follow that state through captures, scripts that switch the
 * camera themselves, and changes of scene. Fades are checked after a number of frames, and each
 * call of Passes() counts as one.
 */
#include "tests/client/scene/posteffects/CameraPictures.h"

#include "client/assets/XShader.h"
#include "client/scene/posteffects/CameraDynamicResolution.h"
#include "client/scene/posteffects/CameraResolution.h"
#include "client/scene/posteffects/CameraTrick.h"
#include "client/scene/posteffects/DistortEffect.h"
#include "client/scene/posteffects/RadialBlurEffect.h"
#include "client/scene/posteffects/RadialBlurEffect2.h"
#include "client/scene/posteffects/SimpleBlurEffect.h"
#include "engine/device/Screen.h"
#include "engine/rendering/device/Graphics.h"
#include "engine/rendering/device/NullDevice.h"
#include "engine/rendering/light/Environment.h"

using testing::ElementsAre;

TEST_F(CameraPicturesTest, DrawsLessAndPutsAStillInPlaceOfTheScene)
{
    LoadShaders();
    auto* resolution = camera->AddComponent<CameraResolution>();
    EXPECT_EQ(CameraResolution::current, resolution);
    RawImage *live = AddImage(), *still = AddImage();
    resolution->rawImage = live;
    resolution->blurImage = still;
    LuaState::Set("resolution", Ref<CameraResolution>(resolution));
    Environment::current().fogColor = {1, 0, 0, 1};
    // Scales below 0.1 are raised to it, so the target is 192x108 and not 96x54.
    Lua("resolution.scaleFactor = 0.05");
    EXPECT_EQ(resolution->scaleFactor(), 0.1f);
    Step();
    ASSERT_NE(camera->target(), nullptr);
    EXPECT_EQ(camera->target()->width(), 192);
    EXPECT_EQ(camera->target()->height(), 108);
    EXPECT_EQ(live->texture(), camera->target());
    EXPECT_EQ(camera->backgroundColor.r, 1);
    // At full scale the camera draws straight to the screen. The image turns transparent, as it
    // would otherwise lie over the scene.
    Lua("resolution.scaleFactor = 1");
    Step();
    EXPECT_EQ(camera->target(), nullptr);
    EXPECT_EQ(live->color().a, 0);

    resolution->isCapture = true;
    // The still is a fifth of the screen on each side, 384x216, and is blurred at a quarter of
    // that, 96x54, before the last copy enlarges it.
    EXPECT_THAT(Passes(), ElementsAre("0 96x54", "1 96x54", "2 96x54", "copy 384x216"));
    EXPECT_FALSE(camera->enabled());
    EXPECT_EQ(live->texture(), resolution->blurRenderTexture);
    EXPECT_TRUE(still->enabled());
    EXPECT_THAT(Passes(), ElementsAre()) << "it is there already";
    // A still is drawn once and then kept, which is why the frame before had no passes. This asks
    // for a new one, with the same four passes.
    resolution->captureUpdate = true;
    EXPECT_EQ(Passes().size(), 4u);
    Lua("resolution.isCapture = false");
    Step();
    EXPECT_TRUE(camera->enabled());
    EXPECT_EQ(live->color().a, 0);
    EXPECT_FALSE(still->enabled());
    // With its only instance gone, the static call has to leave a message instead of reaching for
    // the camera.
    DestroyNow(camera->sceneObject());
    Lua("native.CameraResolution.DoRenderBlur()");
    TakeLog("No any cameraResolution instance!");
}

TEST_F(CameraPicturesTest, AScreenshotBecomesAStill)
{
    LoadShaders();
    auto* resolution = camera->AddComponent<CameraResolution>();
    resolution->rawImage = AddImage();
    LuaState::Set("resolution", Ref<CameraResolution>(resolution));
    // The blur is asked for before any screenshot exists, so it makes nothing. The screenshot is
    // there after the next frame, but the callback comes only some frames later.
    Lua("ready = 0 resolution:PrepareCaptureScreen(function() ready = ready + 1 end) "
        "native.CameraResolution.DoRenderBlurByCaptureScreenhot()");
    EXPECT_EQ(resolution->blurRenderTexture, nullptr) << "not yet";
    Step();
    ASSERT_NE(resolution->CaptureScreen, nullptr);
    EXPECT_EQ(Lua("return ready"), "0");
    Steps(30);
    EXPECT_EQ(Lua("return ready"), "1");
    // Uses up the screenshot: without another frame, CaptureScreen is empty and the image shows
    // the blurred still.
    Lua("native.CameraResolution.DoRenderBlurByCaptureScreenhot()");
    EXPECT_EQ(resolution->CaptureScreen, nullptr);
    EXPECT_EQ(resolution->rawImage->texture(), resolution->blurRenderTexture);
    Step();
    // Unlike isCapture, this way of making a still leaves the camera on.
    EXPECT_TRUE(camera->enabled());
    Lua("resolution:ClearBlur()");
    EXPECT_EQ(resolution->rawImage->texture(), nullptr);
}

TEST_F(CameraPicturesTest, BuffersAreScaled)
{
    auto* dynamic = camera->AddComponent<CameraDynamicResolution>();
    EXPECT_TRUE(camera->allowDynamicResolution);
    dynamic->SetResolution(0.5f);
    Step();
    EXPECT_EQ(Screen::settings.bufferScale, Vector2(0.5f));

    // The scales are remembered for each component: while both live, the later 0.8 counts; when it
    // is destroyed the 0.5 of the first returns, and with none left the scale is 1. The last two
    // changes need no frame.
    auto* next = SceneObject::Make("next")->AddComponent<Camera>()->AddComponent<CameraDynamicResolution>();
    next->SetResolution(0.8f);
    Step();
    EXPECT_EQ(Screen::settings.bufferScale, Vector2(0.8f)) << "the last one that was asked";
    DestroyNow(next->sceneObject());
    EXPECT_EQ(Screen::settings.bufferScale, Vector2(0.5f));
    DestroyNow(camera->sceneObject());
    EXPECT_EQ(Screen::settings.bufferScale, Vector2(1)) << "the next scene's camera is sharp";
}

TEST_F(CameraPicturesTest, ACameraComesBackWhenItsStillIsNotWantedAnyMore)
{
    LoadShaders();
    // Removing the component and switching it off must both give the camera back. The second round
    // relies on the first for a camera that is on again.
    for (const bool isRemoved : {true, false})
    {
        auto* resolution = camera->AddComponent<CameraResolution>();
        const Ref<RawImage> live = AddImage();
        resolution->rawImage = live;
        resolution->isCapture = true;
        Steps(2);
        ASSERT_FALSE(camera->enabled());
        isRemoved ? DestroyNow(resolution) : resolution->setEnabled(false);
        EXPECT_TRUE(camera->enabled());
        EXPECT_EQ(live->texture(), nullptr) << "the old still would cover the scene";
    }
}

TEST_F(CameraPicturesTest, ScriptsSwitchTheCameraAsTheyLike)
{
    LoadShaders();
    camera->sceneObject()->tag = "MainCamera";
    // Switched off before the component exists, this camera is turned on by it. Switched off later
    // by a script, it stays off, and the image is emptied.
    camera->setEnabled(false);
    auto* resolution = camera->AddComponent<CameraResolution>();
    RawImage *live = AddImage(), *still = AddImage();
    resolution->rawImage = live;
    resolution->blurImage = still;
    resolution->setScaleFactor(0.5f);
    Steps(2);
    EXPECT_TRUE(camera->enabled()) << "off from the start";
    camera->setEnabled(false); // a race has a camera of its own
    Steps(2);
    EXPECT_FALSE(camera->enabled());
    EXPECT_EQ(live->texture(), nullptr) << "it would cover what the other camera draws";

    camera->setEnabled(true);
    resolution->isCapture = true;
    Steps(2);
    EXPECT_FALSE(camera->enabled());
    // The camera is already off because of the still, yet this call has to count as the script's
    // own wish. When the still ends, the camera stays off until the script turns it on.
    camera->setEnabled(false);
    resolution->isCapture = false;
    Steps(2);
    EXPECT_FALSE(camera->enabled());
    camera->setEnabled(true);
    Step();
    EXPECT_TRUE(camera->enabled());
    EXPECT_EQ(live->texture(), camera->target());
}

TEST_F(CameraPicturesTest, AStillCoversTheChangeOfScenes)
{
    LoadShaders();
    auto* resolution = camera->AddComponent<CameraResolution>();
    const Ref<RawImage> live = AddImage(), still = AddImage();
    resolution->rawImage = live;
    resolution->blurImage = still;
    resolution->isCapture = true;
    Steps(2);
    // Clearing, drawing again and clearing once more must leave nothing of the old still in the
    // image after the object is switched off, and the next activation has to make a new one.
    resolution->ClearBlurRenderTexture();
    resolution->RenderBlur();
    resolution->ClearBlurRenderTexture();
    camera->sceneObject()->SetActive(false);
    EXPECT_EQ(live->texture(), nullptr);
    camera->sceneObject()->SetActive(true);
    Steps(2);
    ASSERT_TRUE(still->enabled());
    // The still outlives the camera it was made from, so the screen stays covered until another
    // scene has a camera.
    DestroyNow(camera->sceneObject());
    Steps(5);
    EXPECT_TRUE(still->enabled());
    // The new main camera arrives while the still is inactive and cannot notice it. It has to find
    // out when it is activated again, and then switches itself off at once.
    still->sceneObject()->SetActive(false);
    SceneObject* next = SceneObject::Make("next");
    next->tag = "MainCamera";
    next->AddComponent<Camera>();
    Steps(2);
    still->sceneObject()->SetActive(true);
    EXPECT_FALSE(still->enabled());
}

TEST_F(CameraPicturesTest, DizzinessComesInWaves)
{
    LoadShaders();
    auto* trick = camera->AddComponent<CameraTrick>();
    LuaState::Set("trick", Ref<CameraTrick>(trick));
    EXPECT_THAT(Passes(), ElementsAre("copy 1920x1080"));
    // The change to the first entry has to reach the component's own list. Had it gone to a copy,
    // the first wave would stop at 1 instead of 4.
    Lua(R"(trick.parameter = {{mblurSpeed = 1, mblurMaxSize = 1}, {mblurSpeed = 0.5, mblurMaxSize = 2}}
        trick.parameter[0].mblurMaxSize = 4
        trick.IsDynamicBlur = true trick.isReset = true)");
    std::vector<float> sizes;
    for (int i = 0; i < 15; ++i)
    {
        Step(0.25);
        // Just the first blur pass is looked at, and its parameter holds the size of the blur in
        // that frame.
        for (const RecordedStep& step : NullDevice::Current().thisFrame())
            if (step.kind == RecordedStep::FullScreen && step.shader && step.pass == 0)
                sizes.push_back(step.GetVector("_Parameter").x);
    }
    // The first wave climbs from 1 to 4 and falls back within eight frames. The second has half
    // the speed and a limit of 2, so it stays on each size longer.
    EXPECT_THAT(sizes, ElementsAre(1, 2, 3, 4, 4, 3, 2, 1, 1, 1, 2, 2, 1, 1, 1));
    // Resetting has to cope with an empty list, which has no first entry to start from.
    trick->parameter.clear();
    trick->blurIterations = std::numeric_limits<int>::max(); // it comes to an end all the same
    Lua("trick:ResetParameter()");
    Step();
}

TEST_F(CameraPicturesTest, ARadialBlurFadesInAndOut)
{
    auto* blur = camera->AddComponent<RadialBlurEffect2>();
    LuaState::Set("blur", Ref<RadialBlurEffect2>(blur));
    Lua("blur.downSampleFactor = 2 blur.lerpSpeed = 5 blur:Show(0.8, 2)");
    EXPECT_THAT(Passes(), ElementsAre("copy 1920x1080")) << "without a shader";
    LoadShaders();
    EXPECT_THAT(Passes(), ElementsAre("copy 480x270", "0 480x270", "1 1920x1080"));
    // With the two frames above, the blur has reached exactly 0.8 by frame 52. It is fading by
    // frame 102 and has switched itself off by frame 152.
    Steps(50);
    EXPECT_EQ(blur->lerpFactor, 0.8f);
    Steps(50);
    EXPECT_LT(blur->lerpFactor, 0.8f);
    Steps(50);
    EXPECT_FALSE(blur->enabled());

    Clock::setTimeScale(0); // a pause does not keep it from coming later
    Lua("blur:Show(0.5, -1)");
    Step();
    Clock::setTimeScale(1);
    // A time of -1 means no end: after 400 frames the blur still stands at the 0.5 it was given.
    Steps(400);
    EXPECT_EQ(blur->lerpFactor, 0.5f);
    // Strengths are limited to 1, so even an infinite one ends at a value that Hide() can fade
    // from.
    blur->Show(INFINITY, -1);
    Steps(100);
    EXPECT_EQ(blur->lerpFactor, 1);
    Lua("blur:Hide()");
    Steps(100);
    EXPECT_FALSE(blur->enabled());
}

TEST_F(CameraPicturesTest, EffectsDrawWithTheirShaders)
{
    LoadShaders();
    auto* plain = camera->AddComponent<SimpleBlurEffect>();
    plain->BlurRadius = 3;
    EXPECT_THAT(Passes(), ElementsAre("0 1920x1080"));
    // This blur goes at once, with no pass in the next frame, while the radial one below is given
    // frames to fade out.
    Lua("native.SceneObject.Find('camera'):GetComponent('SimpleBlurEffect'):Hide()");
    EXPECT_THAT(Passes(), ElementsAre());

    auto* radial = camera->AddComponent<XImageEffects::RadialBlurEffect>();
    EXPECT_THAT(Passes(), ElementsAre("copy 1920x1080"));
    // Without its shader the effect only copied the picture. It does not look the shader up itself
    // in that frame, so the test hands it over.
    radial->radialBlurShader = XShader::GetShader("UlmShader/PostEffect/RadialBlurShader2");
    radial->Show(1);
    EXPECT_THAT(Passes(), ElementsAre("copy 480x270", "0 480x270", "1 1920x1080"));
    radial->Hide();
    Steps(100);
    EXPECT_FALSE(radial->enabled());

    // The two blurs are off by now, so the single pass belongs to the distortion.
    auto* distort = camera->AddComponent<DistortEffect>();
    distort->NoiseTexture = New<Texture>(4, 4);
    EXPECT_THAT(Passes(), ElementsAre("0 1920x1080"));
}
