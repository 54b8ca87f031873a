/*
 * Follows animations that run in several stages, such as texts in a queue, icons that hop in
 * waves, flying items and clouds that load, close and open. Frames of fixed length lead to a
 * moment inside a stage, where positions, texts, active flags and callbacks are checked. Several
 * tests start an animation again before it has ended, which must replace the earlier run, or
 * destroy its owner, which must leave no tween or cached copy behind. The cloud tests write an
 * asset bundle first and wait for the effect to load from it.
 */
#include "client/assets/AssetCache.h"
#include "client/gui/controls/XFightPromote.h"
#include "client/gui/messages/XFloatTexts.h"
#include "client/gui/motion/XAutoTween.h"
#include "client/gui/motion/XFlyTween.h"
#include "client/gui/motion/XPointMagic.h"
#include "client/gui/screen/XGUIAddCould.h"
#include "client/gui/screen/XSortingOrder.h"
#include "client/gui/texts/XTextMesh.h"
#include "engine/animation/AnimationController.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/CanvasGroup.h"
#include "tests/client/gui/PicturesFixture.h"

using namespace XGUI;
using testing::ElementsAre;

namespace
{
class StagedTest : public UITest
{
protected:
    /// A child for each name.
    Transform& Row(const std::vector<const char*>& names)
    {
        Transform& row = Add<RectTransform>("row");
        for (const char* name : names)
            Add<RectTransform>(name, {10, 10}, {0, 0}, &row);
        return row;
    }
    static std::vector<float> Heights(const Transform& row)
    {
        std::vector<float> heights;
        for (const Transform* child : row.children())
            heights.push_back(child->localPosition().y);
        return heights;
    }
};
} // namespace

TEST_F(StagedTest, TextsRiseOneAfterAnotherAndAreUsedAgain)
{
    SceneObject* object =
        ObjectFromJson(R"({"rect": {}, "components": [{"type": "XGUI::XFloatTexts", "fields": {
        "template": {"ref": "Sample"}, "startPos": [5, 10], "speed": 100, "fadeSpeed": 2, "fadeDelay": 0.3}}],
        "children": [{"name": "Sample", "rect": {}, "components": [{"type": "XGUI::XTextMesh"}]}]})");
    auto& texts = *object->GetComponent<XFloatTexts>();
    LuaState::Set("texts", Ref<XFloatTexts>(&texts));
    auto shown = [&]
    {
        std::vector<std::string> found;
        object->ForEachInChildren<XTextMesh>(false,
                                             [&](const XTextMesh& text)
                                             {
                                                 // Texts not in use are told by their height: those
                                                 // parked at 9000 or above do not count as shown.
                                                 if (text.rectTransform()->anchoredPosition().y < 9000)
                                                     found.push_back(text.text());
                                             });
        return found;
    };
    EXPECT_THAT(shown(), ElementsAre());
    Lua("texts:Show('a') texts:Show('') texts:Show('b') texts:Show('c')");
    Steps(2, 0.1);
    EXPECT_THAT(shown(), ElementsAre("a"));
    // Child 0 is the template and child 1 the first copy, which has risen from 10 by 100 * 0.2 to
    // 30.
    const Transform* first = object->transform()->GetChild(1);
    EXPECT_EQ(RectTransform::Of(object->transform()->GetChild(1))->anchoredPosition(), Vector2(5, 30));
    Step(0.15);
    EXPECT_THAT(shown(), ElementsAre("a", "b"));
    // Clearing drops 'c', which still waits, but lets the two on screen fade to their end.
    Lua("texts:Clear()");
    Steps(4, 0.1);
    EXPECT_THAT(shown(), ElementsAre("a", "b"));
    EXPECT_LT(first->GetComponent<CanvasGroup>()->alpha, 1);
    Steps(10, 0.1);
    EXPECT_THAT(shown(), ElementsAre());
    Lua("texts:Show('d')");
    Step();
    EXPECT_THAT(shown(), ElementsAre("d"));
    // The template and two copies: 'd' took over a text that had finished.
    EXPECT_EQ(object->transform()->childCount(), 3) << "no new copy";
}

TEST_F(StagedTest, IconsHopInWaves)
{
    Transform& row = Row({"a", "b"});
    auto& hop = *row.AddComponent<XAutoTween>();
    hop.maxPercentage = 10;
    hop.duration = 0.2f;
    hop.delayduration = 0.3f;
    hop.PlayAutoAnim();
    // Up takes 0.2 seconds and down as long. The second icon starts 0.3 after the first, so it is
    // at the top at 0.5 and down again at 0.7.
    Steps(4, 0.05);
    EXPECT_THAT(Heights(row), ElementsAre(10, 0));
    Steps(6, 0.05);
    EXPECT_THAT(Heights(row), ElementsAre(0, 10));
    Steps(4, 0.05);
    EXPECT_THAT(Heights(row), ElementsAre(0, 0));
    Clock::setTimeScale(0); // the pause until the next wave is in real time
    Steps(13, 0.05);
    Clock::setTimeScale(1);
    Steps(4, 0.05);
    EXPECT_THAT(Heights(row), ElementsAre(10, 0));

    hop.PlayAutoAnim(); // anew, without a second wave beside it
    EXPECT_THAT(Heights(row), ElementsAre(0, 0));
    // Two tweens for two icons; more would mean that the old wave still ran.
    EXPECT_EQ(Tweens::active()->items.size(), 2u);
    Steps(2, 0.05);
    hop.StopPlay();
    EXPECT_THAT(Heights(row), ElementsAre(0, 0));
    EXPECT_TRUE(Tweens::active()->items.empty());

    auto& alone = *Row({}).AddComponent<XAutoTween>();
    alone.PlayAutoAnim();
    EXPECT_TRUE(Tweens::active()->items.empty());
}

TEST_F(StagedTest, ItemsFlyToTheirTarget)
{
    Transform& row = Row({"a", "b", "c"});
    auto& fly = *row.AddComponent<XFlyTween>();
    fly.origin = &Add<RectTransform>("from", {10, 10}, {100, 0});
    fly.point = &Add<RectTransform>("to", {10, 10}, {300, 50});
    // Two offsets for three children: an item takes part only if it has an offset, and starts at
    // the origin plus that offset, here (100, 0) + (0, 5).
    fly.offsetList = {{0, 5, 0}, {0, 10, 0}};
    LuaState::Set("fly", Ref<XFlyTween>(&fly));
    Lua("arrived = 0 fly:PlayFlyAnim(function() arrived = arrived + 1 end)");
    EXPECT_EQ(row.GetChild(0)->localPosition(), Vector3(100, 5, 0));
    EXPECT_EQ(row.GetChild(2)->localPosition(), c_zero) << "has no offset";
    Steps(2, 0.05);
    EXPECT_GT(row.GetChild(1)->localEulerAngles().z, 5) << "swings while it waits";
    Steps(5, 0.05);
    // The callback comes once for each item that arrives, not once at the end.
    EXPECT_EQ(Lua("return arrived"), "1");
    EXPECT_FALSE(row.GetChild(0)->sceneObject()->activeSelf());
    Steps(3, 0.05);
    EXPECT_EQ(Lua("return arrived"), "2");
    EXPECT_EQ(row.GetChild(1)->localPosition(), Vector3(300, 50, 0));
    EXPECT_TRUE(Tweens::active()->items.empty());
    Lua("fly:PlayFlyAnim()");
    // Destroyed in flight, the component has to remove its tweens, or they would outlive it.
    DestroyNow(&fly);
    EXPECT_TRUE(Tweens::active()->items.empty());
}

TEST_F(StagedTest, GainedPowerCountsUpAndFliesAway)
{
    auto& promote = *Add<RectTransform>("promote").AddComponent<XFightPromote>();
    promote.rootGroup = &Add<CanvasGroup>("root");
    promote.tweenText = &Add<XTextMesh>("text");
    promote.startTans = &Add<RectTransform>("marker");
    promote.point = &Add<RectTransform>("power", {10, 10}, {200, 100});
    promote.baoGuang = Add<RectTransform>("flash").sceneObject();
    const SceneObject& marker = *promote.startTans->sceneObject();
    int calls = 0;
    promote.PromoteAnim(50);
    Steps(10, 0.05);
    // The second gain cuts off the first after half a second and sets the display back to its
    // beginning, so no trace of the 50 remains.
    promote.PromoteAnim(300, [&] { ++calls; });
    EXPECT_EQ(promote.rootGroup->alpha, 0);
    EXPECT_EQ(promote.tweenText->text(), "");
    EXPECT_FALSE(marker.activeSelf());
    Steps(12, 0.05);
    EXPECT_EQ(promote.rootGroup->alpha, 1);
    // After 0.6 seconds the number lies between 100 and 299, so it is still counting.
    EXPECT_THAT(promote.tweenText->text(), testing::MatchesRegex("\\+[12][0-9][0-9]"));
    Steps(10, 0.05);
    EXPECT_EQ(promote.tweenText->text(), "+300");
    Steps(15, 0.05);
    EXPECT_EQ(promote.rootGroup->alpha, 0);
    // The marker is shown once the text has faded, and it is what flies to the power display.
    EXPECT_TRUE(marker.activeSelf());
    EXPECT_FALSE(promote.baoGuang->activeSelf());
    Steps(9, 0.05);
    EXPECT_NEAR(glm::distance(promote.startTans->position(), promote.point->position()), 0, 1e-3);
    EXPECT_FALSE(marker.activeSelf());
    EXPECT_EQ(calls, 1);
    EXPECT_TRUE(Tweens::active()->items.empty());
}

TEST_F(StagedTest, AMarkPopsUpAndShrinksAway)
{
    SceneObject* object = SceneObject::Make("mark");
    LuaState::Set("mark", Ref<XPointMagic>(object->AddComponent<XPointMagic>()));
    Lua("heard = '' mark:PlayMagicAnim(function() heard = heard .. 'a' end)");
    auto size = [&] { return object->transform()->localScale().x; };
    EXPECT_EQ(size(), 0);
    Steps(2, 0.05);
    // Restarted after 0.1 seconds, the mark falls back to size 0 and the first callback is given
    // up, so only 'b' is heard.
    Lua("mark:PlayMagicAnim(function() heard = heard .. 'b' end)");
    EXPECT_EQ(size(), 0);
    Steps(4, 0.05);
    EXPECT_FLOAT_EQ(size(), 1.3f);
    Steps(2, 0.05);
    EXPECT_FLOAT_EQ(size(), 1);
    // From 0.3 to 0.9 seconds the mark keeps its full size. By 1.05 it is hidden, but the callback
    // comes a little later still.
    Steps(12, 0.05);
    EXPECT_FLOAT_EQ(size(), 1);
    Steps(3, 0.05);
    EXPECT_FALSE(object->activeSelf());
    EXPECT_EQ(Lua("return heard"), "");
    Steps(4, 0.05);
    EXPECT_EQ(Lua("return heard"), "b");
    Lua("mark:PlayMagicAnim()");
    EXPECT_TRUE(object->activeSelf());
    DestroyNow(object);
    EXPECT_TRUE(Tweens::active()->items.empty());
}

class CloudTest : public PicturesTest
{
protected:
    void SetUp() override
    {
        PicturesTest::SetUp();
        const char* state = R"({"name": "%s", "clip": {"asset": "cloud.anim"}})";
        std::string states;
        // Position 10 is where the two characters %s stand in the pattern above, so a change to
        // the text before them must change the number too.
        for (const char* name : {"rest", "ui_yun_eff03", "ui_yun_eff04"})
            states += (states.empty() ? "" : ", ") + std::string(state).replace(10, 2, name);
        // The bundle has to be on disk before a test asks for the clouds.
        WriteFile(options->GetBuildinAssetPath("pictures"),
                  BundleBytes(
                      {{"ui_yun_eff3.prefab", R"({"components": [{"type": "AnimationController",
                                    "fields": {"controller": {"asset": "cloud.controller"}}}]})"},
                       {"cloud.anim", R"({"length": 1, "curves": []})"},
                       {"cloud.controller", R"({"layers": [{"name": "Base", "states": [)" + states + "]}]}"}},
                      "pictures"));
        clouds = Add<RectTransform>("clouds").AddComponent<XGUIAddCould>();
        clouds->onProgressDone = [this] { ++done; };
    }
    std::string state() const
    {
        // Needs the loaded copy as a child, so a test has to wait for one first.
        return clouds->sceneObject()->GetComponentInChildren<AnimationController>()->GetState().name;
    }

    XGUIAddCould* clouds = nullptr;
    int done = 0;
};

TEST_F(CloudTest, CloudsCloseAndOpen)
{
    clouds->HideCloudEffAnim(); // there are none yet
    // With true the clouds open by themselves: they are still closed at 1.7 seconds and opening at
    // 1.9, and the callback comes once, after that.
    clouds->ShowCloudEffAnim(true);
    WaitUntil([&] { return clouds->transform()->childCount() > 0; });
    EXPECT_EQ(clouds->GetComponent<Transform>()->GetChild(0)->GetComponent<XSortingOrder>()->sortingOrder(),
              1);
    Steps(17, 0.1);
    EXPECT_EQ(state(), "ui_yun_eff03");
    EXPECT_EQ(done, 0);
    Steps(2, 0.1);
    EXPECT_EQ(state(), "ui_yun_eff04");
    Steps(20, 0.1);
    EXPECT_EQ(done, 1);

    done = 0;
    // With false they stay closed until they are told to open or ten seconds have passed.
    clouds->ShowCloudEffAnim(false);
    Steps(99, 0.1);
    EXPECT_EQ(state(), "ui_yun_eff03");
    Steps(20, 0.1);
    EXPECT_EQ(state(), "ui_yun_eff04") << "nobody opened them for ten seconds";
    // Here the callback comes again in each frame while the clouds stay closed. The first 17 of
    // the 100 frames go by before that, which leaves 83.
    EXPECT_EQ(done, 100 - 17);

    const SceneObject* copy = clouds->transform()->GetChild(0)->sceneObject();
    EXPECT_TRUE(AssetManagement::AssetCache::ContainsInstanceObject(copy));
    // Destroying the owner has to take the copy out of the cache as well.
    DestroyNow(clouds->sceneObject());
    EXPECT_TRUE(AssetManagement::AssetCache::AllInstanceObjectMap().empty());
}

TEST_F(CloudTest, CloudsThatAreOpenedWhileTheyLoadDoNotCome)
{
    clouds->ShowCloudEffAnim(false);
    // Opened before the loading is done, so the copy must not be placed when it arrives; the 30
    // frames give it time to.
    clouds->HideCloudEffAnim();
    Steps(30);
    EXPECT_EQ(clouds->transform()->childCount(), 0);
    clouds->ShowCloudEffAnim(true);
    WaitUntil([&] { return clouds->transform()->childCount() > 0; });
}

TEST_F(CloudTest, CloudsThatCannotBeLoadedHoldNobodyUp)
{
    clouds->effName = "missing.prefab";
    clouds->ShowCloudEffAnim(true);
    // A failed load still reports that it is done, or whoever waits for the clouds would wait for
    // good.
    WaitUntil([&] { return done > 0; });
    TakeLog("加载云雾资源错误!");
    clouds->effName = "";
    clouds->ShowCloudEffAnim(true);
    Steps(30);
    EXPECT_EQ(done, 1);
}
