/*
 * Plays tweens that move, scale, resize, turn or fade an object and checks the value after fixed
 * stretches of time. They are started from script, directly or by being added, and then a stop, a
 * reset, a hidden object or a second tween cuts in. The checks pin down where the property is
 * left, which differs: some components jump to the end, others stay where they were. The tweens
 * share one list, so an empty list shows that nothing was left running.
 */
#include "client/gui/motion/AnimLoop.h"
#include "client/gui/motion/SlideTween.h"
#include "client/gui/motion/XAlphaFade.h"
#include "client/gui/motion/XButtonScaleTween.h"
#include "client/gui/motion/XEffectTween.h"
#include "client/gui/motion/XScaleTween.h"
#include "client/gui/motion/XSimpleMove.h"
#include "client/gui/motion/XSizeDataTween.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "tests/engine/ui/UIFixture.h"
#include "tests/support/Bundles.h"

using namespace XGUI;

namespace
{
class PropertyTweenTest : public UITest
{
protected:
    // Rounded, since a quotient such as 0.35 / 0.05 can come out just below 7, and a plain cast
    // would then lose a frame.
    void Wait(double seconds) { Steps(static_cast<int>(std::lround(seconds / 0.05)), 0.05); }
};
} // namespace

TEST_F(PropertyTweenTest, AFadeCallsBackOnceForEachAssignedListener)
{
    SceneObject* object = ObjectFromJson(R"({"rect": {}, "components": [{"type": "XGUI::XAlphaFade",
        "fields": {"playAutomatically": true, "alphaTween": [0.2, 0.8], "duration": 0.5, "delay": 0.5,
                   "ignoreParentGroups": true}}]})");
    auto& group = *object->GetComponent<CanvasGroup>();
    EXPECT_TRUE(group.ignoreParentGroups);
    EXPECT_FALSE(group.blocksRaycasts);
    EXPECT_FLOAT_EQ(group.alpha, 0.2f);
    LuaState::Set("fade", Ref<XAlphaFade>(object->GetComponent<XAlphaFade>()));
    // The listener is set while the fade already waits, and still counts. It is dropped after its
    // call, so the second run below leaves the count at 1.
    Lua("count = 0 listener = function() count = count + 1 end fade.onCompleteOnceCall = listener");
    Wait(0.5);
    EXPECT_FLOAT_EQ(group.alpha, 0.2f) << "still waits";
    Wait(0.25);
    EXPECT_GT(group.alpha, 0.3f);
    Wait(0.25);
    EXPECT_FLOAT_EQ(group.alpha, 0.8f);
    EXPECT_EQ(Lua("return count"), "1");

    Lua("fade:Play()");
    Wait(1);
    EXPECT_EQ(Lua("return count"), "1");
    Lua("fade.onCompleteOnceCall = listener fade:Play()");
    Wait(0.25);
    Lua("fade:ResetEx()");
    Wait(1);
    EXPECT_FLOAT_EQ(group.alpha, 0.2f) << "reset while it waited";
    EXPECT_EQ(Lua("return count"), "1");

    // Half a second up and half a second down end at 0.2 again. An endless run never completes and
    // so calls nobody.
    Lua("fade.delay = 0 fade.loopTimes = -1 fade:Play()"); // there and back without end
    Wait(1);
    EXPECT_FLOAT_EQ(group.alpha, 0.2f);
    Wait(0.25);
    EXPECT_EQ(Lua("return count"), "1");
    float alpha = group.alpha;
    object->SetActive(false);
    Wait(0.25);
    EXPECT_EQ(group.alpha, alpha) << "hidden, it stays where it was";
}

TEST_F(PropertyTweenTest, AHiddenObjectHasItsFullSize)
{
    auto& scale = *Add<RectTransform>("icon", {50, 100}).AddComponent<XScaleTween>();
    scale.Play();
    EXPECT_FLOAT_EQ(scale.transform()->localScale().x, 0.8f);
    Wait(0.3);
    EXPECT_NE(scale.transform()->localScale().x, 1);
    // Hiding ends the tween and sets the full size; otherwise the object could come back with a
    // scale somewhere between 0.8 and 1.
    scale.sceneObject()->SetActive(false);
    EXPECT_EQ(scale.transform()->localScale(), c_one);
    EXPECT_TRUE(Tweens::active()->items.empty());
    scale.SetPivot(100, 100);
    EXPECT_EQ(RectTransform::Of(scale.transform())->pivot(), Vector2(0.5f, 1));
}

TEST_F(PropertyTweenTest, AMoveGoesFromMarkerToMarker)
{
    auto& start = Add<RectTransform>("start", {10, 10}, {0, 5});
    auto& end = Add<RectTransform>("end", {10, 10}, {100, 5});
    auto& rect = Add<RectTransform>("moved", {10, 10}, {50, 50});
    auto& move = *rect.AddComponent<XSimpleMove>();
    LuaState::Set("move", Ref<XSimpleMove>(&move));
    move.Play(); // has no markers yet
    EXPECT_EQ(rect.anchoredPosition(), Vector2(50, 50));
    move.startPos = &start;
    move.endPos = &end;
    Lua("count = 0 move.delay = 0.5 move.m_ease = native.Ease.Linear move:Play(function() count = count + 1 "
        "end)");
    // The start marker is taken at once, although the delay has only begun.
    EXPECT_EQ(rect.anchoredPosition(), Vector2(0, 5));
    Wait(0.25);
    end.setAnchoredPosition({200, 5}); // counts, since it has not started yet
    Wait(0.25);
    Wait(0.5);
    // Half of 200, with room for one frame of 10 units either way.
    EXPECT_NEAR(rect.anchoredPosition().x, 100, 11);
    Wait(0.6);
    EXPECT_EQ(rect.anchoredPosition(), Vector2(200, 5));
    EXPECT_EQ(Lua("return count"), "1");

    Lua("move.delay = 0 move.isLoop = true move.LoopType = native.LoopType.Restart move:Play()");
    Wait(1.1);
    // 1.1 seconds are one round and a tenth of the next: 0.1 * 200 = 20.
    EXPECT_NEAR(rect.anchoredPosition().x, 20, 1e-3);
    // Stopping puts the rectangle on its end marker and does not leave it half way.
    Lua("move:Stop()");
    Wait(0.2);
    EXPECT_EQ(rect.anchoredPosition(), Vector2(200, 5));

    // Played while inactive, the move must keep the request and its callback until the object is
    // shown.
    Lua("move.isLoop = false move.delay = 0.5 move.sceneObject:SetActive(false) "
        "move:Play(function() count = count + 1 end) move.sceneObject:SetActive(true)");
    Wait(1.6);
    EXPECT_EQ(Lua("return count"), "2") << "asked for while its page was still hidden";
}

TEST_F(PropertyTweenTest, AnEffectRocksOrMovesARectangle)
{
    // The curve runs straight from 0 to 2, so the way from 10 to 20 is overshot: 10 + 2 * 10 = 30.
    SceneObject* object = ObjectFromJson(R"({"rect": {"anchoredPosition": [7, 7]}, "components": [
        {"type": "XGUI::XEffectTween", "fields": {"effectType": "translate", "easeType": "animCurve",
         "animCurve": {"keys": [{"time": 0, "value": 0, "outSlope": 1}, {"time": 2, "value": 2, "inSlope": 1}]},
         "startVect": [10, 20, 0], "endVect": [20, 20, 0], "delay": 0.5}}]})");
    auto& rect = *static_cast<RectTransform*>(object->transform());
    auto& effect = *object->GetComponent<XEffectTween>();
    effect.Play();
    Wait(0.25);
    EXPECT_EQ(rect.anchoredPosition(), Vector2(7, 7)) << "before the delay is over";
    Wait(1.35);
    EXPECT_EQ(rect.anchoredPosition(), Vector2(30, 20)) << "the curve ends at twice the way";
    effect.effectType = XEffectTween::EffectType::rock;
    effect.delay = 0;
    // From 350 to 10 the short way is 20 degrees. Half of the time gives the curve value 1, and
    // 350 + 20 is 10 again.
    effect.startVect = {0, 0, 350};
    effect.endVect = {0, 0, 10};
    effect.Play();
    Wait(0.5);
    EXPECT_NEAR(DeltaAngle(0, rect.localEulerAngles().z), 10, 1e-2) << "the short way, twice, half done";
    effect.Stop();
    EXPECT_NEAR(rect.localEulerAngles().z, 10, 1e-2);
}

TEST_F(PropertyTweenTest, ARectangleOpensWhenItIsShown)
{
    auto& rect = Add<RectTransform>("scroll");
    auto& open = *rect.AddComponent<XSizeDataTween>();
    // Adding the component is enough to close the width and to start the opening.
    EXPECT_EQ(rect.sizeDelta(), Vector2(0, 416));
    Wait(1);
    EXPECT_EQ(rect.sizeDelta(), Vector2(740, 416));
    open.Play();
    Wait(0.5);
    // A stop half a second into the opening has to leave the full size as well.
    open.Stop();
    Wait(0.1);
    EXPECT_EQ(rect.sizeDelta(), Vector2(740, 416));
}

TEST_F(PropertyTweenTest, ASwingGoesOnWhereItPaused)
{
    auto& rect = Add<RectTransform>("arrow", {10, 10}, {100, 0});
    auto& loop = *rect.AddComponent<AnimLoop>();
    auto place = [&] { return rect.localPosition().x; };
    Wait(0.4);
    float paused = place();
    EXPECT_LT(paused, 100);
    // The pause does not count: 0.4 seconds before it and 0.4 after it make the 0.8 of one swing,
    // which ends 6 units away at 94.
    loop.setEnabled(false);
    Wait(0.3);
    EXPECT_EQ(place(), paused);
    loop.setEnabled(true);
    Wait(0.4);
    EXPECT_FLOAT_EQ(place(), 94);
    rect.setLocalPosition({50, 0, 0});
    // The swing now starts from the present place, so it ends at 50 - 6 = 44.
    loop.InitAnim();
    Wait(0.8);
    EXPECT_FLOAT_EQ(place(), 44);
    DestroyNow(&loop);
    EXPECT_TRUE(Tweens::active()->items.empty());

    auto& image = Add<Image>("image");
    image.setColor(c_clear);
    auto& fade = *image.AddComponent<AnimLoop>();
    fade.m_AnimLoopType = AnimLoop::AnimLoopType::Fade;
    fade.InitAnim();
    Wait(0.8);
    EXPECT_EQ(image.color(), c_white);
}

TEST_F(PropertyTweenTest, ASlideGoesForthAndBack)
{
    auto& rect = Add<RectTransform>("panel");
    auto& slide = *Add<RectTransform>("handle").AddComponent<SlideTween>();
    slide.MoveTarget = &rect;
    slide.forwardPoint = {300, 0, 0};
    // Nothing has been played yet, so the opposite of the resting place is the forward point.
    slide.PlayOpposite();
    Wait(0.35);
    EXPECT_EQ(rect.localPosition().x, 300);
    slide.PlayOpposite();
    Wait(0.35);
    EXPECT_EQ(rect.localPosition().x, 0);
    slide.Play(true, 1);
    Wait(0.5);
    // Unlike the move between markers, a stopped slide stays where it is.
    slide.Stop();
    float stopped = rect.localPosition().x;
    Wait(0.5);
    EXPECT_EQ(rect.localPosition().x, stopped);
}

TEST_F(PropertyTweenTest, AnimationsOfOneObjectLeaveEachOtherAlone)
{
    auto& start = Add<RectTransform>("start", {10, 10}, {-200, 0});
    auto& end = Add<RectTransform>("end", {10, 10}, {100, 0});
    auto& rect = Add<RectTransform>("window");
    auto& move = *rect.AddComponent<XSimpleMove>();
    move.startPos = &start;
    move.endPos = &end;
    auto& scale = *rect.AddComponent<XScaleTween>();
    auto& press = *rect.AddComponent<XButtonScaleTween>();
    rect.AddComponent<Button>();
    // Both orders are tried, as a tween that removed the others of its object would spoil only the
    // one started first.
    for (const bool scalesFirst : {false, true})
    {
        SCOPED_TRACE(scalesFirst);
        scalesFirst ? scale.Play() : move.Play();
        scalesFirst ? move.Play() : scale.Play();
        Wait(1.1);
        EXPECT_EQ(rect.anchoredPosition(), Vector2(100, 0));
        EXPECT_EQ(rect.localScale(), c_one);
    }

    move.Play();
    Wait(0.3);
    PointerEvent event;
    press.OnPointerDown(event);
    press.OnPointerUp(event);
    Wait(0.8);
    EXPECT_EQ(rect.anchoredPosition(), Vector2(100, 0)) << "tapped on its way";

    // But two that want the same property do not fight for it.
    auto& slide = *Add<RectTransform>("handle").AddComponent<SlideTween>();
    slide.MoveTarget = &rect;
    slide.forwardPoint = {300, 0, 0};
    slide.Play(true, 2);
    Wait(0.2);
    // The new slide has to end the old one, which would otherwise still pull towards 300 after the
    // short one is done.
    slide.Play(false, 0.3f);
    Wait(2);
    EXPECT_EQ(rect.localPosition().x, 0);
    slide.Play(true, 2);
    Wait(0.2);
    // Stopping the move also has to end the slide on the same rectangle, or it would carry on and
    // leave the end marker.
    move.Stop();
    Wait(2);
    EXPECT_EQ(rect.anchoredPosition(), Vector2(100, 0));
}
