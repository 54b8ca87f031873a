/*
 * Checks when components and objects begin and end. Tracer logs each callback and can run a
 * handler inside it, so the tests switch, add and destroy things from the middle of a callback and
 * compare the log afterwards. Destroy only marks, and the end comes with a later Step, while
 * DestroyNow acts at once. The last tests follow objects into templates and out again, where no
 * callbacks run and references decide how long a root lives.
 */
#include "engine/objects/ActiveOverride.h"
#include "tests/engine/objects/Tracer.h"

class LifetimeTest : public TracerTest
{
};

TEST_F(LifetimeTest, ANewComponentStartsBeforeItsOtherStepsAndEndsOnce)
{
    Tracer* a = Add("a");
    // Create and Enable come while the component is being added; Start waits for the frame.
    EXPECT_EQ(Taken(), "a.Create a.Enable");
    Step();
    EXPECT_EQ(Taken(), "a.Start a.Fixed a.Update a.Late");
    a->setEnabled(false);
    Step();
    a->setEnabled(true);
    Step();
    // The frame spent disabled logs nothing, and enabling again brings no second Start.
    EXPECT_EQ(Taken(), "a.Disable a.Enable a.Fixed a.Update a.Late");
    Destroy(a);
    Step();
    Step();
    // A marked component still takes part in the whole frame and ends after Late. The second Step
    // shows that the end comes once.
    EXPECT_EQ(Taken(), "a.Fixed a.Update a.Late a.Disable a.Destroy");
}

TEST_F(LifetimeTest, AnActivatedTreeIsCreatedBeforeAnyOfItIsEnabled)
{
    SceneObject* root = SceneObject::Make("root");
    root->SetActive(false);
    Add("a", root->transform());
    Tracer* b = Add("b", root->transform());
    b->setEnabled(false);
    Add("c", b->transform());
    EXPECT_EQ(Taken(), "");
    root->SetActive(true);
    // The whole tree is created, parents before children, before the first Enable. The disabled b
    // is created but not enabled, while c below it is, because b's object itself is active.
    EXPECT_EQ(Taken(), "a.Create b.Create c.Create a.Enable c.Enable");
    root->SetActive(false);
    EXPECT_EQ(Taken(), "a.Disable c.Disable");
    // One that never was created gets no end either.
    SceneObject* hidden = SceneObject::Make("hidden");
    hidden->SetActive(false);
    Add("d", hidden->transform());
    // Its object was never active, so d had no Create and gets neither Disable nor Destroy.
    DestroyNow(hidden);
    EXPECT_EQ(Taken(), "");
}

TEST_F(LifetimeTest, AHeldObjectIsAfterwardsWhatItWasToldMeanwhile)
{
    const Ref<SceneObject> object = Add("a")->sceneObject();
    Taken();
    for (const bool isActive : {true, false})
    {
        ActivationHold first, second;
        // Adding the same object to one hold twice counts once: a single Release of first is
        // enough to give up its share.
        for (ActivationHold* hold : {&first, &first, &second})
            hold->Add(*object);
        EXPECT_EQ(Taken(), "a.Disable");
        object->SetActive(isActive);
        first.Release();
        // The object stays off while second holds it, even if SetActive(true) was called
        // meanwhile; the wish takes effect with the last release.
        EXPECT_FALSE(object->activeSelf());
        second.Release();
        EXPECT_EQ(object->activeInHierarchy(), isActive);
        EXPECT_EQ(Taken(), isActive ? "a.Enable" : "");
    }
    // This hold outlives its object: it goes at the end of the test, after DestroyNow, and must
    // cope with that.
    ActivationHold last;
    last.Add(*object);
    DestroyNow(object);
}

TEST_F(LifetimeTest, WhatACallbackAddsBeginsAtOnceAndAlone)
{
    SceneObject* root = SceneObject::Make("root");
    root->SetActive(false);
    Add("a", root->transform())->on["Create"] = [](Tracer& self)
    {
        self.on.clear();
        // The label is set after the new component has had its Create and Enable, so both are
        // logged under "a".
        self.AddComponent<Tracer>()->label = "new";
        Add("below", self.transform());
    };
    Add("b", root->transform());
    root->SetActive(true);
    // What the callback adds is created and enabled before b's Create, in the middle of the
    // activation. The Enable of the first component still waits until the whole tree is created.
    EXPECT_EQ(Taken(), "a.Create a.Create a.Enable below.Create below.Enable b.Create a.Enable b.Enable");
}

TEST_F(LifetimeTest, CallbacksMaySwitchTheirOwnObject)
{
    Tracer* a = Add("a");
    Step();
    Taken();
    a->on["Update"] = [](Tracer& self)
    {
        self.sceneObject()->SetActive(false);
        self.sceneObject()->SetActive(true);
    };
    a->on["Enable"] = [](Tracer& self) { self.setEnabled(false); };
    Step();
    // Switching the object off and on gives Disable and Enable, and the Enable handler then
    // disables the component, which gives the second Disable. No Late follows in this frame.
    EXPECT_EQ(Taken({"Fixed"}), "a.Update a.Disable a.Enable a.Disable");
    EXPECT_FALSE(a->isActiveAndEnabled());
    Step();
    EXPECT_EQ(Taken(), "");
}

TEST_F(LifetimeTest, AnObjectMayEndItselfFromAnyCallback)
{
    for (std::string step : {"Create", "Enable", "Start", "Fixed", "Update", "Late", "Disable", "Destroy"})
    {
        Taken();
        Ref<SceneObject> object = SceneObject::Make("a");
        // Off while the handler is installed, so that even Create, which comes with the
        // activation, finds it.
        object->SetActive(false);
        object->AddComponent<Tracer>()->on[step] = [&, text = std::string("still here")](Tracer& self)
        {
            // The references read as none at once, but the component and its handler keep their
            // memory, as the code is still running in them. Switching it on or off afterwards has
            // no effect, and giving it components, children or a parent throws.
            DestroyNow(self.sceneObject());
            EXPECT_FALSE(object);
            EXPECT_EQ(text, "still here") << step; // the memory stays until the end of the frame
            self.sceneObject()->SetActive(false);
            self.sceneObject()->SetActive(true);
            self.setEnabled(true);
            EXPECT_THROW(self.AddComponent<Tracer>(), std::logic_error);
            EXPECT_THROW(SceneObject::Make("too late", self.transform()), std::logic_error);
            EXPECT_THROW(self.transform()->SetParent(SceneObject::Make("b")->transform()), std::logic_error);
        };
        object->SetActive(true);
        Step();
        // The handlers for Disable and Destroy have not run yet at this point. Switching off
        // brings the first, and the reset, which closes the scenes, brings the second.
        if (object)
            object->SetActive(false);
        Frame::Reset();
        std::string log = Taken();
        // The first and the last match are the same, so there is no second Destroy; the next check
        // rules out that there is none at all.
        EXPECT_EQ(log.find("a.Destroy"), log.rfind("a.Destroy")) << step << ": " << log;
        EXPECT_NE(log.find("a.Destroy"), std::string::npos) << step << ": " << log;
    }
}

TEST_F(LifetimeTest, ParentsEndFirstAndAChildTakenAwayLivesOn)
{
    Tracer* parent = Add("parent");
    Tracer* saved = Add("saved", parent->transform());
    Add("lost", parent->transform());
    Taken();
    parent->on["Destroy"] = [&](Tracer&) { saved->transform()->SetParent(nullptr); };
    Destroy(parent->sceneObject());
    Step();
    // The parent ends before its children, so its Destroy handler can still move saved to the top
    // level. Only lost, which stayed below, ends with it.
    EXPECT_EQ(Taken({"Fixed", "Update", "Late", "Start"}),
              "parent.Disable parent.Destroy saved.Parent lost.Disable lost.Destroy");
    Step();
    EXPECT_EQ(Taken(), "saved.Fixed saved.Update saved.Late");
}

TEST_F(LifetimeTest, AMarkedObjectWorksButIsNotFound)
{
    Tracer* a = Add("a");
    Tracer* below = Add("below", a->transform());
    SceneObject* object = a->sceneObject();
    Destroy(below->sceneObject());
    Destroy(a);
    EXPECT_EQ(object->GetComponent<Tracer>(), nullptr);
    EXPECT_EQ(object->GetComponentInChildren<Tracer>(), nullptr);
    // A marked child keeps its place among its siblings until it has ended.
    EXPECT_EQ(below->transform()->siblingIndex(), 0);
    EXPECT_EQ(below->sceneObject()->GetComponentInChildren<Tracer>(), below); // it still knows itself
    Tracer* next = object->AddComponent<Tracer>();
    EXPECT_EQ(object->GetComponent<Tracer>(), next);
    Ref<Tracer> ended(a);
    Taken();
    Step();
    EXPECT_FALSE(ended);
    // The transform and the component added after the marking remain.
    EXPECT_EQ(object->components().size(), 2u);
}

TEST_F(LifetimeTest, AComponentThatIsEndingEndsWithItsObject)
{
    Tracer* a = Add("a");
    Step();
    Taken();
    Destroy(a);
    DestroyNow(a->sceneObject());
    Steps(2);
    // The component was already marked when its object ended, yet it ends only once, and the
    // frames after that add nothing.
    EXPECT_EQ(Taken(), "a.Disable a.Destroy");
}

TEST_F(LifetimeTest, AnEndWithADelayCountsGameTime)
{
    Clock::setTimeScale(2);
    Ref<Tracer> a = Add("a");
    Destroy(a->sceneObject(), 0.2f);
    int frames = 0;
    for (; a && frames < 20; ++frames)
    {
        // Unlike an object marked without a delay, one that is still waiting can be found.
        EXPECT_EQ(Scenes::FindObject("a"), a->sceneObject());
        Step(0.02);
    }
    // At double speed a frame of 0.02 is 0.04 of game time, so 0.2 is used up after five frames.
    // The limit of 20 keeps the loop from running for ever.
    EXPECT_EQ(frames, 5);
}

TEST_F(LifetimeTest, ATransformCannotEndAlone)
{
    SceneObject* object = SceneObject::Make("a");
    Destroy(object->transform());
    TakeLog("The transform of \"a\" goes with its object only");
    Step();
    EXPECT_EQ(object->GetComponent<Transform>(), object->transform());
}

TEST_F(LifetimeTest, AnErrorEndsItsCallbackAlone)
{
    Tracer* a = Add("a");
    Add("b");
    Step();
    Taken();
    a->on["Update"] = [](Tracer&) { throw std::runtime_error("out of paint"); };
    for (int frame = 0; frame < 2; ++frame)
    {
        Step();
        TakeLog("out of paint");
        // The error costs a neither its Late nor its next Update, and b is not touched.
        EXPECT_EQ(Taken({"Fixed"}), "a.Update b.Update a.Late b.Late");
    }
    Steps(500, 0.02); // ten seconds: one in each frame would bury all else
    int told = 0;
    for (; !log().empty(); ++told)
        TakeLog("out of paint");
    // That is about five or six reports a second instead of 500 in all, so an error that goes on
    // stays visible without filling the log.
    EXPECT_THAT(told, testing::AllOf(testing::Ge(50), testing::Le(60)));
}

TEST_F(LifetimeTest, AnObjectInATemplateGetsNoCallbackAnyMore)
{
    Ref<SceneObject> shelf = SceneObject::MakeTemplate("shelf");
    Ref<SceneObject> object = Add("a")->sceneObject();
    Taken();
    object->transform()->SetParent(shelf->transform());
    EXPECT_EQ(Taken(), "a.Disable");
    EXPECT_TRUE(object->isTemplate());
    Step();
    EXPECT_EQ(Taken(), "");
    // Taken out again it belongs to its scene, and the template may go.
    object->transform()->SetParent(SceneObject::Make("place")->transform());
    shelf = nullptr;
    // Leaving the template enables the component and reports the new parent; entering it reported
    // only the Disable.
    EXPECT_EQ(Taken(), "a.Enable a.Parent");
    Step();
    // Start comes only now, since the frame spent in the template did not count as its first.
    EXPECT_EQ(Taken(), "a.Start a.Fixed a.Update a.Late");
}

TEST_F(LifetimeTest, ATemplatesRootBelongsToWhoRefersToIt)
{
    Ref<SceneObject> root = SceneObject::MakeTemplate("root");
    Ref<SceneObject> kept = SceneObject::Make("kept", root->transform());
    Ref<SceneObject> lost = SceneObject::Make("lost", root->transform());
    // Taken from its parent, kept does not move to a scene but becomes the root of a template of
    // its own, which its reference keeps alive.
    kept->transform()->SetParent(nullptr);
    root = nullptr;
    EXPECT_TRUE(kept);
    EXPECT_TRUE(kept->isTemplate());
    // A reference to a child does not keep it: lost ends with the root above it.
    EXPECT_FALSE(lost);

    // Placed in a scene, it lives on without any reference.
    SceneObject* parent = SceneObject::Make("parent");
    kept->transform()->SetParent(parent->transform());
    kept = nullptr;
    EXPECT_EQ(parent->transform()->childCount(), 1);
    EXPECT_EQ(parent->transform()->GetChild(0)->name(), "kept");
}
