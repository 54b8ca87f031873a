/*
 * Presses, drags and releases a stick built from JSON, then compares the knob, the marker and the
 * virtual axes with expected values. Tests that call the pointer handlers directly bypass hit
 * testing; those that need finger ids or hidden views add a raycaster, a graphic and an input
 * module, and post touches instead. Axes live in the static VirtualInputManager, so the stick and
 * the buttons in these tests write to the same ones, and what each leaves behind after release or
 * hiding matters to the other.
 */
#include "client/gui/touch/XJoystick.h"
#include "client/gui/touch/XJoystickButton.h"
#include "engine/device/Input.h"
#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/StandaloneInputModule.h"
#include "tests/engine/ui/UIFixture.h"
#include "tests/support/Bundles.h"

using namespace XGUI;
using AxisOption = XJoystick::AxisOption;

namespace
{
/// A stick in the middle of the screen.
class JoystickTest : public UITest
{
protected:
    // The child names are the paths that the tests later hand to Part. The step after parenting
    // lets the stick start up before a test touches it.
    void SetUp() override
    {
        UITest::SetUp();
        SceneObject* object = ObjectFromJson(R"({
            "name": "stick", "rect": {"sizeDelta": [600, 600]}, "components": [{"type": "XGUI::XJoystick"}],
            "children": [
                {"name": "FreeBackground", "rect": {}},
                {"name": "Background", "rect": {"anchoredPosition": [0, -50]}, "components": [{"type": "Graphic"}],
                 "children": [{"name": "RotateBg", "active": false, "rect": {}},
                              {"name": "Pivot", "rect": {}, "components": [{"type": "Graphic"}]}]}]})");
        object->transform()->SetParent(canvas->transform(), false);
        stick = object->GetComponent<XJoystick>();
        Step();
    }

    /// Where the base stands, with the finger so far from its middle.
    PointerEvent& At(float x, float y)
    {
        // The screen's middle is (640, 360) and the base rests 50 below it, so At(0, 0) is (640,
        // 310). The offset is from the resting place, even after the base has moved.
        event.position = {640 + x, 310 + y};
        return event;
    }
    // The argument is how long the finger stays down. The release reuses the position that At
    // stored in event.
    void Click(double seconds)
    {
        stick->OnPointerDown(At(0, 0));
        Step(seconds);
        stick->OnPointerUp(event);
    }
    // Reads the axes by their default names, so a stick or button set to another axis name doesn't
    // show up here.
    static Vector2 axes()
    {
        return {VirtualInputManager::GetAxisHorizontal(), VirtualInputManager::GetAxisVertical()};
    }
    // The result of Find is dereferenced unchecked, so the path must exist. Inactive children are
    // found too, as RotateBg is while it is hidden.
    Transform& Part(const char* path) { return *stick->transform()->Find(path); }

    XJoystick* stick = nullptr;
    PointerEvent event;
};
} // namespace

TEST_F(JoystickTest, TheFingerMovesTheKnobAndTheAxes)
{
    // The knob stays within 100 of the middle: a finger at 250 leaves it at 100. Normalized output
    // is the direction at length 100, so a finger at -10 already gives -100; otherwise it is the
    // knob's offset divided by 100, so 50 gives 0.5. An axis that isn't used is dropped first:
    // (30, 40) with OnlyVertical becomes (0, 40). The marker's angle counts from straight up, with
    // right at -90, and a finger in the middle has no direction and gives zeros.
    struct Case
    {
        AxisOption axes;
        bool isNormalized;
        Vector2 finger, knob, output;
        float marker;
    };
    const Case cases[] = {
        {AxisOption::Both, true, {250, 0}, {100, 0}, {100, 0}, -90},
        {AxisOption::Both, false, {250, 0}, {100, 0}, {1, 0}, -90},
        {AxisOption::Both, true, {-10, 0}, {-10, 0}, {-100, 0}, 90},
        {AxisOption::Both, false, {50, 50}, {50, 50}, {0.5f, 0.5f}, -45},
        {AxisOption::Both, false, {-50, -50}, {-50, -50}, {-0.5f, -0.5f}, 135},
        {AxisOption::OnlyVertical, true, {30, 40}, {0, 40}, {0, 100}, 0},
        {AxisOption::OnlyHorizontal, true, {30, 40}, {30, 0}, {100, 0}, -90},
        {AxisOption::Both, true, {0, 0}, {0, 0}, {0, 0}, 0},
    };
    for (const Case& each : cases)
    {
        stick->axesToUse = each.axes;
        stick->isNormalized = each.isNormalized;
        stick->OnPointerDown(At(0, 0));
        stick->OnDrag(At(each.finger.x, each.finger.y));
        EXPECT_TRUE(NearlyEqual(Vector2(Part("Background/Pivot").localPosition()), each.knob))
            << each.finger.x;
        EXPECT_TRUE(NearlyEqual(axes(), each.output)) << each.finger.x;
        EXPECT_TRUE(Part("Background/RotateBg").sceneObject()->activeSelf());
        // Angles are compared by their difference around the circle, so 270 matches an expected
        // -90.
        EXPECT_NEAR(DeltaAngle(Part("Background/RotateBg").eulerAngles().z, each.marker), 0, 0.01f);
        stick->OnPointerUp(event);
        EXPECT_EQ(axes(), Vector2(0));
        EXPECT_FALSE(Part("Background/RotateBg").sceneObject()->activeSelf());
    }
}

TEST_F(JoystickTest, ItComesToTheFingerAndFades)
{
    // The alpha comes from the renderer, where the fade shows: 0.7 at rest, 1 while held.
    auto alpha = [&] { return Part("Background").GetComponent<Graphic>()->rendererAlpha(); };
    EXPECT_FALSE(Part("FreeBackground").sceneObject()->activeSelf());
    EXPECT_EQ(alpha(), 0.7f);
    stick->followDownPos = true;
    stick->SetFreeBack();
    EXPECT_TRUE(Part("FreeBackground").sceneObject()->activeSelf());
    // The base moves under the finger: 150 above a resting height of -50 is 100, hence (100, 100).
    stick->OnPointerDown(At(100, 150));
    EXPECT_TRUE(stick->isDown());
    EXPECT_EQ(Part("Background").localPosition(), Vector3(100, 100, 0));
    EXPECT_EQ(axes(), Vector2(0)) << "the finger is in its middle";
    Steps(16);
    EXPECT_EQ(alpha(), 1);

    // Nobody tells a hidden stick that it was let go.
    stick->OnDrag(At(150, 150));
    // The finger is 50 to the right of the moved base, not 150 from the old one, so only the
    // horizontal axis answers.
    EXPECT_EQ(axes(), Vector2(100, 0));
    // Hiding has to do all that a release does, and it also takes the axis out of the manager.
    stick->sceneObject()->SetActive(false);
    EXPECT_FALSE(stick->isDown() || VirtualInputManager::AxisExists("Horizontal"));
    stick->sceneObject()->SetActive(true);
    EXPECT_EQ(Part("Background").localPosition(), Vector3(0, -50, 0));
    EXPECT_EQ(alpha(), 0.7f);
    // There was no press since the stick came back, yet the drag steers. Measured from the old
    // place (100, 100) the finger would be at (-50, -150) and the output would not be (100, 0).
    stick->OnDrag(At(50, 0));
    EXPECT_EQ(axes(), Vector2(100, 0));
}

TEST_F(JoystickTest, AThumbThatStaysWhileTheViewIsHiddenGoesOn)
{
    // Posted touches reach the stick only through this chain: the module reads them, the raycaster
    // looks for a target, and the stick needs a graphic to be hit.
    canvas->AddComponent<GraphicRaycaster>();
    stick->AddComponent<Graphic>();
    SceneObject::Make("events")->AddComponent<StandaloneInputModule>();
    auto show = [&](bool isShown)
    {
        canvas->sceneObject()->SetActive(isShown);
        Steps(2);
    };
    // This is 40 to the right of the base's middle, so the press alone steers, without a drag.
    Input::PostTouch(0, TouchPhase::Began, {680, 310});
    Step();
    EXPECT_EQ(axes(), Vector2(100, 0));
    show(false);
    EXPECT_FALSE(stick->isDown());
    // No new touch is posted: the thumb that is still down takes hold again once the view is back.
    show(true);
    EXPECT_EQ(axes(), Vector2(100, 0));
    show(false);
    // While the view is hidden the thumb lifts, and a new press with the same finger id begins off
    // the stick and slides onto it. The id alone must not be enough to resume.
    Input::PostTouch(0, TouchPhase::Ended, {680, 310});
    Step();
    Input::PostTouch(0, TouchPhase::Began, {1200, 310});
    Step();
    Input::PostTouch(0, TouchPhase::Moved, {680, 310});
    show(true);
    EXPECT_FALSE(stick->isDown()) << "that is another press";
}

TEST_F(JoystickTest, ItKeepsToItsCornerOnAScreenOfAnotherSize)
{
    // With its anchors in the corner, the base's local position changes when the stick grows from
    // 600 to 900. It must return to its anchored position after the click, as a remembered local
    // position would put it elsewhere.
    RectTransform& base = *RectTransform::Of(&Part("Background"));
    base.setAnchorMin({0, 0});
    base.setAnchorMax({0, 0});
    stick->followDownPos = true;
    stick->rectTransform()->setSizeDelta({900, 900});
    Click(0.1);
    EXPECT_EQ(base.anchoredPosition(), Vector2(0, -50));
}

TEST_F(JoystickTest, ASecondStickGetsAxesOfItsOwn)
{
    // The stick has already started under its default name, so the next press has to go by the new
    // one.
    stick->horizontalAxisName = "Look";
    stick->OnPointerDown(At(0, 0));
    stick->OnDrag(At(50, 0));
    EXPECT_EQ(axes(), Vector2(0));
    EXPECT_EQ(VirtualInputManager::VirtualAxisReference("Look")->GetValue(), 100);
}

TEST_F(JoystickTest, TheFirstThumbHoldsIt)
{
    canvas->AddComponent<GraphicRaycaster>();
    stick->AddComponent<Graphic>();
    SceneObject::Make("events")->AddComponent<StandaloneInputModule>();
    // Posts one touch, lets a frame handle it and returns the horizontal axis, so each line below
    // reads as action and result.
    auto touch = [this](int finger, TouchPhase phase, float x)
    {
        Input::PostTouch(finger, phase, At(x, 0).position);
        Step();
        return axes().x;
    };
    touch(0, TouchPhase::Began, 0);
    EXPECT_EQ(touch(0, TouchPhase::Moved, 50), 100);
    // If the second finger were heard, its place at -80 would turn the axis to -100.
    EXPECT_EQ(touch(1, TouchPhase::Began, -80), 100);
    EXPECT_EQ(touch(1, TouchPhase::Moved, -120), 100);
    EXPECT_EQ(touch(1, TouchPhase::Ended, -120), 100);
    EXPECT_EQ(touch(0, TouchPhase::Moved, -50), -100);
    EXPECT_EQ(touch(0, TouchPhase::Ended, -50), 0);
    // Once the first finger is up, the other id may take the stick with a fresh press.
    EXPECT_EQ(touch(1, TouchPhase::Began, 50), 100);
    EXPECT_EQ(touch(1, TouchPhase::Ended, 50), 0);
}

TEST_F(JoystickTest, ClicksAreToldFromDrags)
{
    int single = 0, twice = 0, drags = 0;
    stick->onDoubleCall.Add([&] { ++twice; });
    Click(0.02);
    Click(0.02);
    EXPECT_EQ(twice, 0) << "nobody listens to single clicks";
    stick->onSingleCall.Add([&] { ++single; });
    stick->onDrag.Add([&] { ++drags; });

    // Both clicks of a pair also count as single ones, hence 2 and 1. The releases lie 0.05 + 0.1
    // = 0.15 seconds apart, which is still quick enough.
    Click(0.02);
    Step(0.05);
    Click(0.1);
    EXPECT_EQ(single, 2);
    EXPECT_EQ(twice, 1);
    // This click comes right after a finished pair and must not form another with its second half.
    // The next release follows 0.1 + 0.15 + 0.02 = 0.27 seconds later, too late for a double.
    Click(0.02);
    Step(0.1);
    Step(0.15);
    Click(0.02);
    EXPECT_EQ(single, 4);
    EXPECT_EQ(twice, 1) << "too slow";
    Step(1);
    Click(1.1);
    EXPECT_EQ(single, 4) << "held too long";
    stick->OnPointerDown(At(0, 0));
    stick->OnDrag(At(20, 0));
    stick->OnPointerUp(event);
    EXPECT_EQ(single, 4);
    EXPECT_EQ(drags, 1);
}

TEST_F(JoystickTest, AHeldButtonPinsItsAxis)
{
    SceneObject* object =
        ObjectFromJson(R"({"components": [{"type": "XGUI::XJoystickButton", "fields": {"value": 1}}]})");
    auto& button = *object->GetComponent<XJoystickButton>();
    std::string heard;
    button.OnPointer.Add([&](bool isDown) { heard += isDown ? "down " : "up "; });
    stick->OnPointerDown(At(0, 0));
    button.OnPointerDown(event);
    // The drag would set the axis to -100, but the held button keeps it at its own value of 1.
    stick->OnDrag(At(-50, 0));
    EXPECT_EQ(axes().x, 1);
    EXPECT_TRUE(VirtualInputManager::GetButton(button.ButtonName()));
    button.OnPointerUp(event);
    // Letting go gives 0 and not the stick's last value; the stick writes again only with its next
    // drag.
    EXPECT_EQ(axes().x, 0);
    stick->OnDrag(At(-50, 0));
    EXPECT_EQ(axes().x, -100);
    PointerEvent second;
    second.pointerId = 1;
    button.OnPointerDown(event);
    button.OnPointerDown(second);
    button.OnPointerUp(event);
    EXPECT_EQ(axes().x, 1) << "another finger holds it yet";
    button.OnPointerUp(second);
    EXPECT_EQ(axes().x, 0);
    // With the listener gone, the last press adds nothing to heard. The two fingers before it gave
    // a single "down up ", since only the first press and the last release count.
    button.ClearEvent();
    button.OnPointerDown(event);
    object->SetActive(false);
    EXPECT_EQ(axes().x, 0);
    EXPECT_EQ(heard, "down up down up ");
}

TEST_F(JoystickTest, ListenersThatHideOrFailLeaveNothingPressed)
{
    auto& button = Add<XJoystickButton>("left");
    button.value = 1;
    button.OnPointer = [&](bool down)
    {
        if (down)
            button.sceneObject()->SetActive(false);
        else
            throw std::runtime_error("a script's mistake");
    };
    button.OnPointerDown(event); // hides itself, which lets go
    EXPECT_EQ(axes().x, 0);
    button.sceneObject()->SetActive(true);
    // The exception reaches the caller, so the axis must be cleared even though the listener
    // fails.
    EXPECT_THROW(button.OnPointerUp(event), std::runtime_error);
    EXPECT_EQ(axes().x, 0);

    stick->isNormalized = false;
    // The listener hides the stick in the middle of OnDrag. Anything OnDrag wrote afterwards would
    // stay: the axes at (0.5, 0.5), the knob at (50, 50) and the marker visible.
    stick->onDrag = [&] { stick->sceneObject()->SetActive(false); };
    stick->OnPointerDown(At(0, 0));
    stick->OnDrag(At(50, 50));
    EXPECT_EQ(axes(), Vector2(0, 0));
    EXPECT_EQ(Part("Background/Pivot").localPosition(), c_zero);
    EXPECT_FALSE(Part("Background/RotateBg").sceneObject()->activeSelf());
}

TEST_F(JoystickTest, ScriptsMaySetAButtonUpAfterAddingIt)
{
    auto& button = Add<XJoystickButton>("jump");
    // The component was added with its default names, so the press must use the names as they are
    // by then, not as they were at the start.
    button.AxisName = "Vertical";
    button.value = 2;
    button.OnPointerDown(event);
    EXPECT_EQ(axes(), Vector2(0, 2));
    button.OnPointerUp(event);
    button.setButtonName("leap");
    button.OnPointerDown(event);
    EXPECT_TRUE(VirtualInputManager::GetButton("leap"));
    button.OnPointerUp(event);
    EXPECT_EQ(axes(), Vector2(0, 0));
}
