/*
 * Follows the insets and the size of the screen from the platform to the interface. An answer such
 * as 100|0|2400|1080 holds the left and right inset, the width and the height in pixels; the
 * adapter turns it into the static fields of UIAdpat. Tests feed answers by event, by script,
 * through the phone's SDK or directly, and the last one watches turns and changes of size.
 */
#include "client/core/UIAdpat.h"
#include "client/gui/screen/ScreenOrientationComponent.h"
#include "client/gui/screen/XGUIManager.h"
#include "client/gui/screen/XUISafeAreaAdapter.h"
#include "client/platform/GameSdkProxy.h"
#include "tests/client/platform/PhoneFixture.h"

namespace
{
class ScreenAdaptationTest : public FrameTest
{
};

TEST_F(ScreenAdaptationTest, KeepsPanelsClearOfTheNotch)
{
    // Two adapters live at once, yet one event has to be handled once: after its log line is
    // taken, no second one may be left.
    SceneObject::Make("launcher")->AddComponent<XUISafeAreaAdapter>();
    LuaState::Set("adapter", Ref(SceneObject::Make("content")->AddComponent<XUISafeAreaAdapter>()));
    Step();
    GameSdkProxy::instance()->onAdapterEvent("100|0|2400|1080");
    // 1280 * 100 / (2400 - 100) = 55.65, the inset in interface units, measured against the width
    // that is left.
    EXPECT_NEAR(UIAdpat::offsetMin.x, 55.65f, 0.01f);
    EXPECT_NEAR(UIAdpat::offsetMax.x, 55.65f, 0.01f);
    EXPECT_NEAR(UIAdpat::offsetMin.y, 0, 0.001f);
    EXPECT_EQ(Lua("return native.UIAdpat.safeInsetLeft"), "100.0");
    TakeLog("adapterHandler  += 100/ 0 / 2400 / 1080");
    EXPECT_THAT(log(), testing::Not(testing::Contains(testing::HasSubstr("adapterHandler"))));
    Lua("adapter:OnAdapterHandler('50|0|2400|1080')");
    EXPECT_EQ(UIAdpat::safeInsetLeft, 50);
}

using NotchTest = PhoneTest;

TEST_F(NotchTest, OnlyAPhoneThatHasOneIsAskedForIt)
{
    sdk->insets = "100|0|2400|1080";
    // The offsets are static, so the phone without a notch goes first, while they are still 0.
    for (bool hasNotch : {false, true})
    {
        sdk->hasNotch = hasNotch;
        SceneObject::Make("launcher")->AddComponent<XUISafeAreaAdapter>();
        Steps(5);
        EXPECT_NEAR(UIAdpat::offsetMin.x, hasNotch ? 55.65f : 0, 0.01f);
    }
}

TEST_F(ScreenAdaptationTest, OnlySoundAnswersCount)
{
    struct Case
    {
        const char* answer;
        float left, right, offset;
    };
    constexpr float c_before = 7;
    // Four numbers are needed before anything is stored, so broken answers leave the insets at -1.
    // The offset also needs an inset above 0 and a width larger than it: 100 - 100 would divide by
    // zero, and 50 - 100 would turn the offset negative.
    const Case cases[] = {{"0|120|2400|1080", 0, 120,
                           1280.0f * 120 / 2280}, // the notch is taken off the left edge all the same
                          {"0|0|1280|720", 0, 0, c_before}, // the whole screen
                          {"0|0|0|0", 0, 0, c_before},
                          {"100|0|0|1080", 100, 0, c_before},
                          {"100|0|100|1080", 100, 0, c_before},
                          {"100|0|50|1080", 100, 0, c_before},
                          {"100|0|2400", -1, -1, c_before},
                          {"100|0|2400|1080|5", -1, -1, c_before},
                          {"100|x|2400|1080", -1, -1, c_before},
                          {"nan|0|2400|1080", -1, -1, c_before},
                          {"", -1, -1, c_before}};
    for (const Case& one : cases)
    {
        // No case expects -1 from a readable answer, so an untouched field can be told from one
        // set to 0.
        UIAdpat::safeInsetLeft = UIAdpat::safeInsetRight = -1;
        UIAdpat::offsetMin.x = c_before;
        XUISafeAreaAdapter::OnAdapterHandler(one.answer);
        EXPECT_EQ(UIAdpat::safeInsetLeft, one.left) << one.answer;
        EXPECT_EQ(UIAdpat::safeInsetRight, one.right) << one.answer;
        EXPECT_NEAR(UIAdpat::offsetMin.x, one.offset, 0.01f) << one.answer;
    }
}

TEST_F(ScreenAdaptationTest, FollowsTheScreen)
{
    // A lambda without captures can write only to something static. The text outlives the test
    // body, hence the clearing.
    static std::string s_told;
    s_told.clear();
    ScreenOrientationComponent::AddFit([] { s_told += "views "; });
    Screen::SetActual(2340, 1080);
    XGUIManager::Instance()->Initialize();
    auto* watcher = SceneObject::Make("launcher")->AddComponent<ScreenOrientationComponent>();
    Steps(3);
    EXPECT_EQ(s_told, "");
    auto* scaler = XGUIManager::Instance()->root3d->GetComponent<CanvasScaler>();
    EXPECT_EQ(scaler->matchWidthOrHeight(), 1);

    Lua("turned, resized = 0, 0 local watch = native.ScreenOrientationComponent "
        "watch.onUpdateOrientation = function(code) turned = code end "
        "watch.resolutionRatioChange = function() resized = resized + 1 end");
    // A turn alone is reported with its code and does not count as a change of size.
    Screen::settings.orientation = ScreenOrientation::LandscapeRight;
    Steps(2);
    EXPECT_EQ(Lua("return turned .. ' ' .. resized"), "4 0");
    // 1440 / 1080 = 1.33 is narrower than 16:9, so the match drops to 0: the width stays 1280 and
    // the height becomes 1280 * 1080 / 1440 = 960.
    Screen::SetActual(1440, 1080);
    Steps(2);
    EXPECT_EQ(Lua("return resized"), "1");
    EXPECT_EQ(s_told, "views ");
    EXPECT_EQ(scaler->matchWidthOrHeight(), 0);
    EXPECT_EQ(RectTransform::Of(XGUIManager::Instance()->root3d)->size(), Vector2(1280, 960));

    DestroyNow(watcher);
    EXPECT_EQ(Lua("return native.ScreenOrientationComponent.resolutionRatioChange"), "nil");
}
} // namespace
