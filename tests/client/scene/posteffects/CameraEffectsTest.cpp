/*
 * Drives the camera's image effects mostly through Lua, as scripts do, and judges them by what a
 * frame leaves behind. The fixture puts the camera and the utility table into Lua globals, and
 * globals a test sets, such as bloom or volume, are used again by its later Lua calls. Passes()
 * draws a frame and lists its full-screen passes, while Steps() only lets time go by, so expected
 * values depend on how many frames ran before. Component state is also read directly from C++
 * where Lua is not the point.
 */
#include "client/scene/look/CameraNotFog.h"
#include "client/scene/posteffects/BloomLayer.h"
#include "client/scene/posteffects/BloomQuality.h"
#include "client/scene/posteffects/CameraUnrealReplace.h"
#include "client/scene/posteffects/GrayScale.h"
#include "client/scene/posteffects/PostProcessVolumeUtility.h"
#include "client/scene/posteffects/RadialBlur.h"
#include "client/scene/posteffects/StoryCameraEnv.h"
#include "client/scene/quality/GlobalQualitySetting.h"
#include "client/scene/XOptimizeUtility.h"
#include "engine/objects/Layers.h"
#include "engine/rendering/light/RenderQuality.h"
#include "engine/tweening/Tween.h"
#include "tests/client/scene/posteffects/CameraPictures.h"

using testing::ElementsAre;

namespace
{
class CameraEffectsTest : public CameraPicturesTest
{
protected:
    void SetUp() override
    {
        CameraPicturesTest::SetUp();
        // The base SetUp must have run by now, as it makes the camera that is handed to Lua here.
        LuaState::Set("camera", Ref<SceneObject>(camera->sceneObject()));
        Lua("Optimize = native.XOptimizeUtility");
    }
};
} // namespace

TEST_F(CameraEffectsTest, BloomWorksOnSmallPictures)
{
    LoadShaders();
    Lua("bloom = Optimize.CreateBloomPlus(camera) bloom.bloomBlurIterations = 1");
    // Each line is a pass number and the size it drew to. The picture shrinks from 1920x1080 to
    // 960x540 and 480x270, is blurred there, and goes back up, with the last pass at full size.
    EXPECT_THAT(Passes(), ElementsAre("2 960x540", "2 480x270", "6 480x270", // smaller
                                      "1 480x270", "4 480x270", "4 480x270", // the bright parts, blurred
                                      "copy 480x270", "6 480x270", "copy 960x540", "1 1920x1080"));
    Lua("bloom.bloomBlurIterations = 20 bloom.quality = 0");
    // The 20 iterations asked for are cut to 10, as the next check reads back, so the 24 passes
    // are those of 10 iterations at quality 0.
    EXPECT_EQ(Passes().size(), 24u);
    EXPECT_EQ(Lua("return bloom.bloomBlurIterations"), "10");
    Lua("bloom.bloomBlurIterations = 1");
    // Counted afresh because quality is still 0, so the ten passes listed at the top are no
    // measure for the flares below.
    const std::size_t plain = Passes().size();
    // The third style costs the sum of the other two, 2 + 10 = 12 passes on top of the plain
    // bloom.
    for (auto [style, more] : {std::pair(0, 2u), {1, 10u}, {2, 12u}}) // ghosts, streaks, both
    {
        Lua("bloom.lensflareIntensity = 1 bloom.lensflareMode = " + std::to_string(style));
        EXPECT_EQ(Passes().size(), plain + more) << style;
    }
    // With one shader gone the whole effect steps aside: the picture is still passed on, in a
    // single copy, instead of going black.
    Lua("bloom.screenBlendShader = nil");
    EXPECT_THAT(Passes(), ElementsAre("copy 1920x1080"));
}

TEST_F(CameraEffectsTest, ShadersFollowWhenTheyAreLoaded)
{
    // Both are made before any shader is there, so they have to pick theirs up later, without
    // being made again.
    Lua("unreal = Optimize.CreateCameraUnreal(camera) layer, handle = Optimize.CreatePPV2(camera)");
    EXPECT_EQ(Lua("return tostring(unreal.shader) .. tostring(layer.resources)"), "nilnil");
    LoadShaders();
    EXPECT_EQ(Lua("return layer.resources ~= nil and unreal.shader ~= nil"), "true");
    auto* fade = camera->AddComponent<CameraUnrealReplace>();
    Step();
    LuaState::Set("fade", Ref<CameraUnrealReplace>(fade));
    Lua("fade:SetGrayUnreal(true)");
    // The amount climbs by about 0.1 a frame: 0.4 after 4 frames. After 24 frames it is 0.8 and
    // not 2.4, so the fade has an upper end. One decimal hides the rounding of the sums.
    Steps(4);
    EXPECT_EQ(Lua("return string.format('%.1f', unreal.grayScaleAmount)"), "0.4");
    Steps(20);
    EXPECT_EQ(Lua("return string.format('%.1f', unreal.grayScaleAmount)"), "0.8");
    Lua("fade:SetGrayUnreal(false)");
    // No frame runs in between, so switching the grey off works at once, unlike switching it on.
    EXPECT_EQ(Lua("return unreal.grayScaleAmount"), "0.0");
}

TEST_F(CameraEffectsTest, VolumesFadeTheirEffects)
{
    LoadShaders();
    Lua("layer, handle = Optimize.CreatePPV2(camera) volume = handle:AddVolume('', true, 1) "
        "Volumes = native.PostProcessVolumeUtility");
    // A camera has one volume here: a second call with another key and priority 7 returns the
    // first volume, and its priority stays 1.
    EXPECT_EQ(Lua("return handle:AddVolume('key_0', false, 7) == volume"), "true");
    EXPECT_EQ(Lua("return volume.priority"), "1.0");
    EXPECT_EQ(Lua("return camera:TryGetPostProcessHandle() == handle"), "true");
    Lua("Volumes.DisplayGrayscale(volume, true, 0.2)");
    Steps(5);
    EXPECT_THAT(Passes(), ElementsAre("0 1920x1080"));
    // Hiding takes the grey setting out of the profile, which is why Get gives null below and the
    // next frame shows the passes of the blur alone.
    Lua("Volumes.HideGrayscale(volume, true) Volumes.DisplayRadialBlur(volume, 0.5, 0.5) ");
    auto* volume = camera->GetComponent<PostProcessVolume>();
    auto* blur = volume->profile->Get<RadialBlur>();
    EXPECT_EQ(volume->profile->Get<GrayScale>(), nullptr);
    // A factor of 2 gives a quarter of each side, 1920 to 480, and not a half.
    blur->downSampleFactor.Override(2);
    EXPECT_THAT(Passes(), ElementsAre("0 480x270", "1 1920x1080"));
    // Passes() has already drawn one frame of the blur, so it is near its peak of 0.5 at frame 25
    // and over by frame 55.
    Steps(24);
    EXPECT_NEAR(blur->leftLerpFactor.value, 0.5f, 0.01f);
    Steps(30);
    EXPECT_EQ(blur->leftLerpFactor.value, 0);
    EXPECT_FALSE(blur->enabled.value);
    // A second burst lasts its full time, and both are told when they are over.
    Lua("told = '' local function burst(name, time) Volumes.DisplayRadialBlur(volume, 0.5, time).onComplete "
        "= "
        "function() told = told .. name end end burst('a', 0.2) second = function() burst('b', 0.4) end");
    // The second burst starts 10 frames into the first. At frame 25 the first has reported its
    // end, but that must not switch off the blur, which the second still uses.
    Steps(10);
    Lua("second()");
    Steps(15);
    EXPECT_EQ(Lua("return told"), "a");
    EXPECT_TRUE(blur->enabled.value);
    EXPECT_GT(blur->leftLerpFactor.value, 0.3f);
    Steps(30);
    EXPECT_EQ(Lua("return told"), "ab");
    EXPECT_FALSE(blur->enabled.value);
    // Removing the handle also takes the layer off the camera, and a later lookup finds nothing
    // instead of an old handle.
    Lua("handle.volumeMap[''] = volume camera:RemovePostProcessHandle()");
    EXPECT_EQ(camera->GetComponent<PostProcessLayer>(), nullptr);
    EXPECT_EQ(Lua("return camera:TryGetPostProcessHandle()"), "nil");
}

TEST_F(CameraEffectsTest, AnEffectCanSpareSomeLayers)
{
    LoadShaders();
    camera->AddComponent<CameraNotFog>();
    Lua("Optimize.CreateCameraUnreal(camera)");
    // The value serves as a mask: this camera keeps 1 and a second one draws ~1, so together they
    // draw each layer once.
    camera->AddComponent<BloomLayer>()->layer = 1;
    Steps(2);
    const auto* second =
        camera->sceneObject()->GetComponentInChildren<Transform>()->GetChild(0)->GetComponent<Camera>();
    EXPECT_EQ(camera->cullingMask, 1);
    EXPECT_EQ(second->cullingMask, ~1);
    EXPECT_TRUE(second->enabled());
    EXPECT_TRUE(second->GetComponent<CameraNotFog>());
    // Without the effect there is no need to split the layers, so the camera gets its full mask
    // back and the second one rests.
    camera->GetComponent<XImageEffects::CameraUnreal>()->setEnabled(false);
    Step();
    EXPECT_EQ(camera->cullingMask, -1);
    EXPECT_FALSE(second->enabled());
    // A mask set while the split is off is left alone, and it becomes the one to return to: 7
    // comes back at the end, not -1.
    camera->cullingMask = 7;
    Step();
    EXPECT_EQ(camera->cullingMask, 7);

    camera->GetComponent<XImageEffects::CameraUnreal>()->setEnabled(true);
    Step();
    ASSERT_EQ(camera->cullingMask, 1);
    // The reference turns false once the object is destroyed, which shows that the second camera
    // goes away with the BloomLayer.
    const Ref<SceneObject> extra = second->sceneObject();
    DestroyNow(camera->GetComponent<BloomLayer>());
    Step();
    EXPECT_EQ(camera->cullingMask, 7);
    EXPECT_FALSE(extra);
}

TEST_F(CameraEffectsTest, StoryCamerasHaveTheirOwnDetail)
{
    auto* story = camera->AddComponent<StoryCameraEnv>();
    EXPECT_FALSE(camera->GetComponent<BloomQuality>());
    // The quality component is added by the first frame, not by AddComponent.
    Step();
    EXPECT_EQ(camera->GetComponent<BloomQuality>()->bloomType, BloomQuality::BloomType::M);
    // BeforeRender replaces the bias for this camera's drawing and AfterRender puts back the 3, so
    // the two must be called in pairs. With 15 in the table the bias becomes 1.5.
    RenderQuality::settings.detailBias = 3;
    story->BeforeRender();
    EXPECT_EQ(RenderQuality::settings.detailBias, 1) << "the table says nothing";
    story->AfterRender();
    GlobalQualitySetting::AddQuality(90, 15, 15, 15, 15, 15);
    story->BeforeRender();
    EXPECT_EQ(RenderQuality::settings.detailBias, 1.5f);
    story->AfterRender();
    EXPECT_EQ(RenderQuality::settings.detailBias, 3);
    // The settings are static and would carry over into other tests.
    RenderQuality::settings = {};

    auto* lake = SceneObject::Make("lake")->AddComponent<ReflectiveWater>();
    auto* next = SceneObject::Make("next")->AddComponent<Camera>();
    next->AddComponent<StoryCameraEnv>()->SetWater(lake);
    story->SetWater(lake);
    Step();
    // The camera to be shown comes on before the other goes off. The one that leaves late must not
    // clear the water's camera, which by then belongs to the new one.
    for (Camera* shown : {next, camera, next})
    {
        shown->sceneObject()->SetActive(false);
        shown->sceneObject()->SetActive(true);
        (shown == next ? camera : next)->sceneObject()->SetActive(false);
        EXPECT_EQ(lake->firstCamera, shown) << "the camera that was shown before has let go";
    }
}

TEST_F(CameraEffectsTest, TextsForScripts)
{
    // Lengths count characters, not bytes: 'a战力' is 3, though it takes 7 bytes in UTF-8. The last
    // number shows that only seven digits of a float are kept.
    for (auto [call, wanted] : {std::pair("GetSubStringLen('a战力')", "3"),
                                {"GetGsubString('a[u]b[u]')", "a&b&"},
                                {"StrCutter('战力强', 2)", "战力"},
                                {"StrCutter('ab', 2)", "ab"},
                                {"FormatFightModulus('123456789')", "12345,678,9"},
                                {"FormatFightModulus('12345')", "12345"},
                                {"FloatToString(0.5)", "0.5"},
                                {"FloatToString(12345678)", "12345680"}})
        EXPECT_EQ(Lua("return Optimize." + std::string(call)), wanted) << call;
    // A negative length is an error for the script, not an empty text.
    LuaFails("Optimize.StrCutter('ab', -1)");
}
