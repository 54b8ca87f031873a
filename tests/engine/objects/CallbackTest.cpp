/*
 * Checks the listener lists Action and Callback: how a listener is found again for removal, what a
 * change made during a call does, and what happens when a target, an owner or the list itself
 * ends. Most listeners append a word to the fixture's order string, so one comparison shows both
 * who was called and in what sequence. Because order keeps growing, a test that calls more than
 * once has to empty it or expect the joined text.
 */
#include "engine/objects/Random.h"
#include "tests/support/Fixture.h"

namespace
{
class Listening : public Counted
{
public:
    std::string heard;
    void Hear(int value) { heard += std::to_string(value); }
};
// Adds nothing; it makes the target's type differ from the class that declares Hear, so a listener
// must be matched across that conversion.
class ListeningMore : public Listening
{
};

void Count(int& calls)
{
    ++calls;
}
} // namespace

class CallbackTest : public FrameTest
{
protected:
    std::string order;
    std::function<void()> Say(std::string text)
    {
        return [this, text] { order += text; };
    }
};

TEST_F(CallbackTest, TheSameTargetAndMethodAreFoundAgain)
{
    Ref<ListeningMore> target = New<ListeningMore>();
    int calls = 0;
    Action<int> onNumber(target, &Listening::Hear);
    onNumber.Add(target, &Listening::Hear);
    // Two equal listeners are in the list and one Remove takes one of them, so the call is heard
    // as "1", not "11" or nothing.
    onNumber.Remove(target, &Listening::Hear);
    onNumber(1);
    EXPECT_EQ(target->heard, "1");

    // Count and &Count are the same function pointer, so both spellings must match. The int&
    // parameter has to reach the listener as a reference, or calls would stay 0.
    Action<int&> onCount(Count);
    onCount.Add(&Count);
    onCount.Remove(Count);
    onCount(calls);
    EXPECT_EQ(calls, 1);
}

TEST_F(CallbackTest, OfManyTheLastEqualOneGoes)
{
    struct Named : Counted
    {
        std::string name, *order;
        void Say() { *order += name; }
    };
    // Holds a reference to each Named for the whole test, because the action is given plain
    // pointers.
    std::vector<Ref<Named>> all;
    for (char name = 'a'; name <= 'z'; ++name)
    {
        all.push_back(New<Named>());
        all.back()->name = name;
        all.back()->order = &order;
    }
    // A fixed seed repeats the same sequence of steps, so a failing step number can be reached
    // again.
    Random::Seed(1);
    Action<> action;
    std::string expected;
    for (int i = 0; i < 3000; ++i)
    {
        Named* one = all[Random::Range(0, static_cast<int>(all.size()))];
        // The upper bound is exclusive, as the index above needs. In steps 0 to 299 a removal has
        // 2 chances in 5, so the list grows; in steps 300 to 599 it has 2 in 3, so the list
        // shrinks.
        if (Random::Range(0, i / 300 % 2 ? 3 : 5) < 2) // grows and shrinks in turn
        {
            action.Remove(one, &Named::Say);
            // The model of the list: one letter per listener, so rfind finds the last equal one. A
            // letter that is absent leaves the model alone, as removing an unknown listener must
            // leave the action.
            if (const auto at = expected.rfind(one->name); at != std::string::npos)
                expected.erase(at, 1);
        }
        else
        {
            action.Add(one, &Named::Say);
            expected += one->name;
        }
        // Calls at steps 0, 50, 100 and so on, so that many additions and removals pile up between
        // two calls.
        if (i % 50 > 0)
            continue;
        order.clear();
        action();
        ASSERT_EQ(order, expected) << "step " << i;
    }
}

TEST_F(CallbackTest, ACopyOfALambdaIsFoundAgain)
{
    Action<> once(Say("a")), other(Say("b")), all;
    // Lambdas have no equality of their own, so the Action that was added is handed to Remove
    // again as the thing to recognise.
    all.Add(once);
    all.Add(other);
    all.Remove(once);
    all();
    EXPECT_EQ(order, "b");
}

TEST_F(CallbackTest, ChangesDuringACallCountFromTheNextOne)
{
    Action<> action, late(Say("late "));
    Action<> removed(Say("removed "));
    action.Add(
        [&]
        {
            order += "first ";
            // Added while the call runs, so it waits for the next one. The second call adds it
            // once more, yet "late " is heard once there for the same reason.
            action.Add(late);
            // A removal works at once: this listener is still ahead in the running call and is
            // passed over.
            action.Remove(removed);
        });
    action.Add(removed);
    action.Add(Say("last "));
    action();
    EXPECT_EQ(std::exchange(order, {}), "first last ");
    action();
    EXPECT_EQ(std::exchange(order, {}), "first last late ");

    // An assignment takes away all that has not been called yet.
    action = [&]
    {
        order += "old ";
        // Replaces the list while its own first listener is running. "skipped " is dropped before
        // its turn, and "new " waits for the second call.
        action = Say("new ");
    };
    action.Add(Say("skipped "));
    action();
    action();
    EXPECT_EQ(order, "old new ");
}

TEST_F(CallbackTest, TheEndOfAListenerMayChangeTheCallback)
{
    Action<> action;
    struct Last
    {
        Action<>& action;
        ~Last()
        {
            // Runs from inside Clear, when the list lets go of the lambda that holds Last. The
            // listener added here must survive that Clear.
            action.Add([] {});
        }
    };
    auto last = std::make_shared<Last>(action);
    action.Add([last] {});
    // Leaves the lambda as the sole owner, so that Clear is what ends Last.
    last.reset();
    action.Clear();
    EXPECT_FALSE(action.empty());
}

TEST_F(CallbackTest, ACallGoesOnWhenItsOwnerEnds)
{
    auto action = std::make_unique<Action<>>();
    action->Add(
        [&]
        {
            // Destroys the Action in the middle of its own call. The lambda still reads its
            // captures on the next line, and the listener after it is still called, so the running
            // call must keep the listeners alive.
            action.reset();
            order += "still here ";
        });
    action->Add(Say("next"));
    (*action)();
    EXPECT_EQ(order, "still here next");
}

TEST_F(CallbackTest, ListenersOfEndedObjectsArePassedOver)
{
    SceneObject* object = SceneObject::Make("a");
    Action<bool> action(object, &SceneObject::SetActive);
    DestroyNow(object);
    // A listener whose object has ended no longer counts, and the call below must not reach the
    // destroyed object.
    EXPECT_TRUE(action.empty());
    action(true);
}

TEST_F(CallbackTest, ALambdaLapsesWithTheOwnerThatItNames)
{
    Ref<Listening> owner = New<Listening>();
    // The first argument names the owner whose end makes the lambda lapse. The lambda captures a
    // plain pointer, since a Ref in it would keep the owner alive.
    Action<int> onNumber(owner.get(), [self = owner.get()](int value) { self->Hear(value * 2); });
    onNumber(1);
    EXPECT_EQ(owner->heard, "2");
    owner = nullptr;
    onNumber(1);
    EXPECT_TRUE(onNumber.empty());
}

TEST_F(CallbackTest, AnErrorStopsAPlainCallButNotAGuardedOne)
{
    Action<> action([] { throw std::runtime_error("bad string"); });
    action.Add(Say("next"));
    // A plain call lets the exception out at once, so "next" is not reached. Raise deals with the
    // error and goes on to the next listener.
    EXPECT_THROW(action(), std::runtime_error);
    EXPECT_EQ(order, "");
    action.Raise();
    EXPECT_EQ(order, "next");
    TakeLog("bad string");

    std::string reported;
    SetCallbackErrorHandler([&](const std::exception& error) { reported = error.what(); });
    action.Raise();
    // The handler refers to the local string, so it has to be taken away before the test returns.
    SetCallbackErrorHandler(nullptr);
    EXPECT_EQ(reported, "bad string");
}

TEST_F(CallbackTest, TheLastResultCounts)
{
    Callback<int, int> ask;
    // Without listeners the result is a zero int. With two, both get 3 and the later result, 6,
    // replaces the earlier 3.
    EXPECT_EQ(ask(3), 0);
    ask.Add([](int value) { return value; });
    ask.Add([](int value) { return value * 2; });
    EXPECT_EQ(ask(3), 6);
}
