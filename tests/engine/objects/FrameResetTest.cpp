/*
 * Checks what Frame::Reset leaves behind. One test adds a step to the Reset phase and sees that
 * the scenes are closed by the time it runs. The other changes static State values from Lua and
 * from C++, resets, and expects each to have its initial value again. Settings holds the values,
 * and its registration opens five of them to scripts.
 */
#include "engine/objects/Action.h"
#include "engine/objects/Register.h"
#include "engine/objects/State.h"
#include "tests/support/Fixture.h"

namespace
{
enum class Mood
{
    Calm,
    Wild
};

struct Look
{
    int width = 4;
    std::string title = "plain";
};

class Settings : public Counted
{
    REGISTERED(Settings)

public:
    static inline State<int> retries = 3;
    static inline State<Mood> mood = Mood::Wild;
    static inline State<std::string> greeting = "hello";
    static inline State<std::vector<int>> steps = std::vector{1, 2};
    static inline State<std::map<std::string, int>> ages;
    // An aggregate with defaults of its own: after a reset its members read 4 and "plain" again.
    static inline State<Look> look;
    static inline State<Action<int>> onChange;
    static inline State<Ref<Object>> owner;
    // Neither a unique_ptr nor an atomic can be copied, so these two members would not work with a
    // State that restores its value by copying.
    static inline State<std::unique_ptr<int>> single;
    static inline State<std::atomic<int>> total;
    static inline State<std::shared_ptr<int>> several = std::make_shared<int>(5);
};
} // namespace

REGISTER(Settings, Counted)
{
    // Scripts reach a member under the name given here, as in native.Settings.retries; the members
    // left out are used from C++ only.
    c.Static<&Settings::retries>("retries");
    c.Static<&Settings::greeting>("greeting");
    c.Static<&Settings::ages>("ages");
    c.Static<&Settings::onChange>("onChange");
    c.Static<&Settings::owner>("owner");
}

using FrameResetTest = FrameTest;

TEST_F(FrameResetTest, LayersForgetAfterTheScenesHaveClosed)
{
    static Ref<SceneObject> s_kept;
    static int s_resets;
    static bool s_closedBefore;
    // Steps stay for good, and the test may run again.
    static const bool s_added [[maybe_unused]] = (Frame::Add(Phase::Reset,
                                                             []
                                                             {
                                                                 ++s_resets;
                                                                 // The reference reads as none once its object has
                                                                 // ended, which tells that the scenes closed before
                                                                 // this step.
                                                                 s_closedBefore = !s_kept;
                                                             }),
                                                  true);
    // The step stays registered, so resets since an earlier run of this test have been counted
    // too.
    s_resets = 0;
    s_kept = SceneObject::Make("kept");
    Step();
    // An ordinary frame does not run the Reset phase.
    EXPECT_EQ(s_resets, 0);
    Frame::Reset();
    EXPECT_EQ(s_resets, 1);
    EXPECT_TRUE(s_closedBefore);
}

TEST_F(FrameResetTest, StatesGoBackToTheirDefaults)
{
    // As scripts change them, and as the program does: each is used like the value itself.
    Lua("local s = native.Settings; s.retries = s.retries + 4; s.greeting = s.greeting .. '!'; s.ages['a'] = "
        "2 "
        "s.onChange = function() end; s.owner = native.SceneObject('owner')");
    EXPECT_EQ(Settings::retries, 7);
    EXPECT_EQ(Settings::greeting + "?", "hello!?");
    EXPECT_EQ(Settings::ages.at("a"), 2);
    EXPECT_EQ(Settings::owner->name(), "owner");
    // Starting from 7, the increment gives 8 and the addition 10; the chain works only if ++
    // returns the State itself and not a copy.
    ++Settings::retries += 2;
    Settings::mood = Mood::Calm;
    Settings::steps.push_back(3);
    Settings::look = {9, "wide"};
    int heard = 0;
    // The listener refers to a local variable; the reset below drops it before that variable goes.
    Settings::onChange = [&](int value) { heard = value; };
    Settings::onChange(6);
    EXPECT_EQ(heard, 6);
    Settings::single = std::make_unique<int>(1);
    Settings::several = nullptr;
    ++Settings::total;
    EXPECT_TRUE(Settings::retries == 10 && Settings::mood == Mood::Calm && !Settings::several);

    Frame::Reset();
    EXPECT_EQ(Settings::retries, 3);
    EXPECT_EQ(Settings::mood, Mood::Wild);
    EXPECT_EQ(Settings::greeting, "hello");
    EXPECT_EQ(Settings::steps, (std::vector{1, 2}));
    EXPECT_EQ(Settings::look.title, "plain");
    EXPECT_EQ(*Settings::several, 5);
    EXPECT_TRUE(Settings::ages.empty() && !Settings::onChange && !Settings::owner && !Settings::single &&
                Settings::total == 0);

    Settings::look = {};
    // Empty braces mean an empty value, not a return to the default: the greeting becomes "" and
    // not "hello".
    Settings::greeting = {};
    EXPECT_TRUE(Settings::greeting.empty());
}
