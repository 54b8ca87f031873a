/*
 * Taps on the screen show short effects, cloned from a prefab in the built-in bundle. The fixture
 * writes that bundle, adds the effects object and waits for the prefab, so each test starts with a
 * template ready. The tests then count active children to check the pause between taps, the reuse
 * of finished effects and the limit on fingers.
 */
#include "client/assets/AssetCache.h"
#include "client/gui/images/XImageSequence.h"
#include "client/gui/images/XScreenTouchEffect.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "tests/client/gui/PicturesFixture.h"

using namespace XGUI;
using AssetManagement::AssetCache;

namespace
{
class TouchEffectTest : public PicturesTest
{
protected:
    void SetUp() override
    {
        PicturesTest::SetUp();
        // The bundle has to be on disk before the component below is added, which looks for the
        // prefab in it.
        WriteFile(options->GetBuildinAssetPath("pictures"),
                  BundleBytes({{"GUI_SEQ_UI_PINGMUDIANJI.prefab",
                                R"({"rect": {}, "components": [{"type": "XGUI::XImageSequence"}]})"}},
                              "pictures"));
        effects = &Add<XScreenTouchEffect>("effects", {1280, 720});
        // A tap before the template is there shows nothing.
        Tap({0, 0});
        EXPECT_EQ(Shown(), 0);
        WaitUntil([this] { return AssetCache::ContainsRawObject("GUI_SEQ_UI_PINGMUDIANJI.prefab"); });
        Steps(10);
    }
    void TearDown() override
    {
        Device::facts.platform = Platform::Other;
        PicturesTest::TearDown();
    }

    void Tap(Vector2 place)
    {
        Input::PostMousePosition(place);
        Input::PostMouseButton(0, true);
        Step();
        Input::PostMouseButton(0, false);
        Step();
    }
    // Finished effects stay as inactive children, so only the active ones count as shown.
    int Shown() const
    {
        const auto& all = effects->transform()->children();
        return static_cast<int>(std::count_if(
            all.begin(), all.end(), [](Transform* one) { return one->sceneObject()->activeSelf(); }));
    }

    XScreenTouchEffect* effects = nullptr;
};
} // namespace

TEST_F(TouchEffectTest, TapsShowEffectsThatAreUsedAgain)
{
    Tap({100, 200});
    ASSERT_EQ(Shown(), 1);
    auto* image = effects->GetComponent<RectTransform>()->GetChild(0)->GetComponent<XImageSequence>();
    EXPECT_FALSE(image->raycastTarget());
    EXPECT_EQ(image->groupName, "ScreenEff-" + std::to_string(image->id()));
    // With two frames for each tap, this press comes five frames after the first and is dropped.
    // The next one comes ten frames after the first and counts.
    Steps(3);
    Tap({100, 200}); // too soon
    EXPECT_EQ(Shown(), 1);
    Steps(3);
    Tap({100, 200});
    EXPECT_EQ(Shown(), 2);
    Steps(45);
    EXPECT_EQ(Shown(), 0);
    Tap({100, 200});
    EXPECT_EQ(Shown(), 1);
    // Two effects existed at once before, so this tap must find a finished one and add no third
    // child.
    EXPECT_EQ(effects->transform()->childCount(), 2);

    // At this scale 45 frames pass less than one frame of game time, so an effect can only end by
    // unscaled time.
    Clock::setTimeScale(0.02);
    Steps(45);
    EXPECT_EQ(Shown(), 0) << "in slow motion too";
    Tap({100, 200});
    EXPECT_EQ(Shown(), 1);
    Clock::setTimeScale(1);

    // What is hidden with the screen does not come back with it, and nothing new does.
    effects->sceneObject()->SetActive(false);
    effects->sceneObject()->SetActive(true);
    Steps(10);
    Tap({100, 200});
    EXPECT_EQ(Shown(), 0);
}

TEST_F(TouchEffectTest, TwoFingersShowTwoEffects)
{
    Device::facts.platform = Platform::Android;
    // Three fingers go down in the same frame, but only two effects may appear.
    for (int finger = 0; finger < 3; ++finger)
        Input::PostTouch(finger, TouchPhase::Began, {100.0f * static_cast<float>(finger), 50});
    Steps(20);
    EXPECT_EQ(Shown(), 2);
}
