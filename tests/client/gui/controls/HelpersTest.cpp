/*
 * Checks small helper components, each placed beside the control it serves. The tests drive them
 * through the control's own value or click, or by calling pointer handlers directly, and read the
 * result from the objects they steer: pages shown, an arrow turned, numbers written, codes told.
 * Helpers that move things over time need frames before the result is there; the others answer at
 * once.
 */
#include "client/gui/controls/DropDownHelper.h"
#include "client/gui/controls/SkillTopButtonHelper.h"
#include "client/gui/controls/SliderHelper.h"
#include "client/gui/controls/XVoiceClickDown.h"
#include "client/gui/motion/TweenDebugHelper.h"
#include "client/gui/touch/TimeLineHelper.h"
#include "engine/ui/Button.h"
#include "tests/engine/ui/UIFixture.h"
#include "tests/support/Bundles.h"

class HelpersTest : public UITest
{
};

TEST_F(HelpersTest, ADropDownShowsTheObjectOfItsOption)
{
    auto& dropdown = Add<Dropdown>("dropdown");
    dropdown.setOptions({{"a"}, {"b"}, {"c"}, {"d"}});
    auto& helper = *dropdown.AddComponent<DropDownHelper>();
    std::vector<SceneObject*> pages;
    for (int i = 0; i < 3; ++i)
        pages.push_back(SceneObject::Make("page"));
    // Four options meet three entries, the second of them empty, so both an entry without an
    // object and an option without an entry occur.
    helper.activeObjects = {pages[0], nullptr, pages[2]};
    auto active = [&] { return std::pair(pages[0]->activeSelf(), pages[2]->activeSelf()); };
    // The helper applies the current option, 0, in the first frame; later changes of the value act
    // without one.
    Step();
    EXPECT_EQ(active(), std::pair(true, false));
    dropdown.setValue(2);
    EXPECT_EQ(active(), std::pair(false, true));
    dropdown.setValue(3); // has none
    // An option beyond the entries changes nothing: the third page stays as it was instead of
    // being hidden.
    EXPECT_EQ(active(), std::pair(false, true));
}

TEST_F(HelpersTest, AClickFoldsAPartOfTheScreenAway)
{
    // Both buttons steer the same bar and arrow, one by switching the bar off, the other by moving
    // it between two places. The order of the clicks below matters, as each begins where the last
    // one ended.
    SceneObject* root = ObjectFromJson(R"({"rect": {},
        "children": [
            {"name": "bar", "rect": {"anchoredPosition": [10, 0]}},
            {"name": "arrow", "rect": {}},
            {"name": "button", "rect": {}, "components": [{"type": "Button"}, {"type": "SkillTopButtonHelper",
                "fields": {"m_Arrow": {"ref": "arrow"}, "m_ActiveObject": {"ref": "bar"}}}]},
            {"name": "tweened", "rect": {}, "components": [{"type": "Button"}, {"type": "SkillTopButtonHelper",
                "fields": {"m_Arrow": {"ref": "arrow"}, "tweenRect": {"ref": "bar"}, "isTween": true, "hidePos": [90, 0],
                           "showPos": [10, 0], "arrowHideAngle": [0, 0, 45]}}]}
        ]})");
    auto& bar = *static_cast<RectTransform*>(root->transform()->Find("bar"));
    Transform& arrow = *root->transform()->Find("arrow");
    // Raises the event itself, so neither the place of the button nor the pointer plays a part.
    auto click = [&](const char* name)
    { root->transform()->Find(name)->GetComponent<Button>()->onClick->Invoke(); };
    Step();
    click("button");
    EXPECT_FALSE(bar.sceneObject()->activeSelf());
    EXPECT_NEAR(arrow.localEulerAngles().z, 90, 1e-3);
    // The second click undoes the first, which leaves the bar active and at x 10 for the tweened
    // button.
    click("button");
    EXPECT_TRUE(bar.sceneObject()->activeSelf());
    click("tweened");
    // The tween takes a few frames. Afterwards the bar is at the x of hidePos, 90, and the arrow
    // at arrowHideAngle.
    Steps(7);
    EXPECT_EQ(bar.anchoredPosition().x, 90);
    EXPECT_NEAR(arrow.localEulerAngles().z, 45, 1e-3);
}

TEST_F(HelpersTest, BarsWriteTheirNumbers)
{
    auto& slider = Add<Slider>("slider");
    slider.setMinValue(10);
    slider.setMaxValue(20);
    auto& now = Add<Text>("now");
    auto& most = Add<Text>("most");
    auto& helper = *slider.AddComponent<SliderHelper>();
    helper.targetText = &now;
    helper.targetText2 = &most;
    Step();
    slider.setValue(12.345f);
    // The value is rounded to two decimals, 12.345 to 12.35, and the second text shows the upper
    // end of the range in the same way.
    EXPECT_EQ(now.text() + " " + most.text(), "12.35 20.00");

    auto& bar = Add<TimeLineHelper>("bar", {200, 20});
    // With the pivot at its left edge the bar begins at the middle of the screen, x 640, and
    // reaches to 840.
    bar.rectTransform()->setPivot({0, 0.5f});
    auto& marker = Add<RectTransform>("marker", {5, 20}, {0, 3}, bar.transform());
    bar.target = &marker;
    bar.text = &now;
    PointerEvent event;
    // 50 of 200 pixels along the bar is 0.25, which is written as it is while no slider is set.
    event.position = {640 + 50, 360};
    bar.OnPointerDown(event);
    EXPECT_EQ(now.text(), "0.25");
    // From here the share is turned into the slider's range of 10 to 20. The pointer is at 150 of
    // 200, so 10 + 0.75 * 10 gives 17.50.
    bar.slider = &slider;
    event.position.x += 100;
    bar.OnDrag(event);
    EXPECT_EQ(now.text(), "17.50");
    // The marker follows in x alone and keeps its own y of 3.
    EXPECT_EQ(marker.anchoredPosition(), Vector2(150, 3));
    event.position.x += 100; // beyond its end
    bar.OnDrag(event);
    // At 250 of 200 the drag is ignored, not cut down to the end, which would have written 20.00.
    EXPECT_EQ(now.text(), "17.50");
}

TEST_F(HelpersTest, ThePointersWayOverTheVoiceButtonIsTold)
{
    auto& voice = Add<XVoiceClickDown>("voice");
    PointerEvent event;
    voice.OnPointerEnter(event); // nobody listens yet
    std::vector<int> heard;
    voice.onEventType = [&](int type) { heard.push_back(type); };
    voice.OnPointerEnter(event);
    voice.OnPointerDown(event);
    voice.OnPointerUp(event);
    voice.OnPointerExit(event);
    // Entering is 4, pressing 1, releasing 2 and leaving 3. The first entry is missing, because it
    // came before the listener and is not told later.
    EXPECT_EQ(heard, (std::vector{4, 1, 2, 3}));
}

TEST_F(HelpersTest, FindsWhatStillMovesInAView)
{
    auto& helper = *SceneObject::Make("helper")->AddComponent<TweenDebugHelper>();
    SceneObject* view = SceneObject::Make("view");
    Transform* at = view->transform();
    std::vector<Transform*> below;
    // Each object becomes the child of the one before, a chain of 20. The name counts from 1 and
    // the vector from 0, so below[18] is "level 19".
    for (int i = 1; i <= 20; ++i)
        below.push_back(at = SceneObject::Make("level " + std::to_string(i), at)->transform());
    Step();
    Tweens::LocalX(*helper.transform(), 1, 10);
    Tweens::LocalX(*below[19], 1, 10);
    // Neither tween counts: the helper is not part of the view, and "level 20" lies deeper than
    // the search goes.
    EXPECT_EQ(helper.CheckActiveTween(view->transform()), "");
    Tweens::LocalX(*below[18], 1, 10);
    // Level 19 is the deepest that is still found.
    EXPECT_EQ(helper.CheckActiveTween(view->transform()), "level 19");
    view->SetActive(false);
    // A hidden view has nothing to report, although its tween was not stopped; a null view gives
    // the same empty answer.
    EXPECT_EQ(helper.CheckActiveTween(view->transform()), "");
    EXPECT_EQ(helper.CheckActiveTween(nullptr), "");

    view->SetActive(true);
    // Clears the earlier tweens away, so that a name found below can come from the sequence alone.
    Tweens::KillAll();
    const Ref<TweenSequence> sequence = Tweens::Sequence();
    sequence->Wait(1);
    // The tween stands behind a wait of 1 and has not begun, yet its object is found through the
    // sequence. below[3] is "level 4".
    sequence->Add(Tweens::LocalX(*below[3], 1, 10));
    EXPECT_EQ(helper.CheckActiveTween(view->transform()), "level 4");
}
