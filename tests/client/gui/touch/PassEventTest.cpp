/*
 * Stacks controls on top of each other, taps them through posted touches and reads from one string
 * which listeners ran and in what order. Covers with XPassEvent or XGuidePass lie on top and hand
 * the press, click or drag on to what the raycaster finds below them. Since later objects lie
 * above earlier ones, the order in which a test adds its controls decides who is hit. Each tap
 * empties the string, so an expectation covers that tap alone.
 */
#include "client/gui/controls/XButton.h"
#include "client/gui/controls/XGuidePass.h"
#include "client/gui/controls/XNormalButton.h"
#include "client/gui/controls/XToggle.h"
#include "client/gui/images/XGuideMask.h"
#include "client/gui/motion/XButtonScaleTween.h"
#include "client/gui/touch/SelectedObjectHelper.h"
#include "client/gui/touch/XPassEvent.h"
#include "client/gui/touch/XPreventClick.h"
#include "client/gui/touch/XScrollRect.h"
#include "client/gui/touch/XTouchClick.h"
#include "engine/device/Input.h"
#include "engine/rendering/device/NullDevice.h"
#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/StandaloneInputModule.h"
#include "tests/engine/ui/UIFixture.h"

using namespace XGUI;

namespace
{
class PassEventTest : public UITest
{
protected:
    void SetUp() override
    {
        UITest::SetUp();
        canvas->AddComponent<GraphicRaycaster>();
        SceneObject::Make("events")->AddComponent<StandaloneInputModule>();
    }

    /// Later ones lie above.
    XButton& AddButton(const char* name, Vector2 position = {0, 0})
    {
        XButton& button = *Add<RawImage>(name, {100, 100}, position).AddComponent<XButton>();
        // The lambda keeps the pointer and not the text, so name must outlive the button; the
        // tests pass literals.
        button.onClick->AddListener([this, name] { heard += std::string(name) + " "; });
        return button;
    }
    // Add it after the controls it should cover. It reaches 500 to each side of the middle, so a
    // touch at x = 600 misses it.
    XPassEvent& AddOverlay()
    {
        XPassEvent& overlay = *Add<RawImage>("overlay", {1000, 700}).AddComponent<XPassEvent>();
        overlay.onClick->AddListener([this] { heard += "overlay "; });
        return overlay;
    }
    // Positions count from the middle of the screen. The step makes the input module handle this
    // phase before the next one is posted.
    void Touch(TouchPhase phase, Vector2 position)
    {
        Input::PostTouch(0, phase, position + Vector2(640, 360));
        Step();
    }
    // Without a second position the finger lets go where it pressed. Returning the string by
    // exchange clears it for the next tap.
    std::string Click(Vector2 from = {0, 0}, std::optional<Vector2> to = {})
    {
        Touch(TouchPhase::Began, from);
        Touch(TouchPhase::Ended, to.value_or(from));
        return std::exchange(heard, {});
    }

    std::string heard;
};
} // namespace

TEST_F(PassEventTest, AnOverlayClosesAndTheClickGetsThrough)
{
    XButton& left = AddButton("left");
    AddButton("right", {200, 0});
    auto& feedback = *left.AddComponent<XButtonScaleTween>();
    XPassEvent& overlay = AddOverlay();
    Add<RawImage>("label", {50, 50}, {0, 0}, overlay.transform()); // a part of it is what the pointer hits

    Touch(TouchPhase::Began, {0, 0});
    // The button below gets the press and the release as well as the click, so its feedback plays
    // through the overlay.
    EXPECT_TRUE(feedback.isdown);
    Touch(TouchPhase::Ended, {0, 0});
    EXPECT_FALSE(feedback.isdown);
    EXPECT_EQ(std::exchange(heard, {}), "overlay left ");
    EXPECT_EQ(Click({0, 0}, Vector2(200, 0)), "") << "pressed on one, let go over the other";
    EXPECT_EQ(Click({300, 0}), "overlay ") << "with nothing below";

    // A press that ends elsewhere leaves nothing behind.
    Touch(TouchPhase::Began, {0, 0});
    // Released outside the overlay, so no click follows. Had the overlay kept "left" as its
    // target, the next tap over empty space would reach it.
    Touch(TouchPhase::Ended, {600, 0});
    EXPECT_EQ(Click({300, 0}), "overlay ");

    overlay.onClick->AddListener([] { throw std::runtime_error("a broken listener"); });
    // Listeners stay registered, so this one hides the overlay and the later one destroys it while
    // its own click is being handled. The click must still get to the button, and the exception
    // only ends up in the log.
    overlay.onClick->AddListener([&] { overlay.sceneObject()->SetActive(false); });
    EXPECT_EQ(Click(), "overlay left ");
    TakeLog("a broken listener");
    overlay.sceneObject()->SetActive(true);
    overlay.onClick->AddListener([&] { Destroy(overlay.sceneObject()); });
    EXPECT_EQ(Click(), "overlay left ");
    TakeLog("a broken listener");
}

TEST_F(PassEventTest, TheTargetDependsOnTheSettings)
{
    AddButton("lower");
    XButton& upper = AddButton("upper");
    XPassEvent& overlay = AddOverlay();
    EXPECT_EQ(Click(), "overlay upper ");
    // The blocked object is skipped and the search goes on to the next one below, instead of
    // ending there.
    overlay.SetBlockInstanceID(upper.sceneObject()->id());
    EXPECT_EQ(Click(), "overlay lower ");
    overlay.setPenetrate(false);
    EXPECT_EQ(Click(), "overlay ");
    overlay.SetBlockInstanceID(0);

    // Passing on is still switched off here, yet with this flag the click reaches the upper
    // button.
    overlay.isPreventClick = true;
    EXPECT_EQ(Click(), "overlay upper ");
    // The marker on the target silences the overlay's own click while the target still gets it.
    upper.AddComponent<XPreventClick>();
    EXPECT_EQ(Click(), "upper ");
    EXPECT_EQ(Click({300, 0}), "");

    // Now each button under the finger gets the click, from the top down, not just the first.
    overlay.setAllPenetrate(true);
    EXPECT_EQ(Click(), "upper lower ");
}

TEST_F(PassEventTest, DragsReachAllScrollViewsBelow)
{
    // The content is 900 high in a view of 300, so there is room to scroll; sideways movement is
    // off.
    const auto addView = [this](const char* name)
    {
        auto& view = *Add<RawImage>(name, {300, 300}).AddComponent<XScrollRect>();
        view.content = &Add<RectTransform>("content", {300, 900}, {0, 0}, view.transform());
        view.horizontal = false;
        return &view;
    };
    XScrollRect *lower = addView("lower"), *upper = addView("upper"), *blocked = addView("blocked");
    AddButton("button");
    XPassEvent& overlay = AddOverlay();
    overlay.SetBlockInstanceID(blocked->sceneObject()->id());
    for (bool isAll : {false, true})
    {
        // Without isAll the views stay put and the release counts as a click on the button. With
        // it the same 60 units of travel scroll both unblocked views alike, and the button hears
        // nothing.
        overlay.isAll = isAll;
        const float before = upper->content->anchoredPosition().y;
        Touch(TouchPhase::Began, {0, -40});
        for (float y : {-20.0f, 0.0f, 20.0f})
            Touch(TouchPhase::Moved, {0, y});
        Touch(TouchPhase::Ended, {0, 20});
        EXPECT_EQ(upper->content->anchoredPosition().y > before + 30, isAll);
        EXPECT_EQ(upper->content->anchoredPosition(), lower->content->anchoredPosition());
        EXPECT_EQ(blocked->content->anchoredPosition().y, 0);
        EXPECT_EQ(std::exchange(heard, {}), isAll ? "overlay " : "overlay button ")
            << "a drag is no click below";
    }
    // isAll is still set, but a tap without movement remains a click for the button.
    EXPECT_EQ(Click(), "overlay button ");
}

TEST_F(PassEventTest, AGuideLetsSomeControlsThrough)
{
    XToggle& toggle = *Add<RawImage>("toggle").AddComponent<XToggle>();
    XButton& button = AddButton("button");
    AddButton("other", {200, 0});
    // It lies above the button but takes no clicks, so the guide has to look past it.
    Add<RawImage>("label");
    auto& guide = *Add<RawImage>("guide", {1000, 700}).AddComponent<XGuidePass>();

    EXPECT_EQ(Click(), "button ");
    EXPECT_FALSE(toggle.isOn());
    // The button's own pass hands the click on to the toggle beneath it.
    button.AddComponent<XGuidePass>(); // lets one more through, which gets the click once
    EXPECT_EQ(Click(), "button ");
    EXPECT_TRUE(toggle.isOn());
    // A disabled button takes no click itself, but the toggle still gets one and flips back to
    // off.
    button.setEnabled(false);
    EXPECT_EQ(Click(), "");
    EXPECT_FALSE(toggle.isOn());

    // Each press looks anew for what lies under the finger.
    Touch(TouchPhase::Began, {0, 0});
    Touch(TouchPhase::Ended, {600, 0});
    EXPECT_EQ(Click({200, 0}), "other ");
    // "other" spans 150 to 250, so 300 is outside it though still on the guide. Press and release
    // must both be on the control.
    EXPECT_EQ(Click({200, 0}, Vector2(300, 0)), "") << "the finger has left it";
    EXPECT_EQ(Click({300, 0}, Vector2(200, 0)), "") << "it was not pressed";
    // The count limits how many controls a click gets through to, so zero lets none through.
    guide.passCount = 0;
    EXPECT_EQ(Click({200, 0}), "");
}

TEST_F(PassEventTest, TouchAreasGetClicksFromAGuideButNotFromAnOverlay)
{
    Add<RawImage>("normal").AddComponent<XNormalButton>()->onClick->AddListener([&] { heard += "normal "; });
    Add<RawImage>("area", {100, 100}, {200, 0})
        .AddComponent<XTouchClick>()
        ->onClick.Add([&](const Ref<PointerEvent>&) { heard += "area "; });
    XPassEvent& overlay = AddOverlay();
    EXPECT_EQ(Click(), "overlay normal ");
    // The overlay passes clicks to buttons but not to this kind of area; the guide below does
    // both.
    EXPECT_EQ(Click({200, 0}), "overlay ");

    // Hidden so that only the guide covers the controls.
    overlay.sceneObject()->SetActive(false);
    Add<RawImage>("guide", {1000, 700}).AddComponent<XGuidePass>();
    EXPECT_EQ(Click(), "normal ");
    EXPECT_EQ(Click({200, 0}), "area ");
}

TEST_F(PassEventTest, DevelopersSeeWhatLiesUnderAFinger)
{
    AddButton("button");
    SceneObject::Make("camera")->AddComponent<Camera>();
    SceneObject::Make("helper")->AddComponent<SelectedObjectHelper>();
    // Looks through the GUI text drawn in the current frame for the button's name.
    auto isShown = []
    {
        return std::ranges::any_of(
            NullDevice::Current().thisFrame(), [](const RecordedStep& step)
            { return step.kind == RecordedStep::Gui && step.text.find("button") != std::string::npos; });
    };
    Touch(TouchPhase::Began, {0, 0});
    EXPECT_TRUE(isShown());
    Touch(TouchPhase::Ended, {0, 0});
    // One more frame is drawn with the finger already up, and in that one the name must be gone.
    Step();
    EXPECT_FALSE(isShown());
}
