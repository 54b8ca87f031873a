/*
 * Checks Mobile, the way from the engine to the classes of an Android phone, against a
 * SimulatedPhone that stands in while it is in scope. A test scripts classes of its own with
 * Returns and On, or uses the system classes that the phone brings along. Calls answer at once,
 * but what the phone tells the game later, by a message to a named scene object or by a listener,
 * arrives during a Step. Every Mobile counts as an open reference, and the fixture checks after
 * each test that none is left.
 */
#include "engine/device/Application.h"
#include "engine/device/SimulatedPhone.h"
#include "engine/device/Window.h"
#include "engine/io/Threads.h"
#include "engine/objects/Messages.h"
#include "engine/objects/Register.h"
#include "tests/support/Fixture.h"

#include <unistd.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace
{
/// The game's end of the messages.
class Receiver : public Component
{
    REGISTERED(Receiver)

public:
    std::vector<std::string> heard;
    void OnLogin(const std::string& text) { heard.push_back("login " + text); }
    // The raw text is kept, in the form request|names|results, such as "7|camera,storage|-1,0".
    void onRequestPermissionsResult(const std::string& text) { heard.push_back(text); }
};

class MobileTest : public FrameTest
{
protected:
    // Runs when the locals of the test body are gone, so a reference still open here was leaked,
    // for instance by a call that threw or by a listener that was kept.
    void TearDown() override
    {
        EXPECT_EQ(Mobile::openReferences(), 0);
        FrameTest::TearDown();
    }

    // Turns a failure into a string that can be compared. Calls that succeed give "no error", so a
    // missing failure shows up as a plain mismatch; exceptions of other types pass through and
    // fail the test.
    static std::string ErrorOf(const std::function<void()>& call)
    {
        try
        {
            call();
        }
        catch (const MobileError& error)
        {
            return error.what();
        }
        return "no error";
    }
};
} // namespace

REGISTER(Receiver, Component)
{
    // Messages find an operation by this string, so it has to match the name that the sender uses.
    c.Operation<&Receiver::OnLogin>("OnLogin");
    c.Operation<&Receiver::onRequestPermissionsResult>("onRequestPermissionsResult");
}

TEST_F(MobileTest, TheDesktopHasAPlayerWithoutAnActivity)
{
    // No phone is in scope here. Asking for the activity is not an error and gives an empty
    // object; the failure comes with the first call on it.
    EXPECT_FALSE(Mobile::currentActivity());
    EXPECT_EQ(ErrorOf([] { Mobile("com.sdk.Main").Call("login"); }), "class not found: com.sdk.Main");
    EXPECT_THAT(ErrorOf([] { Mobile::currentActivity().Call("finish"); }), HasSubstr("no object"));
}

TEST_F(MobileTest, RecordsCallsAndAnswersFromTheScript)
{
    SimulatedPhone phone;
    // The name is the address of the messages: the login call below sends to "SDKGameObject".
    auto* receiver = SceneObject::Make("SDKGameObject")->AddComponent<Receiver>();
    phone.Class("com.sdk.Main")
        .Returns("getGameChannelId", "77")
        .On("pay", [](SimulatedObject&, MobileArguments) { return MobileValue(); })
        .On("login",
            [](SimulatedObject&, MobileArguments)
            {
                // Sent from within the call, but not delivered there. The receiver has still heard
                // nothing after all three calls, and gets the message in the next step.
                Messages::Send("SDKGameObject", "OnLogin", "{}");
                return MobileValue();
            });
    {
        Mobile sdk("com.sdk.Main");
        EXPECT_EQ(sdk.Call<std::string>("getGameChannelId"), "77");
        std::string product = "gold";
        // One argument of each kind, to show how the record writes them: 7 as a 64-bit number
        // becomes 7L, a null becomes none, and an object is written as the name of its class.
        sdk.Call("pay", product, 6, std::int64_t(7), 0.5f, true, std::vector<std::string>{"a", "b"}, nullptr,
                 Mobile::currentActivity());
        sdk.Call("login");
        // That one is sdk; the activity passed to pay was a temporary and is released already.
        EXPECT_EQ(Mobile::openReferences(), 1);
    }
    EXPECT_THAT(phone.calls,
                ElementsAre("com.sdk.Main.getGameChannelId()",
                            "com.sdk.Main.pay(\"gold\", 6, 7L, 0.5f, true, [\"a\", \"b\"], none, " +
                                std::string(Mobile::c_playerClass) + ")",
                            "com.sdk.Main.login()"));
    EXPECT_THAT(receiver->heard, ElementsAre());
    Step();
    EXPECT_THAT(receiver->heard, ElementsAre("login {}"));
}

TEST_F(MobileTest, FailuresNameTheirReasonAndReleaseAll)
{
    SimulatedPhone phone;
    // The answers differ on purpose: a number to be read as text, an empty value, a method with a
    // fixed signature and flag, and one that throws.
    phone.Class("com.sdk.Main")
        .Returns("level", 3)
        .Returns("missing", {})
        .On(
            "tested", [](SimulatedObject&, MobileArguments) { return MobileValue(); }, "(I)V", true)
        .On("crash",
            [](SimulatedObject&, MobileArguments) -> MobileValue { throw MobileError("java.lang.Crash"); });
    // Each case pairs the exact error text with the call that causes it. The last two ignore the
    // object they get and fail on a class of their own.
    const std::pair<const char*, std::function<void(const Mobile&)>> cases[] = {
        {"no such method: com.sdk.Main.pay", [](const Mobile& sdk) { sdk.Call("pay", 1); }},
        {"no such field: com.sdk.Main.name", [](const Mobile& sdk) { sdk.Get<std::string>("name"); }},
        {"java.lang.Crash", [](const Mobile& sdk) { sdk.Call("crash"); }},
        {"level gave a value of another kind", [](const Mobile& sdk) { sdk.Call<std::string>("level"); }},
        {"no form of android.app.AlarmManager.set takes these arguments",
         [](const Mobile&) { Mobile("android.app.AlarmManager").Call("set", 1, "soon"); }},
        {"class not found: com.sdk.Other", [](const Mobile&) { Mobile("com.sdk.Other"); }}};
    // The object is made inside the call, so the exception passes through while it is alive and
    // has to release it.
    for (const auto& [error, call] : cases)
        EXPECT_EQ(ErrorOf([&] { call(Mobile("com.sdk.Main")); }), error);

    Mobile sdk("com.sdk.Main");
    // An empty value read as text is an empty string, not an error, unlike the number above.
    EXPECT_EQ(sdk.Call<std::string>("missing"), "");
    // Attempt reports a failure by an empty result instead of an exception. The second Attempt
    // runs on that empty result and must not replace the first error, which is the one worth
    // knowing.
    EXPECT_FALSE(sdk.Attempt("crash").Attempt("more"));
    EXPECT_EQ(Mobile::TakeError(), "java.lang.Crash");
    // Taking the error also clears it.
    EXPECT_EQ(Mobile::TakeError(), "");
    // Signature and flag both have to match what was scripted, while an empty signature accepts
    // any.
    EXPECT_TRUE(sdk.Has("tested", "(I)V", true));
    EXPECT_TRUE(sdk.Has("tested", "", true));
    EXPECT_FALSE(sdk.Has("tested", "()V", true));
    EXPECT_FALSE(sdk.Has("tested", "(I)V", false));
    EXPECT_FALSE(sdk.Has("other"));
}

TEST_F(MobileTest, ListenersRunOnTheMainThreadInOrder)
{
    constexpr int c_threads = 4, c_calls = 200;
    // The number of the call expected next from each thread. The calls run on the main thread, so
    // the counters need no lock.
    std::vector<int> next(c_threads);
    bool inOrder = true, onMain = true;
    {
        Mobile listener = Mobile::Listener("com.sdk.Listener",
                                           [&](const std::string&, const std::vector<MobileValue>& arguments)
                                           {
                                               int thread = std::get<std::int32_t>(arguments[0]);
                                               // Order is checked within a thread, not between
                                               // threads. The counter moves on even after a
                                               // mismatch, since &= evaluates its right side
                                               // regardless, so it also counts the calls.
                                               inOrder &=
                                                   std::get<std::int32_t>(arguments[1]) == next[thread]++;
                                               onMain &= MainThread::IsCurrent();
                                           });
        // What the phone's side holds.
        std::shared_ptr<MobileObject> held;
        SimulatedPhone phone;
        phone.Class("com.sdk.Main")
            .On("listen",
                [&](SimulatedObject&, MobileArguments arguments)
                {
                    // Keeps the listener beyond the call, as a phone's class would, so that other
                    // threads can call it later.
                    held = std::get<std::shared_ptr<MobileObject>>(arguments[0]);
                    return MobileValue();
                });
        Mobile("com.sdk.Main").Call("listen", listener);
        std::vector<std::thread> threads;
        // Each thread holds its own share of the listener and sends its own number together with
        // the number of the call.
        for (int thread = 0; thread < c_threads; ++thread)
            threads.emplace_back(
                [thread, held]
                {
                    for (int i = 0; i < c_calls; ++i)
                    {
                        const MobileValue arguments[] = {thread, i};
                        held->Call("onEvent", arguments);
                    }
                });
        // Steps while the threads are still sending, until 100 of the 200 calls of thread 0 have
        // run. What is sent after the last step stays waiting when the threads are joined and the
        // block ends.
        while (next[0] < c_calls / 2)
            Step();
        for (std::thread& thread : threads)
            thread.join();
    }
    Step(); // the listener is gone, its calls are not
    // Exactly 200 for each thread: no call was lost and none ran twice.
    EXPECT_THAT(next, testing::Each(c_calls));
    EXPECT_TRUE(inOrder && onMain);
}

TEST_F(MobileTest, ThePhoneHasItsSystemServices)
{
    SimulatedPhone phone;
    Mobile activity = Mobile::currentActivity();

    // The name of the service is itself read from a field of the phone's Context class, as a
    // script would do it.
    activity
        .Call<Mobile>("getSystemService",
                      Mobile("android.content.Context").Get<std::string>("CLIPBOARD_SERVICE"))
        .Call("setText", "copied");
    EXPECT_EQ(Window::clipboard(), "copied");

    // The listener does not run within this call. The brightness is still -1 right after it and
    // changes with the next step.
    activity.Call("runOnUiThread",
                  Mobile::Listener("java.lang.Runnable",
                                   [activity](const std::string&, const std::vector<MobileValue>&)
                                   {
                                       Mobile window = activity.Call<Mobile>("getWindow");
                                       Mobile attributes = window.Call<Mobile>("getAttributes");
                                       attributes.Set("screenBrightness", 0.25f);
                                       window.Call("setAttributes", attributes);
                                   }));
    EXPECT_EQ(phone.windowBrightness(), -1);
    Step();
    EXPECT_EQ(phone.windowBrightness(), 0.25f);

    // Ticks are 100 nanoseconds long and the first number is the start of Unix time. At 10,000
    // ticks to the millisecond the clock stands at 5000 ms, so an alarm 1000 ms ahead is due at
    // 6000.
    Clock::SetUtcTicks(621'355'968'000'000'000 + 5'000 * 10'000LL);
    auto now = Mobile("java.lang.System").Call<std::int64_t>("currentTimeMillis");
    Mobile intent = Mobile("android.app.PendingIntent")
                        .Call<Mobile>("getActivity", activity, 0, Mobile("android.content.Intent").New(), 0);
    activity.Call<Mobile>("getSystemService", "alarm").Call("set", 1, now + 1000, intent);
    EXPECT_THAT(phone.alarms, ElementsAre(6000));

    Mobile process("android.os.Process");
    // This filter refuses to quit, but a killed process does not ask it.
    Application::AddQuitFilter([] { return false; });
    process.Call("killProcess", process.Call<std::int32_t>("myPid"));
    Step();
    EXPECT_TRUE(Application::hasEnded());
}

TEST_F(MobileTest, PermissionsAreAskedForOnceTheyAreRefusedForGood)
{
    SimulatedPhone phone;
    // The phone sends the results of a permission request to an object of this name.
    auto* receiver = SceneObject::Make("SDKGameObject")->AddComponent<Receiver>();
    Mobile activity = Mobile::currentActivity(), support("androidx.core.app.ActivityCompat");
    // The player will refuse the camera. Nothing is set for storage, which is granted when asked
    // for.
    phone.permissions["camera"].playerGrants = false;

    EXPECT_EQ(support.Call<std::int32_t>("checkSelfPermission", activity, "camera"), -1);
    support.Call("requestPermissions", activity, std::vector<std::string>{"camera", "storage"}, 7);
    Step();
    // The results stand in the order of the names, -1 for refused and 0 for granted. Emptying the
    // list lets the second request be compared alone.
    EXPECT_THAT(std::exchange(receiver->heard, {}), ElementsAre("7|camera,storage|-1,0"));
    EXPECT_EQ(support.Call<std::int32_t>("checkSelfPermission", activity, "storage"), 0);
    EXPECT_TRUE(support.Call<bool>("shouldShowRequestPermissionRationale", activity, "camera"));

    // Once the phone may not ask again, a request is answered with -1 straight from the earlier
    // refusal, and the player's new willingness is not looked at.
    phone.permissions["camera"].askAgain = false;
    phone.permissions["camera"].playerGrants = true; // too late
    EXPECT_FALSE(support.Call<bool>("shouldShowRequestPermissionRationale", activity, "camera"));
    support.Call("requestPermissions", activity, std::vector<std::string>{"camera"}, 8);
    Step();
    EXPECT_THAT(receiver->heard, ElementsAre("8|camera|-1"));
}

TEST_F(MobileTest, AnAlertAnswersWithTheButtonPressed)
{
    SimulatedPhone phone;
    std::vector<std::string> pressed;
    // Makes a listener that notes its own name, the operation and the number of the button, which
    // is the second argument. The list is captured by reference and the name by copy, as the name
    // is gone when the button is pressed.
    auto listener = [&](const std::string& name)
    {
        return Mobile::Listener(
            "android.content.DialogInterface$OnClickListener",
            [&pressed, name](const std::string& operation, const std::vector<MobileValue>& values) {
                pressed.push_back(name + " " + operation + " " +
                                  std::to_string(std::get<std::int32_t>(values[1])));
            });
    };
    Mobile builder = Mobile("android.app.AlertDialog$Builder").New(Mobile::currentActivity());
    // Each setter gives the builder back, and the test goes on with what it returned.
    builder = builder.Call<Mobile>("setTitle", "title").Call<Mobile>("setMessage", "really?");
    builder = builder.Call<Mobile>("setPositiveButton", "yes", listener("yes"));
    builder = builder.Call<Mobile>("setNegativeButton", "no", listener("no"));
    builder.Call<Mobile>("create").Call("show");
    ASSERT_EQ(phone.alerts.size(), 1u);
    EXPECT_EQ(phone.alerts[0].message, "really?");
    // An unknown button throws and leaves the alert open, so that it can still be answered below.
    EXPECT_THROW(phone.Press("maybe"), std::logic_error);
    phone.Press("no");
    EXPECT_TRUE(phone.alerts.empty());
    Step();
    // Android numbers the negative button -2 and the positive one -1. The alert closes with the
    // press, but the listener runs in the next step.
    EXPECT_THAT(pressed, ElementsAre("no onClick -2"));

    // Asked again while the first question is still read.
    for (const char* name : {"first", "second"})
        builder.Call<Mobile>("setPositiveButton", "yes", listener(name)).Call<Mobile>("create").Call("show");
    phone.Press("yes", 0);
    Step();
    EXPECT_EQ(pressed.back(), "first onClick -1");
    // One alert is left, so no index is needed to choose it.
    phone.Press("yes");
    Step();
    EXPECT_EQ(pressed.back(), "second onClick -1");

    Mobile("android.widget.Toast")
        .Call<Mobile>("makeText", Mobile::currentActivity(), "hello", 0)
        .Call("show");
    EXPECT_THAT(phone.toasts, ElementsAre("hello"));
}
