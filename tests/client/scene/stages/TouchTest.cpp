/*
 * Sends made-up finger touches through the input module and the raycaster to controls on one
 * invisible area, and checks what these report or how they turn their targets. Each posted touch
 * is followed by one frame, so the order of the calls in a test is the order in which the controls
 * see the events. Several tests collect the events as text, in Lua or in C++, and empty the log
 * after each check, so that a comparison covers only what came since the last one. The voice
 * toggles and the tree node are driven by direct calls instead.
 */
#include "client/gui/controls/XButton.h"
#include "client/gui/controls/XNormalButton.h"
#include "client/gui/controls/XTreeNode.h"
#include "client/gui/controls/XVoiceToggle.h"
#include "client/gui/images/XImage.h"
#include "client/gui/images/XNoDrawingView.h"
#include "client/gui/texts/XTextMesh.h"
#include "client/gui/touch/XTouchClick.h"
#include "client/gui/touch/XTouchDrag.h"
#include "client/gui/touch/XTouchPinch.h"
#include "client/scene/stages/XAvatarAutoRote.h"
#include "client/scene/stages/XTouchRotTarget.h"
#include "engine/device/Input.h"
#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/StandaloneInputModule.h"
#include "tests/engine/ui/UIFixture.h"
#include "tests/support/Bundles.h"

using namespace XGUI;

namespace
{
class TouchTest : public UITest
{
protected:
    void SetUp() override
    {
        // The base comes first because the raycaster is added to its canvas. Raycaster and input
        // module together carry posted touches to the components.
        UITest::SetUp();
        canvas->AddComponent<GraphicRaycaster>();
        SceneObject::Make("events")->AddComponent<StandaloneInputModule>();
        // The area reaches 200 units from its middle, so a finger at {150, 0} is on it and one at
        // {300, 0} is not.
        area = &Add<XNoDrawingView>("area", {400, 400});
    }
    /// One frame with the finger there, seen from the middle of the screen.
    void Touch(TouchPhase phase, Vector2 place, int finger = 0, double seconds = 0.02)
    {
        // {25, 0} is posted as (665, 360). The frame that follows handles the event before the
        // call returns, so a test may check its effect at once.
        Input::PostTouch(finger, phase, place + Vector2(640, 360));
        Step(seconds);
    }
    // Leaves the finger down: the caller has to end the touch, or the next one starts with this
    // finger still pressed.
    void Drag(Vector2 from, Vector2 to)
    {
        Touch(TouchPhase::Began, from);
        Touch(TouchPhase::Moved, to);
    }

    XNoDrawingView* area = nullptr;
};
} // namespace

TEST_F(TouchTest, AnUnseenAreaRelaysClicksAndDrags)
{
    auto& click = *area->AddComponent<XTouchClick>();
    auto& drag = *area->AddComponent<XTouchDrag>();
    LuaState::Set("click", Ref<XTouchClick>(&click));
    LuaState::Set("drag", Ref<XTouchDrag>(&drag));
    // Each handler appends its word and the x position. Lua writes whole floats with a decimal,
    // hence 640.0 in the expected text.
    Lua(R"(
        heard = ''
        local function Hear(what) return function(event) heard = heard .. what .. event.position.x .. ' ' end end
        click.onPointerDown, click.onPointerUp, click.onClick = Hear('down '), Hear('up '), Hear('click ')
        drag.onDragBegin, drag.onDrag, drag.onDragEnd = Hear('begin '), Hear('drag '), Hear('end '))");
    // Returns the log and empties it in one go.
    auto heard = [&] { return Lua("local was = heard heard = '' return was"); };
    Drag({0, 0}, {25, 0});
    // Both drag events come with the first move: the beginning still reports the place of the
    // press, the drag the new one.
    EXPECT_EQ(heard(), "down 640.0 begin 640.0 drag 665.0 ");
    Touch(TouchPhase::Ended, {25, 0});
    // As long as no distance is set, a finger that moved 25 still clicks, and the click comes
    // between the release and the end of the drag.
    EXPECT_EQ(heard(), "up 665.0 click 665.0 end 665.0 ");
    // With a distance of 20, a move of 25 is no longer a click, while one of 15 still is.
    Lua("click.distance = 20");
    Drag({0, 0}, {25, 0});
    Touch(TouchPhase::Ended, {25, 0});
    EXPECT_EQ(heard().find("click"), std::string::npos);
    Drag({0, 0}, {15, 0});
    Touch(TouchPhase::Ended, {15, 0});
    EXPECT_NE(heard().find("click"), std::string::npos);
    // The area received all these touches without a single vertex to draw.
    EXPECT_TRUE(area->mesh().vertices.empty());
}

TEST_F(TouchTest, TwoFingersPinch)
{
    auto& pinch = *area->AddComponent<XTouchPinch>();
    std::vector<float> heard;
    // Receives how much closer the two fingers have come since the last report; moving apart gives
    // a negative number.
    pinch.onPinch = [&](float closer) { heard.push_back(closer); };
    Touch(TouchPhase::Began, {-150, 0}, 0);
    Touch(TouchPhase::Moved, {-130, 0}, 0); // alone
    // Back to -150, so that the fingers start exactly 300 apart.
    Touch(TouchPhase::Moved, {-150, 0}, 0);
    Touch(TouchPhase::Began, {150, 0}, 1);
    Touch(TouchPhase::Began, {0, 100}, 2); // one too many
    Touch(TouchPhase::Moved, {0, 50}, 2);
    EXPECT_TRUE(heard.empty());
    // The gap shrinks from 300 to 240, which reports about 60, then grows to 260, which reports
    // -20.
    Touch(TouchPhase::Moved, {90, 0}, 1);
    Touch(TouchPhase::Moved, {110, 0}, 1);
    ASSERT_EQ(heard.size(), 2u);
    EXPECT_GT(heard[0], 59);
    EXPECT_FLOAT_EQ(heard[1], -20);
    Touch(TouchPhase::Ended, {110, 0}, 1);
    // Finger 0 is still down but has lost its partner, so its moves report nothing.
    Touch(TouchPhase::Moved, {-100, 0}, 0);
    EXPECT_EQ(heard.size(), 2u);

    // A pointer with the id -1 must not become the partner of finger 0, which is still pressed.
    PointerEvent mouse;
    mouse.pointerId = -1;
    pinch.OnPointerDown(mouse);
    Touch(TouchPhase::Moved, {-50, 0}, 0);
    EXPECT_EQ(heard.size(), 2u);
}

TEST_F(TouchTest, ADragTurnsTheFigure)
{
    auto& turn = *area->AddComponent<XTouchRotTarget>();
    Transform& figure = *SceneObject::Make("figure")->transform();
    turn.target = &figure;
    // Euler angles may come back as 315 for -45; the difference from zero brings them into the
    // signed range.
    auto angle = [&] { return DeltaAngle(0, figure.localEulerAngles().y); };
    Drag({0, 0}, {30, 0});
    // The second move of 15 arrives while the turn for the first 30 is under way. Nothing may get
    // lost: 45 units to the right end at -45 degrees.
    Touch(TouchPhase::Moved, {45, 0}); // the first turn is not over yet
    Touch(TouchPhase::Ended, {45, 0});
    Steps(60);
    EXPECT_NEAR(angle(), -45, 1e-2);

    turn.limitRotate = true;
    // The figure starts at -45. A drag of 100 would take it to -145 but is held at -45, and one of
    // -200 would then reach 155 but is held at 45.
    turn.limitLeft = turn.limitRight = 45;
    for (float way : {100.0f, -200.0f})
    {
        Drag({0, 0}, {way, 0});
        Touch(TouchPhase::Ended, {way, 0});
        // Looks at every frame and not only at the end, so that a turn that overshoots its limit
        // and comes back fails too.
        for (int i = 0; i < 60; ++i)
        {
            Step();
            ASSERT_LE(std::abs(angle()), 45.01f);
        }
        EXPECT_NEAR(angle(), way > 0 ? -45 : 45, 1e-2);
    }
    // Takes effect without another frame.
    turn.StopRotation();
    EXPECT_EQ(angle(), 0);
}

TEST_F(TouchTest, AHeadNodsWithinItsBounds)
{
    auto& turn = *area->AddComponent<XTouchRotTarget>();
    Transform& head = *SceneObject::Make("head")->transform();
    turn.target = &head;
    // An unusual value that shows later whether the settings from before the head mode have come
    // back.
    turn.speed = 7;
    turn.SetHeadRotate(15, -5, 0.5f, 3); // it is not the head yet
    EXPECT_EQ(turn.speed, 7);
    turn.isHeadRotate = true;
    turn.SetHeadRotate(15, -5, 0.5f, 3);
    // The second call changes the settings while the head mode is on already. What is put back at
    // the end must be from before the first call, not from between the two.
    turn.SetHeadRotate(15, -5, 0.1f, 30);
    for (float way : {190.0f, -190.0f})
    {
        // Twenty moves of 19 units take the finger from -190 to 190 or back, which stays within
        // the area and is far more than the nod allows. Upwards ends at 15 degrees, downwards at
        // -5.
        Touch(TouchPhase::Began, {0, -way});
        for (int i = -9; i <= 10; ++i)
            Touch(TouchPhase::Moved, {0, way * static_cast<float>(i) / 10});
        Touch(TouchPhase::Ended, {0, way});
        Steps(10);
        EXPECT_NEAR(DeltaAngle(0, head.localEulerAngles().x), way > 0 ? 15 : -5, 1e-2);
    }
    turn.isHeadRotate = false;
    // With the head mode off the arguments are ignored and the earlier speed, time and ease
    // return.
    turn.SetHeadRotate(0, 0, 0, 0);
    EXPECT_EQ(turn.speed, 7);
    EXPECT_EQ(turn.time, 1);
    EXPECT_EQ(turn.ease, Ease::OutExpo);
}

TEST_F(TouchTest, AFigureTurnsByItself)
{
    auto& rote = *SceneObject::Make("figure")->AddComponent<XAvatarAutoRote>();
    // Fifty frames of the default length make 20 degrees, or 0.4 a frame, without any touch.
    Steps(50);
    EXPECT_NEAR(rote.transform()->localEulerAngles().y, 20, 1e-3);
}

TEST_F(TouchTest, ALongPressIsNoClick)
{
    LuaState::Set("button", Ref<XNormalButton>(area->AddComponent<XNormalButton>()));
    // The log gets one letter per event: d for down, u for up, x for exit, c for click, and later
    // L for the long press.
    Lua(R"(
        heard = ''
        local function Hear(what) return function() heard = heard .. what end end
        button.onPointerDown, button.onPointerUp, button.onPointerExit = Hear('d'), Hear('u'), Hear('x')
        button.onClick:AddListener(Hear('c')))");
    auto heard = [&] { return Lua("local was = heard heard = '' return was"); };
    // Presses and then lets a single frame of the given length pass. The finger stays down, so the
    // caller decides how the press ends.
    auto hold = [&](double seconds)
    {
        Touch(TouchPhase::Began, {0, 0});
        Touch(TouchPhase::Stationary, {0, 0}, 0, seconds);
    };
    hold(1);
    Touch(TouchPhase::Ended, {0, 0});
    EXPECT_EQ(heard(), "ducx") << "nobody waits for a long press";
    Lua("button.onLongClickHandler = function() heard = heard .. 'L' end");
    hold(0.6);
    Touch(TouchPhase::Ended, {0, 0});
    // The long press comes while the finger is still down and takes the place of the click at
    // release.
    EXPECT_EQ(heard(), "dLux");
    // 0.3 seconds are too short for a long press, so this one is still waiting when the second
    // finger comes.
    hold(0.3);
    Touch(TouchPhase::Began, {0, 0}, 1); // another finger taps meanwhile
    Touch(TouchPhase::Ended, {0, 0}, 1);
    // The first d belongs to the waiting finger, the rest is the complete click of the other one.
    // That click must not end the wait, as the L below shows.
    EXPECT_EQ(heard(), "dducx");
    Steps(20);
    EXPECT_EQ(heard(), "L");
    Touch(TouchPhase::Ended, {0, 0});
    EXPECT_EQ(heard(), "ux");
    hold(0.3);
    Touch(TouchPhase::Moved, {300, 0});
    Steps(50);
    EXPECT_EQ(heard(), "dx") << "slid off";
    Touch(TouchPhase::Ended, {300, 0});
    // Throws away what the release has logged before the next case.
    heard();
    hold(0.3);
    // Hiding the object in the middle of a press has to cancel the wait as well.
    area->sceneObject()->SetActive(false);
    Steps(50);
    EXPECT_EQ(heard().find('L'), std::string::npos) << "hidden";
    Lua("button:ClearEvent()");
    EXPECT_EQ(Lua("return button.onClick"), "nil");
}

TEST_F(TouchTest, OneVoicePlaysAtATime)
{
    Transform& list = Add<RectTransform>("list");
    std::vector<XVoiceToggle*> toggles;
    std::string heard;
    for (const char* name : {"a", "b", "c"})
    {
        auto& toggle = *Add<RectTransform>(name, {10, 10}, {0, 0}, &list).AddComponent<XVoiceToggle>();
        // Catching the toggle by reference is fine although the vector grows, since it refers to
        // the component and not to an element of the vector.
        toggle.OnValueChange->AddListener([&heard, &toggle]
                                          { heard += toggle.name() + (toggle.isOn ? "+ " : "- "); });
        toggles.push_back(&toggle);
    }
    // Nobody has added a group here: the toggles see to it that their parent has one.
    ASSERT_NE(list.GetComponent<XVoiceToggleGroup>(), nullptr);
    // Setting the field directly raises no event, so the log below has no "b+ ".
    toggles[1]->isOn = true;
    toggles[0]->ChageValue();
    // The toggle that is changed reports twice, first and last. In between the others report off,
    // even c, which was off before.
    EXPECT_EQ(std::exchange(heard, ""), "a+ b- c- a+ ");
    list.sceneObject()->SetActive(false); // the window is closed and opened again
    list.sceneObject()->SetActive(true);
    toggles[0]->ChageValue();
    // Closing and opening the list must neither lose a toggle nor enter it twice: the log has the
    // same four entries, now with a switched off.
    EXPECT_EQ(std::exchange(heard, ""), "a- b- c- a- ");
    // A destroyed toggle must leave the group, or the next change would still reach it.
    DestroyNow(toggles[1]->sceneObject());
    toggles[2]->ChageValue();
    EXPECT_EQ(heard, "a- c+ c+ ");
}

TEST_F(TouchTest, ANodeIsDressedAsBranchOrLeaf)
{
    // An empty reference means the object itself, which carries the button. The branch has no
    // selected image of its own, only the leaf has.
    SceneObject* object = ObjectFromJson(R"({"name": "Node", "rect": {}, "components": [
        {"type": "XGUI::XButton"},
        {"type": "XGUI::XTreeNode", "fields": {
            "m_XButton": {"ref": ""}, "m_Normal": {"ref": "Branch"}, "m_NormalLabel": {"ref": "Branch/Text"},
            "m_ChildNormal": {"ref": "Leaf"}, "m_ChildNormalSelect": {"ref": "Selected"},
            "m_ChildLabel": {"ref": "Leaf/Text"}}}],
        "children": [
            {"name": "Branch", "rect": {}, "components": [{"type": "XGUI::XImage"}],
             "children": [{"name": "Text", "rect": {}, "components": [{"type": "XGUI::XTextMesh"}]}]},
            {"name": "Leaf", "rect": {}, "components": [{"type": "XGUI::XImage"}],
             "children": [{"name": "Text", "rect": {}, "components": [{"type": "XGUI::XTextMesh"}]}]},
            {"name": "Selected", "rect": {}, "components": [{"type": "XGUI::XImage"}]}]})");
    auto& button = *object->GetComponent<XButton>();
    // Both helpers catch the variable object by reference, so after the copy further down they
    // look at the copy.
    auto shown = [&](const char* name)
    { return object->transform()->Find(name)->sceneObject()->activeSelf(); };
    auto text = [&](const char* name)
    { return object->transform()->Find(name)->GetComponent<XTextMesh>()->text(); };
    button.setLabel("leaf");
    EXPECT_EQ(text("Leaf/Text"), "leaf");
    EXPECT_EQ(std::pair(shown("Branch"), shown("Leaf")), std::pair(false, true));
    auto* selected = object->transform()->Find("Selected")->GetComponent<XImage>();
    EXPECT_EQ(button.selectedGraphic(), selected);
    // From here on the button's label goes to the branch text, and the leaf text is emptied.
    object->GetComponent<XTreeNode>()->ChangeState(true);
    button.setLabel("branch");
    EXPECT_EQ(text("Branch/Text"), "branch");
    EXPECT_EQ(text("Leaf/Text"), "");
    EXPECT_EQ(std::pair(shown("Branch"), shown("Leaf")), std::pair(true, false));
    EXPECT_FALSE(shown("Selected"));
    EXPECT_EQ(button.selectedGraphic(), selected) << "a branch has none of its own";

    SceneObject* list = SceneObject::Make("closed list");
    list->SetActive(false);
    // The copy is made under a closed list, so its state is changed before it has ever been
    // active. Opening the list must not undo that.
    object = Instantiate(object, list->transform());
    object->GetComponent<XTreeNode>()->ChangeState(true);
    list->SetActive(true);
    EXPECT_EQ(std::pair(shown("Branch"), shown("Leaf")), std::pair(true, false));
}
