/*
 * Runs tweens and sequences frame by frame with chosen time steps and compares the values they
 * write, the order of their callbacks and what remains in the active list. A test makes tweens
 * through the Tweens functions, adjusts their settings before the step in which these should
 * count, and then advances time with Step or Steps. Number tweens made by Count write into the
 * fixture's value and values, while Note gathers callbacks in calls. Tests with several phases
 * reset this shared state themselves, because a leftover entry or a tween still running would
 * spill into the next check.
 */
#include "engine/io/Threads.h"
#include "engine/tweening/Tweens.h"
#include "tests/support/Fixture.h"

using testing::ElementsAre;

namespace
{
class TweenTest : public FrameTest
{
protected:
    Transform& Thing(const char* name = "thing") { return *SceneObject::Make(name)->transform(); }

    // The getter and the setter share value, so a test can move the start by assigning value
    // before the tween begins. The setter also appends to values, which therefore holds one entry
    // for each write, not for each frame.
    Ref<Tween> Count(double end, float duration)
    {
        return Tweens::Number(
            nullptr, [this] { return value; }, [this](double v) { values.push_back(value = v); }, end,
            duration);
    }

    /// Writes down the callbacks of a tween in their order.
    void Note(const Ref<Tween>& tween, std::string name)
    {
        // Plain assignment is used here, so call this before adding other listeners to the same
        // tween. The lambdas hold their own copy of name but write to the fixture's calls.
        tween->onStart = [=, this] { calls += name + "start "; };
        tween->onUpdate = [=, this] { calls += name + "update "; };
        tween->onLoop = [=, this] { calls += name + "loop "; };
        tween->onComplete = [=, this] { calls += name + "done "; };
    }

    double value = 0;
    std::vector<double> values;
    std::string calls;
};
} // namespace

TEST_F(TweenTest, EasesFollowTheirCurves)
{
    struct Case
    {
        Ease ease;
        double x, y;
    };
    // Expected values are worked out by hand from the usual formulas. InOutQuart at 0.75 is 1 - 8
    // * 0.25^4 = 1 - 0.03125, and InExpo at 0.5 is 2^(10 * 0.5 - 10) = 0.03125. Unset and OutFlash
    // are expected to return x itself.
    const Case cases[] = {{Ease::Unset, 0.3, 0.3},
                          {Ease::OutFlash, 0.3, 0.3},
                          {Ease::OutSine, 1.0 / 3, 0.5},
                          {Ease::InQuad, 0.3, 0.09},
                          {Ease::OutQuad, 0.3, 0.51},
                          {Ease::InOutCubic, 0.25, 0.0625},
                          {Ease::InOutQuart, 0.75, 1 - 0.03125},
                          {Ease::InExpo, 0.5, 0.03125},
                          {Ease::InOutCirc, 0.5, 0.5},
                          {Ease::InElastic, 0.5, -std::exp2(-5) * std::sin(-5.75 * 2 * M_PI / 3)},
                          {Ease::OutElastic, 0.2, std::exp2(-2) * std::sin(1.25 * 2 * M_PI / 3) + 1},
                          {Ease::InOutElastic, 0.7, std::exp2(-4) * std::sin(2.875 * 2 * M_PI / 4.5) / 2 + 1},
                          {Ease::InBack, 0.5, 2.70158 * 0.125 - 1.70158 * 0.25},
                          {Ease::InOutBack, 0.25, 0.25 * (3.5949095 * 0.5 - 2.5949095) / 2},
                          {Ease::OutBounce, 0.5, 7.5625 * std::pow(0.5 - 1.5 / 2.75, 2) + 0.75},
                          {Ease::InBounce, 0.9, 1 - 7.5625 * 0.01}};
    for (auto [ease, x, y] : cases)
        EXPECT_NEAR(Eased(ease, x), y, 1e-9) << static_cast<int>(ease) << " at " << x;
    // The ends are compared exactly, without a tolerance, since a tween has to land on its end
    // value and not close to it. The range of codes is walked by number, so a curve that misses 0
    // or 1 by a rounding error fails here.
    for (int code = 0; code < 40; ++code)
    {
        EXPECT_EQ(Eased(static_cast<Ease>(code), 0), 0) << code;
        EXPECT_EQ(Eased(static_cast<Ease>(code), 1), 1) << code;
    }
}

TEST_F(TweenTest, FirstStepComesInTheNextFrameAndTheLastIsExact)
{
    Ref<Tween> tween;
    // The tween is made by a posted function that runs inside the first Step. That step must not
    // move it yet, which is why values is still empty afterwards.
    MainThread::Post(
        [&]
        {
            tween = Count(7.3, 0.1f);
            tween->ease = Ease::Linear;
            Note(tween, "");
        });
    Step(0.05);
    value = 1; // the start is read when it begins to move
    EXPECT_TRUE(values.empty());
    Steps(2, 0.05);
    // The start is the 1 assigned above, so after half of the 0.1 s the value is 1 + (7.3 - 1) *
    // 0.5 = 4.15. The last value is compared exactly with 7.3.
    EXPECT_THAT(values, ElementsAre(testing::DoubleNear(4.15, 1e-6), 7.3));
    EXPECT_EQ(calls, "start update update loop done ");
    EXPECT_FALSE(tween->running());
    // On a finished tween both calls must do nothing: values keeps its two entries even after
    // further frames.
    tween->Complete();
    tween->Kill();
    Steps(3);
    EXPECT_EQ(values.size(), 2u);
}

TEST_F(TweenTest, DefaultEaseIsOutQuadraticAndACurveReplacesIt)
{
    Ref<Tween> plain = Count(1, 1);
    Ref<Transform> rise(&Thing());
    Ref<Tween> curved = Tweens::LocalY(*rise, 2, 1);
    // The time span of the curve is stretched over the duration and its height multiplies the
    // distance. At 0.3 s of 1 s the curve is read at 0.9 of 3, which gives 12, and 12 * 2 = 24. At
    // the end it is 40 * 2 = 80, far past the nominal end of 2.
    curved->curve = Curve::Linear({{0, 0}, {3, 40}});
    Step(0.3);
    EXPECT_NEAR(value, 0.51, 1e-6);
    EXPECT_NEAR(rise->localPosition().y, 2 * 40 * 0.3f, 1e-3);
    Step(1);
    EXPECT_EQ(value, 1);
    EXPECT_NEAR(rise->localPosition().y, 80, 1e-3);
}

TEST_F(TweenTest, LoopsRepeatByTheirType)
{
    struct Case
    {
        int loops;
        LoopType type;
        std::vector<double> expected; ///< after each half of a loop
    };
    // Counts of 0 and 1 both play once. With three loops over the range 0 to 1, Yoyo turns round
    // in the second loop and so ends at 1 again, while Incremental begins each loop where the last
    // one ended and reaches 3.
    const Case cases[] = {{0, LoopType::Yoyo, {0.5, 1}},
                          {1, LoopType::Restart, {0.5, 1}},
                          {2, LoopType::Restart, {0.5, 1, 0.5, 1}},
                          {3, LoopType::Yoyo, {0.5, 1, 0.5, 0, 0.5, 1}},
                          {3, LoopType::Incremental, {0.5, 1, 1.5, 2, 2.5, 3}}};
    for (const auto& [loops, type, expected] : cases)
    {
        value = 0;
        values.clear();
        Ref<Tween> tween = Count(1, 0.2f);
        tween->ease = Ease::Linear;
        tween->loops = loops;
        tween->loopType = type;
        // Three loops of 0.2 s need six steps of 0.1 s. The two extra steps show that a finished
        // tween writes nothing more, because Pointwise also compares the lengths.
        Steps(8, 0.1);
        EXPECT_FALSE(tween->running());
        EXPECT_THAT(values, testing::Pointwise(testing::DoubleNear(1e-6), expected))
            << loops << " of type " << static_cast<int>(type);
    }
    Ref<Tween> endless = Count(1, 0.2f);
    endless->loops = -1;
    endless->onComplete = [this] { calls += "done"; };
    Steps(500, 0.1);
    EXPECT_TRUE(endless->running());
    // An endless tween has no last loop to reach, so completing it stops it without calling
    // onComplete, and calls stays empty.
    endless->Complete();
    EXPECT_FALSE(endless->running());
    EXPECT_EQ(calls, "");
}

TEST_F(TweenTest, ClocksDelaysAndPauses)
{
    Clock::setTimeScale(0);
    // This tween follows the scaled clock and stands still at scale 0, whereas the unscaled one
    // below reaches its end in the same frames.
    Count(1, 0.1f);
    Ref<Transform> unscaled(&Thing());
    Tweens::LocalX(*unscaled, 1, 0.1f)->unscaled = true;
    Steps(10);
    EXPECT_TRUE(values.empty());
    EXPECT_EQ(unscaled->localPosition().x, 1);
    Clock::setTimeScale(1);

    // The scaled tween from above is still waiting and would write into values as soon as time
    // runs again.
    Tweens::KillAll();
    Ref<Tween> late = Count(5, 0.2f);
    late->delay = 0.1f;
    late->paused = true;
    Steps(10, 0.1);
    EXPECT_TRUE(values.empty());
    late->paused = false;
    value = 3;
    Steps(2, 0.1);
    // The pause held back the delay as well. Had the 0.1 s run out during the ten paused steps,
    // the first value written would already lie above the start of 3.
    EXPECT_EQ(values.front(), 3);
    EXPECT_GT(values.back(), 3);
    Step(0.1);
    EXPECT_EQ(value, 5);

    // Without a duration it ends in the next tween phase, which may be this frame's.
    Count(9, 0);
    Step();
    EXPECT_EQ(value, 9);
}

TEST_F(TweenTest, RotationsGoByTheirMode)
{
    struct Case
    {
        RotateMode mode;
        Vector3 start, end, half, whole;
    };
    // Fast takes the short way from 350 to 10 degrees, so its middle is 0 and not 180. Full really
    // turns by 540, passing 270 and ending at 180. After a yaw of 90, a turn about the world's z
    // axis shows up as pitch, while AddLocal turns about the object's own z axis.
    const Case cases[] = {
        {RotateMode::Fast, {0, 350, 0}, {0, 10, 0}, {0, 0, 0}, {0, 10, 0}},
        {RotateMode::Full, {0, 0, 0}, {0, 0, 540}, {0, 0, 270}, {0, 0, 180}},
        {RotateMode::AddWorld, {0, 90, 0}, {0, 0, 60}, {-30, 90, 0}, {-60, 90, 0}},
        {RotateMode::AddLocal, {0, 90, 0}, {0, 0, 60}, {0, 90, 30}, {0, 90, 60}},
    };
    for (const auto& [mode, start, end, half, whole] : cases)
    {
        Transform& thing = Thing();
        thing.setEulerAngles(start);
        Tweens::Rotation(thing, end, 1, mode)->ease = Ease::Linear;
        Step(0.5);
        // Orientations are compared by the angle between them, because different Euler triples can
        // describe the same rotation.
        EXPECT_LT(Angle(thing.rotation(), FromEuler(half)), 0.1f) << static_cast<int>(mode);
        Step(0.5);
        EXPECT_LT(Angle(thing.rotation(), FromEuler(whole)), 0.1f) << static_cast<int>(mode);
    }
    Transform& thing = Thing();
    thing.setLocalEulerAngles({10, 20, 30});
    // Index 2 is the z angle. The other two have to keep their 10 and 20 degrees while it turns to
    // 90.
    Tweens::LocalAngle(thing, 2, 90, 1);
    Tweens::LocalX(thing, 4, 1);
    Step(1);
    EXPECT_LT(Angle(thing.localRotation(), FromEuler(10, 20, 90)), 0.1f);

    Transform& both = Thing();
    // Two adding tweens overlap on one object, and neither may overwrite the other: 30 + 40 gives
    // 70, although the second one ends after half the time.
    Tweens::LocalRotation(both, {0, 30, 0}, 1, RotateMode::AddLocal);
    Tweens::LocalRotation(both, {0, 40, 0}, 0.5f, RotateMode::AddLocal);
    Steps(10, 0.1);
    EXPECT_NEAR(both.localEulerAngles().y, 70, 0.1f);
}

TEST_F(TweenTest, KillAndCompleteFindTheirTweensByKey)
{
    Transform &one = Thing("one"), &other = Thing("other");
    Tweens::LocalX(one, 1, 1);
    Tweens::Scale(one, c_zero, 1)->setKey(one.sceneObject());
    Note(Tweens::LocalY(other, 8, 1), "");
    Ref<Tween> plain = Count(1, 1);
    Ref<TweenSequence> sequence = Tweens::Sequence();
    sequence->Wait(5);
    sequence->Add(Tweens::LocalX(one, 1, 1));
    // These are two tweens on one, the one on other, plain and the sequence. The tween added to
    // the sequence is no longer listed on its own.
    EXPECT_EQ(Tweens::active()->items.size(), 5u);
    Step();
    EXPECT_EQ(Tweens::Kill(&one), 2); // the sequence too, though the step is far away
    EXPECT_FALSE(sequence->running());
    // A key set by hand replaces the transform, so the scale tween survived the kill above. Asking
    // by scene object also finds tweens keyed by its transform, as the Complete call below shows,
    // so the order of these kills decides the counts.
    EXPECT_EQ(Tweens::Kill(one.sceneObject()), 1);
    EXPECT_EQ(Tweens::Kill(one.sceneObject()), 0);
    calls.clear();
    EXPECT_EQ(Tweens::Complete(other.sceneObject()), 1);
    EXPECT_EQ(other.localPosition().y, 8);
    // The tween had already started in the step before, so no second start is reported. Completing
    // also reports no loop.
    EXPECT_EQ(calls, "update done ");
    EXPECT_THAT(Tweens::active()->items, ElementsAre(plain));

    // There and back again: the end is the start. One still waiting starts and completes.
    one.setLocalPosition({3, 0, 0});
    Ref<Tween> back = Tweens::LocalX(one, 1, 1);
    back->delay = 9;
    back->loops = 2;
    back->loopType = LoopType::Yoyo;
    Note(back, "");
    calls.clear();
    EXPECT_EQ(Tweens::Complete(&one), 1);
    // Two Yoyo loops end where they began, so completing has to leave x at 3. The delay of 9 s is
    // skipped, and the start is still read and reported first.
    EXPECT_EQ(one.localPosition().x, 3);
    EXPECT_EQ(calls, "start update done ");
    Tweens::KillAll();
    EXPECT_TRUE(Tweens::active()->items.empty());
}

TEST_F(TweenTest, ASequenceLosesNothingInALongFrame)
{
    Transform& thing = Thing();
    Ref<TweenSequence> sequence = Tweens::Sequence();
    auto step = [&](const char* name, float end, float duration)
    {
        Ref<Tween> tween = Tweens::LocalX(thing, end, duration);
        tween->ease = Ease::Linear;
        // The position is read inside the callback. This proves that each step has been brought to
        // its own end before the next one moves the object, even when several end in one frame.
        tween->onComplete = [&thing, name, this]
        { calls += name + std::to_string(static_cast<int>(thing.localPosition().x)) + " "; };
        sequence->Add(tween);
    };
    step("a", 1, 0.1f);
    sequence->Wait(0.2f);
    sequence->Call([this] { calls += "call "; });
    step("b", 5, 0.3f);
    step("c", 3, 0.4f);
    sequence->onComplete = [this] { calls += "all"; };
    Step(0.7);
    EXPECT_EQ(calls, "a1 call b5 ");
    // a, the wait and b take 0.1 + 0.2 + 0.3 = 0.6 s, which leaves 0.1 s of the frame for c. That
    // is a quarter of its way from 5 to 3, so 4.5.
    EXPECT_NEAR(thing.localPosition().x, 4.5f, 1e-4);
    Step(0.3);
    EXPECT_EQ(calls, "a1 call b5 c3 all");
    EXPECT_FALSE(sequence->running());
}

TEST_F(TweenTest, SequencesLoopByTheirType)
{
    const std::tuple<LoopType, float, float, float> cases[] = {
        // in the middle of the second step, then of the second loop's first and second one
        {LoopType::Restart, 1.5f, 0.5f, 1.5f},
        {LoopType::Yoyo, 1.5f, 1.5f, 0.5f},
        {LoopType::Incremental, 1.5f, 2.5f, 3.5f}};
    for (auto [type, first, second, third] : cases)
    {
        Transform& thing = Thing();
        Ref<TweenSequence> sequence = Tweens::Sequence();
        for (float end : {1.0f, 2.0f})
        {
            Ref<Tween> tween = Tweens::LocalX(thing, end, 1);
            tween->ease = Ease::Linear;
            sequence->Add(tween);
        }
        sequence->loops = 2;
        sequence->loopType = type;
        std::vector<float> seen;
        for (int i = 0; i < 8; ++i)
        {
            Step(0.5);
            seen.push_back(thing.localPosition().x);
        }
        // Entry i is taken after (i + 1) * 0.5 s, so entries 2, 4 and 6 belong to 1.5, 2.5 and 3.5
        // s. One loop lasts 2 s; Yoyo plays its steps backwards in the second one, and Incremental
        // goes on from 2.
        EXPECT_NEAR(seen[2], first, 1e-4) << static_cast<int>(type);
        EXPECT_NEAR(seen[4], second, 1e-4) << static_cast<int>(type);
        EXPECT_NEAR(seen[6], third, 1e-4) << static_cast<int>(type);
        EXPECT_FALSE(sequence->running());
    }
}

TEST_F(TweenTest, CallbacksMayDoAnything)
{
    Transform& thing = Thing();
    Ref<Tween> victim;
    Tweens::LocalX(thing, 1, 0.1f)->onUpdate = [&] { victim->Kill(); };
    victim = Count(1, 0.1f); // later in the same phase, so it must not step any more
    Ref<Tween> faulty = Tweens::LocalY(thing, 1, 0.1f);
    faulty->onUpdate = [] { throw std::runtime_error("bad update"); };
    Step(0.05);
    EXPECT_TRUE(values.empty());
    TakeLog("bad update");
    Step(0.05);
    TakeLog("bad update");
    // An exception from a callback goes to the log and does not end the tween, which still arrives
    // at its end.
    EXPECT_EQ(thing.localPosition().y, 1);

    // Each completion starts the next one, which waits for the next frame.
    int rounds = 0;
    // The function refers to itself and to rounds by reference, so both must outlive the last
    // tween that may call it. The fifth round starts nothing more.
    std::function<void()> again = [&]
    {
        if (++rounds < 5)
            Tweens::LocalX(thing, static_cast<float>(rounds), 0)->onComplete = again;
    };
    Tweens::Call(0.1f, again);
    Step(0.1);
    EXPECT_EQ(rounds, 1);
    Steps(10);
    EXPECT_EQ(rounds, 5);

    Note(Tweens::LocalX(thing, 5, 0.04f), "");
    Tweens::LocalX(thing, 5, 5)->onStart = [&] { DestroyNow(thing.sceneObject()); };
    Steps(5);
    // The object is destroyed in the first frame, after the noted tween has made one update. Its
    // tweens leave the list without a completion.
    EXPECT_EQ(calls, "start update ");
    EXPECT_TRUE(Tweens::active()->items.empty());
}

TEST_F(TweenTest, CallbacksMayCompleteWhatCallsThem)
{
    // The four events are reached through member pointers, so one body covers them, with the tween
    // alone and as a step of a sequence.
    for (auto callback : {&Tween::onStart, &Tween::onUpdate, &Tween::onLoop, &Tween::onComplete})
        for (const bool isStep : {false, true})
        {
            Transform& thing = Thing();
            Ref<Tween> tween = Tweens::LocalX(thing, 3, 0.1f);
            int done = 0;
            tween->onComplete = [&] { ++done; };
            (tween.get()->*callback).Add([&] { tween->Complete(); });
            if (isStep)
            {
                Ref<TweenSequence> sequence = Tweens::Sequence();
                sequence->Add(tween);
                sequence->Add(Tweens::LocalY(thing, 2, 0.1f));
            }
            Steps(15);
            EXPECT_EQ(done, 1);
            EXPECT_EQ(thing.localPosition(), Vector3(3, isStep ? 2 : 0, 0));
            EXPECT_FALSE(tween->running());
        }
}

TEST_F(TweenTest, NoSequencePlaysItself)
{
    Ref<TweenSequence> first = Tweens::Sequence(), second = Tweens::Sequence(), third = Tweens::Sequence();
    first->Wait(1);
    first->Add(second);
    second->Add(third);
    // This would close the circle first, second, third, first, and the next line would make a
    // sequence its own step. Both are refused, otherwise completing first would never return.
    third->Add(first);
    third->Add(third);
    EXPECT_TRUE(third->steps().empty());
    first->Complete();
    EXPECT_FALSE(first->running());
}

TEST_F(TweenTest, DeactivatingDoesNotStopATween)
{
    Transform& thing = Thing();
    Tweens::LocalX(thing, 1, 0.1f);
    thing.sceneObject()->SetActive(false);
    Steps(10);
    EXPECT_EQ(thing.localPosition().x, 1);
}

TEST_F(TweenTest, ScriptsMakeAndSteerTweens)
{
    LuaState::Set("thing", Ref<Transform>(&Thing()));
    Lua(R"(
        local T = native.Tweens
        number, done = 0, 0
        tween = T.Number(nil, function() return number end, function(v) number = v end, 10, 1)
        tween.ease = 1
        tween.onComplete = function() done = done + 1 end
        move = T.LocalPosition(thing, native.Vector3(1, 2, 3), 1)
    )");
    // Half of the second gives 5.0, so the ease set by the number 1 is a straight line.
    Step(0.5);
    EXPECT_EQ(Lua("return number"), "5.0");
    EXPECT_EQ(Lua("return tween.running and #native.Tweens.active"), "2");
    Lua("tween:Complete() move.paused = true");
    // Completing sets number to its end of 10 and runs onComplete once, which makes 11.
    EXPECT_EQ(Lua("return number + done"), "11.0");
    EXPECT_EQ(Lua("return tween.running"), "false");
    Step(1);
    // Without the pause, move would have finished by now and there would be nothing left to kill.
    EXPECT_EQ(Lua("return move.running and native.Tweens.Kill(thing)"), "1");
    Lua("late = native.Tweens.Call(0.1, function() end)");
    LuaState::Close(); // its functions go inert, the tween itself runs on
    EXPECT_EQ(Tweens::active()->items.size(), 1u);
    Frame::Run(0.2);
    EXPECT_TRUE(Tweens::active()->items.empty());
}
