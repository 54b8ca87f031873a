/*
 * Feeds keys, mouse, touches, axes and text into Input through its Post functions, then steps
 * frames and checks what scripts would read in each. Posted events wait for the next frame, and an
 * event that would hide an earlier one of the same key, button or finger waits for a later frame
 * still. Tests therefore post a batch at once and compare one expected state per step. The later
 * tests give the focus to a text field, which takes typed text and keys away from the game.
 */
#include "engine/device/Input.h"

#include "engine/device/Application.h"
#include "engine/device/TextField.h"
#include "engine/objects/Register.h"
#include "tests/support/Fixture.h"

using testing::ElementsAre;

namespace
{
class InputTest : public FrameTest
{
protected:
    // Joins the three queries into one string, so that comparing it also proves which flags are
    // off. A press reads "held down", the frames after it "held", the frame of the release " up"
    // with its leading space, and a key at rest gives an empty string.
    static std::string KeyState(Key key)
    {
        return std::string(Input::GetKey(key) ? "held" : "") + (Input::GetKeyDown(key) ? " down" : "") +
               (Input::GetKeyUp(key) ? " up" : "");
    }
    static std::string ButtonState(int button)
    {
        return std::string(Input::GetMouseButton(button) ? "held" : "") +
               (Input::GetMouseButtonDown(button) ? " down" : "") +
               (Input::GetMouseButtonUp(button) ? " up" : "");
    }
    // Lists the fingers in the order Input keeps them, which is part of what the tests compare.
    // The x position is cut to a whole number and y is left out; no fingers give an empty string.
    static std::string Touches()
    {
        std::string text;
        for (const Touch& touch : Input::touches())
            text += (text.empty() ? "" : ", ") + std::to_string(touch.fingerId) + " " +
                    std::string(ClassOf<TouchPhase>().FindValue(std::int64_t(touch.phase))->name) + " at " +
                    std::to_string(int(touch.position.x));
        return text;
    }
};

/// Writes down what it gets.
class Field : public Component, public TextField
{
    REGISTERED(Field)

public:
    std::string heard;
    void OnTyped(std::string_view text) override { heard += text; }
    // The brackets tell unfinished text from typed text in the one string that keeps the order of
    // both.
    void OnComposition(std::string_view text) override { heard += "(" + std::string(text) + ")"; }
    // Other keys leave no mark, so a test that types letters sees their text alone.
    void OnKey(Key key) override { heard += key == Key::Backspace ? "<" : ""; }
};
} // namespace

REGISTER(Field, Component) {}

TEST_F(InputTest, ATapWithinOneFrameShowsItsPressAndItsRelease)
{
    // The three changes of A need a frame each: pressed in the first, released in the second,
    // pressed again in the third. The fourth step has nothing left to take and shows the key
    // merely held.
    Input::PostKey(Key::A, true);
    Input::PostKey(Key::A, false);
    Input::PostKey(Key::A, true);
    Input::PostKey(Key::B, true);
    const char* expected[] = {"held down", " up", "held down", "held"};
    for (const char* state : expected)
    {
        Step(0.05); // with several fixed steps, which see the same
        EXPECT_EQ(KeyState(Key::A), state);
    }
    EXPECT_EQ(KeyState(Key::B), "held"); // had nothing to wait for
}

TEST_F(InputTest, TheMouseIsWhereItWasPressed)
{
    // The first frame stops after the press, because taking the later moves as well would put the
    // press at 60 instead of 10. The second frame takes both moves, the release and the press of
    // the other button.
    Input::PostMousePosition({10, 20});
    Input::PostMouseButton(0, true);
    Input::PostMousePosition({50, 20});
    Input::PostMousePosition({60, 20});
    Input::PostMouseButton(0, false);
    Input::PostMouseButton(1, true);
    Step();
    EXPECT_EQ(ButtonState(0), "held down");
    EXPECT_EQ(Input::mousePosition(), Vector2(10, 20));
    EXPECT_EQ(Input::GetAxis("Mouse X"), 0); // it came from nowhere
    Step();
    EXPECT_EQ(ButtonState(0), " up");
    EXPECT_EQ(ButtonState(1), "held down");
    EXPECT_EQ(Input::mousePosition(), Vector2(60, 20));
    // The pointer went from 10 to 60 within this frame, and those 50 pixels give 5, a tenth for
    // each.
    EXPECT_FLOAT_EQ(Input::GetAxis("Mouse X"), 5);
    // Button 0 is up by now, so it is the held mouse button 1 that counts as a key here.
    EXPECT_TRUE(Input::anyKey());
    Step();
    EXPECT_EQ(Input::GetAxis("Mouse X"), 0);
}

TEST_F(InputTest, FingersKeepTheirOrderAndStayForTheirLastFrame)
{
    // Different fingers can change in the same frame, but one finger shows one phase at a time. So
    // both begin together, then finger 0 moves while finger 1 ends. In the third frame finger 0
    // has no news and turns Stationary, and finger 1 has left the list.
    Input::PostTouch(0, TouchPhase::Began, {100, 0});
    Input::PostTouch(1, TouchPhase::Began, {200, 0});
    Input::PostTouch(0, TouchPhase::Moved, {110, 0});
    Input::PostTouch(1, TouchPhase::Ended, {200, 0});
    const char* expected[] = {"0 Began at 100, 1 Began at 200", "0 Moved at 110, 1 Ended at 200",
                              "0 Stationary at 110"};
    for (const char* touches : expected)
    {
        Step();
        EXPECT_EQ(Touches(), touches);
    }
}

TEST_F(InputTest, AFingerWhoseEndWasLostHasEndedWhenItComesAgain)
{
    Input::PostTouch(0, TouchPhase::Began, {100, 0});
    Step();
    // The same finger begins again without an end. The old touch is first closed as Cancelled at
    // its last place, 100, and the new one at 200 has to wait one frame for that.
    Input::PostTouch(0, TouchPhase::Began, {200, 0});
    for (const char* touches : {"0 Cancelled at 100", "0 Began at 200", "0 Stationary at 200"})
    {
        Step();
        EXPECT_EQ(Touches(), touches);
    }
    // A move and an end fit into one frame, which shows the end at 220 and skips 210. The new
    // Began may not cover that end, nor its own end cover the Began, so the four events take three
    // frames.
    Input::PostTouch(0, TouchPhase::Moved, {210, 0});
    Input::PostTouch(0, TouchPhase::Ended, {220, 0});
    Input::PostTouch(0, TouchPhase::Began, {300, 0}); // the next finger, all within one frame
    Input::PostTouch(0, TouchPhase::Ended, {310, 0});
    for (const char* touches : {"0 Ended at 220", "0 Began at 300", "0 Ended at 310", ""})
    {
        Step();
        EXPECT_EQ(Touches(), touches);
    }
    Input::PostTouch(0, TouchPhase::Began, {100, 0});
    Step();
    // Pausing and resuming between two steps is enough to cancel the touch, although no frame ran
    // while paused.
    Application::SetPaused(true);
    Application::SetPaused(false);
    Step();
    EXPECT_EQ(Touches(), "0 Cancelled at 100") << "nobody tells of its end while the program rests";
}

TEST_F(InputTest, TheFirstFingerAloneMovesTheMouse)
{
    Input::PostTouch(0, TouchPhase::Began, {100, 0});
    Input::PostTouch(1, TouchPhase::Began, {200, 0});
    Step();
    EXPECT_EQ(ButtonState(0), "held down");
    EXPECT_EQ(Input::mousePosition(), Vector2(100, 0));
    EXPECT_TRUE(Input::mouseIsTouch());
    // Finger 1 is still down when finger 0 lifts, yet it does not take the mouse over: the button
    // goes up at 105 and the move to 300 is ignored.
    Input::PostTouch(0, TouchPhase::Ended, {105, 0});
    Input::PostTouch(1, TouchPhase::Moved, {300, 0});
    Step();
    EXPECT_EQ(ButtonState(0), " up");
    EXPECT_EQ(Input::mousePosition(), Vector2(105, 0));
    // One finger leaves as the next one comes: two taps.
    Input::PostTouch(1, TouchPhase::Ended, {300, 0});
    // By now no other finger is left, so finger 2 counts as a first finger and presses the button
    // at its own place.
    Input::PostTouch(2, TouchPhase::Began, {400, 0});
    Step();
    EXPECT_EQ(ButtonState(0), "held down");
    EXPECT_EQ(Input::mousePosition(), Vector2(400, 0));
    // A position from the mouse itself ends mouseIsTouch, even though finger 2 still rests on the
    // screen.
    Input::PostMousePosition({1, 1});
    Steps(2);
    EXPECT_FALSE(Input::mouseIsTouch());
    EXPECT_EQ(Input::touchCount(), 1); // the mouse makes none
}

TEST_F(InputTest, AxesComeFromKeysWheelAndTests)
{
    Input::PostKey(Key::Left, true);
    Input::PostKey(Key::W, true);
    // Wheel turns within one frame add up, so two of 1 are read as 2.
    Input::PostMouseScroll({0, 1});
    Input::PostMouseScroll({0, 1});
    Step();
    EXPECT_EQ(Input::GetAxis("Horizontal"), -1);
    EXPECT_EQ(Input::GetAxis("Vertical"), 1);
    EXPECT_EQ(Input::GetAxis("Mouse ScrollWheel"), 2);
    EXPECT_EQ(Lua("return native.Input.GetAxis('Horizontal')"), "-1.0");
    // An unknown axis name raises an error in the script instead of reading as 0.
    EXPECT_THAT(LuaFails("native.Input.GetAxis('Fire')"), testing::HasSubstr("no input axis \"Fire\""));
    // Left is still held and D pulls the other way, so -1 and 1 cancel out.
    Input::PostKey(Key::D, true);
    // A posted axis value outranks the keys for one frame. After the next step the held W counts
    // again and gives 1.
    Input::PostAxis("Vertical", 0.5f);
    Step();
    EXPECT_EQ(Input::GetAxis("Horizontal"), 0);
    EXPECT_EQ(Input::GetAxis("Vertical"), 0.5f);
    Step();
    EXPECT_EQ(Input::GetAxis("Vertical"), 1);
    // The focus silences the axes at once, without a step, while W is still held.
    Input::SetTextField(SceneObject::Make()->AddComponent<Field>());
    EXPECT_EQ(Input::GetAxis("Vertical"), 0) << "who types a W does not walk";
    EXPECT_EQ(Lua("return native.Input.isTyping"), "true");
}

TEST_F(InputTest, LosingTheFocusReleasesEverything)
{
    Input::PostKey(Key::A, true);
    Input::PostTouch(0, TouchPhase::Began, {100, 0});
    Step();
    Input::PostKey(Key::B, true); // on its way down
    // The held key, the finger and the mouse button that the finger pressed are all let go in the
    // next step. B was posted but not yet seen, so its press still comes first and its release
    // needs the step after that.
    Application::SetFocused(false);
    Step();
    EXPECT_EQ(KeyState(Key::A), " up");
    EXPECT_EQ(Touches(), "0 Cancelled at 100");
    EXPECT_EQ(ButtonState(0), " up");
    Step();
    EXPECT_EQ(KeyState(Key::B), " up");
    EXPECT_FALSE(Input::anyKey());
    EXPECT_EQ(Input::touchCount(), 0);
}

TEST_F(InputTest, TypingReachesTheFocusedFieldInOrder)
{
    Field* field = SceneObject::Make()->AddComponent<Field>();
    // Without a field the text is dropped, not saved for the next one; otherwise "lost" would
    // stand at the front of what the field hears.
    Input::PostText("lost");
    Step();
    Input::SetTextField(field);
    Input::PostText("ab");
    // A field hears both presses within one frame, unlike the key states, which would spread them
    // out. The release in between leaves no mark.
    for (bool down : {true, false, true})
        Input::PostKey(Key::Backspace, down);
    Input::PostText("中");
    Input::PostComposition("ni");
    Step();
    EXPECT_EQ(field->heard, "ab<<中(ni)");
    Steps(2);
    // A second press without a release is a repeat. The field hears it as one more "<", but
    // GetKeyDown stays false.
    Input::PostKey(Key::Backspace, true); // repeated while it is held
    Step();
    EXPECT_EQ(field->heard, "ab<<中(ni)<");
    EXPECT_FALSE(Input::GetKeyDown(Key::Backspace));
    // Input lets go of the field when its object is destroyed, so the text posted next has no
    // receiver and must do no harm.
    DestroyNow(field->sceneObject());
    EXPECT_EQ(Input::textField(), nullptr);
    Input::PostText("nobody");
    Step();

    // A text field need not be a component; any object that implements the interface can take the
    // focus.
    struct PlainField : TextField
    {
        std::string text;
        void OnTyped(std::string_view typed) override { text += typed; }
        void OnComposition(std::string_view) override {}
        void OnKey(Key) override {}
    } plain;
    Input::SetTextField(&plain);
    Input::PostText("c");
    Step();
    EXPECT_EQ(plain.text, "c");
}

TEST_F(InputTest, WhatIsTypedSteersNothing)
{
    // D goes down before the field has the focus, so its release still has to reach the game, or D
    // would stay held.
    Input::PostKey(Key::D, true);
    Step();
    Input::SetTextField(SceneObject::Make()->AddComponent<Field>());
    for (int i = 0; i < 5; ++i)
        for (bool down : {true, false})
            Input::PostKey(Key::A, down);
    // Letters and Escape belong to the field while it has the focus, whereas LeftShift stays
    // visible to the game and is what keeps anyKey true below.
    for (Key key : {Key::W, Key::Escape, Key::LeftShift})
        Input::PostKey(key, true);
    Input::PostKey(Key::D, false);
    Step();
    EXPECT_EQ(KeyState(Key::W), "");
    EXPECT_EQ(KeyState(Key::Escape), "");
    EXPECT_EQ(KeyState(Key::LeftShift), "held down");
    EXPECT_EQ(KeyState(Key::D), " up") << "held since before";
    EXPECT_TRUE(Input::anyKey());

    Input::SetTextField(nullptr);
    // W went down while the field had the focus, so a repeat does not turn into a press for the
    // game. It takes a release and a new press, as posted further down.
    Input::PostKey(Key::W, true); // repeated while it is held
    Steps(2);
    EXPECT_EQ(KeyState(Key::A), "") << "none of the quick presses is left over";
    EXPECT_EQ(KeyState(Key::W), "");
    Input::PostKey(Key::W, false);
    Input::PostKey(Key::W, true);
    Step();
    EXPECT_EQ(KeyState(Key::W), "held down");
}

TEST_F(InputTest, WhoeverBeginsToTypeWhileWalkingTypesNoSteps)
{
    // This press and its letter come before the field exists. The repeats that follow belong to
    // the same press, so the field must not hear their "w".
    Input::PostKey(Key::W, true);
    Input::PostText("w");
    Step();
    Field* field = SceneObject::Make()->AddComponent<Field>();
    Input::SetTextField(field);
    for (int i = 0; i < 3; ++i)
    {
        Input::PostKey(Key::W, true); // repeated while it is held
        Input::PostText("w");
        Step();
    }
    // A new key pressed in the field ends that silence for text. Its first "a" and the repeated
    // one both arrive, even with the release of W between them.
    Input::PostKey(Key::A, true); // now this one repeats
    Input::PostText("a");
    Input::PostKey(Key::W, false);
    Input::PostKey(Key::A, true);
    Input::PostText("a");
    Step();
    EXPECT_EQ(field->heard, "aa");
}

TEST_F(InputTest, TheKeyThatEndsAnEditIsHeardByAll)
{
    struct Line : TextField
    {
        std::string heard;
        void OnTyped(std::string_view typed) override { heard += typed; }
        void OnComposition(std::string_view) override {}
        void OnKey(Key key) override
        {
            // The field gives up the focus from within its own callback, in the middle of the
            // frame's events.
            if (key == Key::Return)
                Input::SetTextField(nullptr);
        }
    } field;
    Input::SetTextField(&field);
    Input::PostText("a");
    Input::PostKey(Key::Return, true);
    Input::PostKey(Key::F, true); // the next line, typed within the same long frame
    Input::PostText("f");
    Step();
    // Return went to the field, and the game sees it too, so a script can act on the key that
    // closed the edit. F came after it and is shown to nobody yet.
    EXPECT_EQ(KeyState(Key::Return), "held down");
    EXPECT_EQ(KeyState(Key::F), "");
    // The "f" waited for a field and is heard now, giving "af". The repeated Return must not reach
    // OnKey, or the field would lose the focus again at once.
    Input::SetTextField(&field);       // the script has sent the first
    Input::PostKey(Key::Return, true); // repeated while it is held
    Step();
    EXPECT_EQ(field.heard, "af");
    EXPECT_EQ(KeyState(Key::F), "");
    EXPECT_EQ(Input::textField(), &field);
}

TEST_F(InputTest, RealDevicesAreIgnoredOnceATestPosts)
{
    auto pressForReal = [](Key key)
    {
        // While this object lives, posts count as coming from a real device; it lasts until the
        // lambda returns.
        Input::FromDevice real;
        Input::PostKey(key, true);
    };
    pressForReal(Key::A);
    Step();
    EXPECT_TRUE(Input::GetKey(Key::A));
    // A post from a script counts as a test's post as well, and from here on the real press of B
    // is dropped.
    Lua("native.Input.PostKey(native.Key.Escape, true)");
    pressForReal(Key::B);
    Step();
    EXPECT_FALSE(Input::GetKey(Key::B));
    EXPECT_EQ(Lua("return native.Input.GetKeyDown(native.Key.Escape)"), "true");
    EXPECT_EQ(Lua("return native.Key.Escape.value"), "27");
}
