/*
 * Drives the virtual input frame by frame, first through the manager and then through scripts. The
 * first test registers an axis and a button that share a name, then checks which of the two sets
 * the value and in which frame a press is seen. The second registers Lua callbacks that append to
 * the global "heard"; Press posts a key, steps one frame and takes that text away. Keys held down
 * and shortcuts registered earlier in a test carry over to its later lines.
 */
#include "client/core/VirtualInputManager.h"
#include "client/gui/touch/InputAuxiliary.h"
#include "engine/device/Input.h"
#include "tests/support/Fixture.h"

namespace
{
using VirtualAxis = VirtualInputManager::VirtualAxis;
using VirtualButton = VirtualInputManager::VirtualButton;

class VirtualInputTest : public FrameTest
{
protected:
    /// What the scripts heard in the frame in which the key goes down or up.
    std::string Press(Key key, bool isDown)
    {
        // The key is only posted here, so the step must come before the text is read.
        Input::PostKey(key, isDown);
        Step();
        return Lua("local text = heard; heard = ''; return text");
    }
};
} // namespace

TEST_F(VirtualInputTest, AHeldButtonPinsItsAxis)
{
    using Manager = VirtualInputManager;
    Step();
    Ref<VirtualAxis> stick = New<VirtualAxis>("Horizontal");
    Manager::RegisterVirtualAxis(stick);
    // The second axis of this name is refused with a log line; the first one still sets the value
    // below.
    Manager::RegisterVirtualAxis(New<VirtualAxis>("Horizontal"));
    TakeLog("There is already a virtual axis named Horizontal registered.");
    Manager::RegisterVirtualButton(New<VirtualButton>("right", "Horizontal", 1.0f));
    stick->Update(-0.5f);
    EXPECT_EQ(Manager::GetAxisHorizontal(), -0.5f);

    // A press is reported one frame late: false at once, true after one step, false again after
    // two, while GetButton stays true.
    Manager::SetButtonDown("right");
    EXPECT_FALSE(Manager::GetButtonDown("right")) << "in the frame after the press";
    for (bool isNext : {true, false})
    {
        Step();
        stick->Update(-0.5f);
        Manager::SetAxisZero("Horizontal");
        EXPECT_EQ(Manager::GetAxisHorizontal(), 1);
        EXPECT_EQ(Manager::GetButtonDown("right"), isNext);
        EXPECT_TRUE(Manager::GetButton("right"));
    }
    // Letting go puts the axis at 0, not back at the stick's -0.5; the stick counts again from its
    // next update.
    Manager::SetButtonUp("right");
    EXPECT_EQ(Manager::GetAxisHorizontal(), 0);
    stick->Update(0.25f);
    EXPECT_EQ(Manager::GetAxisHorizontal(), 0.25f);
    Step();
    EXPECT_TRUE(Manager::GetButtonUp("right"));

    stick->Remove();
    EXPECT_FALSE(Manager::AxisExists("Horizontal"));
    Manager::SetAxis("VectorZ", 1); // nobody has it yet
    EXPECT_EQ(Manager::GetAxisVectorZ(), 0);
    Manager::SetAxis("VectorZ", 1);
    EXPECT_EQ(Manager::GetAxisVectorZ(), 1);
}

TEST_F(VirtualInputTest, ScriptsHaveShortcuts)
{
    Lua(R"(
        heard = ""
        local Keys, Key = native.InputAuxiliary, native.Key
        local function Say(text) return function() heard = heard .. text .. " " end end
        Keys.RegisterKey(Key.F1, Say("one"))
        Keys.RegisterKey(Key.F1, function() error("broken") end)
        Keys.RegisterKey(Key.F1, Say("two"))
        Keys.RegisterCtrlKey(Key.F1, Say("control"))
        Keys.RegisterDoubleKey(Key.F2, function(isDown) heard = heard .. tostring(isDown) .. " " end)
        Keys.RegisterKey(Key.F3, function()
            local one = native.SceneObject()
            one:AddComponent(native.InputAuxiliary)
            one:DestroyNow()
        end))");
    EXPECT_EQ(Press(Key::F1, true), "");
    // Callbacks run on release, in the order of registration. The one that throws between "one"
    // and "two" ends up in the log and does not stop the next.
    EXPECT_EQ(Press(Key::F1, false), "one two ");
    TakeLog("broken");
    Press(Key::LeftControl, true);
    Press(Key::F1, true);
    EXPECT_EQ(Press(Key::F1, false), "control one two ");
    TakeLog("broken");
    EXPECT_EQ(Press(Key::F2, true), "true ");
    EXPECT_EQ(Press(Key::F2, false), "false ");

    // One may end them all. What is registered later starts anew.
    Press(Key::F3, true);
    // Destroying the component that the callback has just added drops the registered shortcuts, so
    // F2 is silent afterwards.
    Press(Key::F3, false);
    Press(Key::F2, true);
    EXPECT_EQ(Press(Key::F2, false), "");
    Lua("native.InputAuxiliary.RegisterKey(native.Key.F1, function() heard = heard .. 'new ' end)");
    Press(Key::F1, true);
    EXPECT_EQ(Press(Key::F1, false), "new ");
}
