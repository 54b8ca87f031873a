/*
 * Checks what happens in which order within a frame. Components log their callbacks through
 * Tracer, Step runs a frame, and Taken hands over the log and empties it, so a test calls it first
 * when earlier entries must not count. The later tests compare fixed steps with game time, follow
 * work and messages from another thread into the next frames, let log handlers fail, and look at
 * what is left when drawing begins.
 */
#include "engine/io/Threads.h"
#include "engine/objects/Messages.h"
#include "engine/objects/Register.h"
#include "tests/engine/objects/Tracer.h"

namespace
{
/// Steps after the others.
class Late : public Tracer
{
    REGISTERED(Late)
};
REGISTER(Late, Tracer)
{
    // By the log expected below, this puts the camera last in Late only; its Fixed and Update keep
    // the order of creation.
    c.ExecutionOrder(100);
}

class Mailbox : public Component
{
    REGISTERED(Mailbox)

public:
    std::string letters;
    void Deliver(const std::string& letter) { letters += letter; }
    void Knock() { letters += "!"; }
};
REGISTER(Mailbox, Component)
{
    c.Operation<&Mailbox::Deliver>("Deliver");
    c.Operation<&Mailbox::Knock>("Knock");
}
} // namespace

class FrameOrderTest : public TracerTest
{
};

TEST_F(FrameOrderTest, ComponentsStepInOrderOfCreation)
{
    Tracer* b = Add("b");
    SceneObject::Make("camera")->AddComponent<Late>();
    b->setEnabled(false);
    Add("c");
    Step();
    // Being switched off for a frame does not cost b its place: it still steps before camera and
    // c.
    b->setEnabled(true);
    Step();
    Add("d");
    Taken();
    Step();
    EXPECT_EQ(Taken(),
              "d.Start b.Fixed camera.Fixed c.Fixed d.Fixed b.Update camera.Update c.Update d.Update "
              "b.Late c.Late d.Late camera.Late");
}

TEST_F(FrameOrderTest, WhatAStartAddsStartsInTheSameFrame)
{
    Add("a")->on["Start"] = [](Tracer&) { Add("b"); };
    Step();
    EXPECT_EQ(Taken({"Create", "Enable", "Fixed", "Late"}), "a.Start b.Start a.Update b.Update");
    Scenes::FindObject("a")->GetComponent<Tracer>()->on["Update"] = [](Tracer& self)
    {
        // Without this, the next frame's Update would add another c.
        self.on.clear();
        Add("c");
    };
    Step();
    // Added during Update, c is created and enabled at once, but its Start and first Update wait
    // for the next frame.
    EXPECT_EQ(Taken({"Fixed", "Late"}), "a.Update c.Create c.Enable b.Update");
    Step();
    EXPECT_EQ(Taken({"Fixed", "Late"}), "c.Start a.Update b.Update c.Update");
}

TEST_F(FrameOrderTest, FixedStepsKeepUpWithGameTime)
{
    Tracer* a = Add("a");
    double seen = 0;
    a->on["Fixed"] = [&](Tracer&) { seen = Clock::deltaTime(); };
    struct Case
    {
        double frame, scale;
        int frames, steps;
    };
    // Steps are game time divided by 0.02: three frames of 0.1 make 0.3 / 0.02 = 15, ten of 0.02
    // at half speed make 5, and a scale of 0 makes none.
    for (auto [frame, scale, frames, steps] :
         {Case{0.02, 1, 50, 50}, {0.01, 1, 100, 50}, {0.1, 1, 3, 15}, {0.02, 0.5, 10, 5}, {0.02, 0, 5, 0}})
    {
        Taken();
        Clock::setTimeScale(scale);
        Steps(frames, frame);
        std::string log = Taken({"Start", "Create", "Enable", "Update", "Late"});
        // With the other callbacks filtered out, each capital F is one Fixed.
        EXPECT_EQ(std::count(log.begin(), log.end(), 'F'), steps) << frame << " at " << scale;
        EXPECT_DOUBLE_EQ(seen, 0.02);
    }
}

TEST_F(FrameOrderTest, OtherThreadsPostWorkAndMessages)
{
    auto* box = SceneObject::Make("box")->AddComponent<Mailbox>();
    SceneObject::Make("box")->AddComponent<Mailbox>(); // only the first of the name gets any
    Threads::Run(
        []
        {
            Messages::Send("box", "Deliver", "a");
            // The posted work runs in the next frame, but the message it sends then is delivered a
            // frame later, so "c" is missing from the first result.
            MainThread::Post([] { Messages::Send("box", "Deliver", "c"); });
            MainThread::Post([] { throw std::runtime_error("bad news"); });
            Messages::Send("box", "Deliver", "b");
            Messages::Send("box", "Knock", "");
            Messages::Send("box", "Dance", "");
            Messages::Send("nobody", "Deliver", "");
        })
        .Wait();
    EXPECT_EQ(box->letters, "");
    Step();
    EXPECT_EQ(box->letters, "ab!");
    TakeLog("bad news");
    TakeLog("Message Dance: no component of \"box\" has it");
    TakeLog("Message Deliver: there is no active object \"nobody\"");
    Step();
    EXPECT_EQ(box->letters, "ab!c");
}

TEST_F(FrameOrderTest, AHandlerOfTheLogMayWriteAndFail)
{
    std::string heard;
    auto hear = [&](const std::string& line, const std::string&, Log::Level)
    {
        // Each of the two handlers hears "a" once. Their own lines and errors must not come back
        // to them, or this would never end.
        heard += line;
        Log::Info("heard " + line);
        throw std::runtime_error("bad ear");
    };
    Log::onLine.Add(hear);
    Log::onLine.Add(hear);
    Log::Info("a");
    Threads::Run([] { Log::Info("from elsewhere"); }).Wait();
    // The handlers refer to a local string, so they must go before the test returns.
    Log::onLine.Clear();
    EXPECT_EQ(heard, "aa");
    TakeLog("bad ear");
    TakeLog("bad ear");
    TakeLog("from elsewhere");
}

TEST_F(FrameOrderTest, WhatTheFrameHasDestroyedIsNotDrawn)
{
    static Ref<Tracer> s_a;
    static int s_drawn = 0;
    // A step cannot be removed, so it is added once even if the test repeats, and it uses only
    // statics because it outlives the test.
    [[maybe_unused]] static const bool c_added =
        (Frame::Add(Phase::Render, [] { s_drawn += s_a ? 1 : 0; }), true);
    for (const char* callback : {"Start", "Update", "Late"})
    {
        s_a = Add("a");
        s_a->on[callback] = [](Tracer& self) { Destroy(self.sceneObject()); };
        Step();
        EXPECT_EQ(s_drawn, 0) << callback;
    }
}
