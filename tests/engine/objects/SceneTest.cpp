/*
 * Checks how scenes are loaded, joined, unloaded and torn down. Content stands in for a scene
 * file: it reports itself ready after a given number of looks, or fails by its name, and makes one
 * object with a Tracer. The loads only do their work in later frames, so the tests start one,
 * step, and then compare the tracers' shared log and the state of Scenes.
 */
#include "tests/engine/objects/Tracer.h"

namespace
{
/// A scene of one object, ready after some looks.
class Content : public SceneContent
{
public:
    explicit Content(std::string name, int looks = 0) : m_name(std::move(name)), m_looks(looks) {}
    bool Ready(float& progress) override
    {
        progress = 0.5f;
        // Compares before it counts down: with 2 the looks see 2, 1 and 0, so the third is the
        // first to be ready.
        return m_looks-- <= 0;
    }
    // An empty name is the failure that is reported, "broken" below the one that is thrown.
    std::string error() const override { return m_name.empty() ? "nothing in it" : ""; }
    std::vector<Ref<SceneObject>> Make(Scene&) override
    {
        if (m_name == "broken")
            throw std::runtime_error("it is broken");
        Ref<SceneObject> root = SceneObject::MakeTemplate(m_name);
        root->AddComponent<Tracer>();
        return {root};
    }

private:
    std::string m_name;
    int m_looks;
};
} // namespace

class SceneTest : public TracerTest
{
protected:
    void TearDown() override
    {
        // The handler is static and would otherwise still be called in the tests that follow.
        Scenes::onLoaded.Clear();
        TracerTest::TearDown();
    }
    /// Loads it to the end.
    static Ref<SceneOperation> Load(const std::string& name, bool additive = false, int looks = 0)
    {
        return Scenes::Load(New<Content>(name, looks), "Scenes/" + name + ".scene", additive);
    }
};

TEST_F(SceneTest, ASingleOneClosesTheOthersAndIsToldBeforeTheStart)
{
    Add("old");
    Scenes::Create("other");
    Tracer* kept = Add("kept");
    // Kept objects live in a scene of their own, which a single load does not close and count()
    // leaves out.
    Scenes::Persist(kept->sceneObject());
    Step();
    Taken();
    Scenes::onLoaded = [](Scene* scene, bool) { Tracer::s_log += scene->name() + ".loaded "; };
    Ref<SceneOperation> load = Load("new", false, 2);
    EXPECT_EQ(Taken(), ""); // nothing happens inside the call
    // Two looks that find the content not ready; the operation shows the progress that Ready
    // wrote.
    Steps(2);
    EXPECT_FALSE(load->done());
    EXPECT_FLOAT_EQ(load->progress(), 0.5f);
    Taken();
    Step();
    // The old scene has ended before the new object is created, and onLoaded comes between Enable
    // and Start. The filter drops the callbacks of every frame, so the kept object leaves no entry
    // at all.
    EXPECT_EQ(Taken({"Fixed", "Update", "Late"}),
              "old.Disable old.Destroy new.Create new.Enable new.loaded new.Start");
    EXPECT_TRUE(load->done());
    EXPECT_EQ(load->scene(), Scenes::active());
    EXPECT_EQ(Scenes::count(), 1);
    // A scene is found by its bare name as well as by its path.
    EXPECT_EQ(Scenes::Find("new"), Scenes::Find("Scenes/new.scene"));
    EXPECT_EQ(Scenes::FindObject("kept"), kept->sceneObject());
}

TEST_F(SceneTest, AnAdditiveOneJoinsAndCanBeUnloaded)
{
    Scene* first = Scenes::active();
    Ref<SceneOperation> load = Load("more", true);
    Step();
    EXPECT_EQ(Scenes::active(), first);
    EXPECT_EQ(Scenes::At(1), load->scene());
    Ref<SceneObject> object = Scenes::FindObject("more");

    // Both at once: the second of them is the last scene by then, and stays.
    Ref<SceneOperation> unload = Scenes::Unload(load->scene()), second = Scenes::Unload(first);
    EXPECT_TRUE(object);
    Step();
    EXPECT_FALSE(object);
    EXPECT_FALSE(load->scene());
    EXPECT_EQ(second->error(), "The last scene cannot be unloaded");
    EXPECT_EQ(Scenes::active(), first);
    // With one scene left the refusal is immediate, and no operation is given.
    EXPECT_FALSE(Scenes::Unload(first));
    DestroyNow(first);
    TakeLog("can be unloaded, not destroyed");
}

TEST_F(SceneTest, AFailureLeavesAllAsItWas)
{
    Add("old");
    // Three ways to fail: the content reports an error, making it throws, or the path is unknown.
    // All are single loads, so the old scene may only be closed once the new content has been
    // made.
    Ref<SceneOperation> empty = Load(""), broken = Load("broken"), missing = Scenes::Load("nowhere");
    Step();
    TakeLog("it is broken");
    EXPECT_EQ(empty->error(), "nothing in it");
    EXPECT_EQ(broken->error(), "it is broken");
    EXPECT_EQ(missing->error(), "There is no scene \"nowhere\"");
    for (const auto& failed : {empty, broken, missing})
        EXPECT_TRUE(failed->done() && !failed->scene());
    EXPECT_TRUE(Scenes::FindObject("old"));
}

TEST_F(SceneTest, ObjectsMoveWithTheirParent)
{
    Scene* first = Scenes::active();
    SceneObject *a = SceneObject::Make("a"), *below = SceneObject::Make("below", a->transform());
    // An object cannot be in another scene than its parent, so persisting the child takes the root
    // along.
    Scenes::Persist(below); // all of its tree
    EXPECT_EQ(a->scene(), Scenes::persistent());
    EXPECT_TRUE(first->rootObjects().empty());
    SceneObject* b = SceneObject::Make("b");
    // The way back: b is in the first scene, so a and all below it return there.
    a->transform()->SetParent(b->transform());
    EXPECT_EQ(below->scene(), first);
    // A child that loses its parent becomes the last root of the scene it is in.
    below->transform()->SetParent(nullptr);
    EXPECT_EQ(first->rootObjects(), (std::vector<Ref<SceneObject>>{b, below}));
    below->transform()->setSiblingIndex(0);
    EXPECT_EQ(first->rootObjects(), (std::vector<Ref<SceneObject>>{below, b}));
}

TEST_F(SceneTest, WhatIsMadeAnewWhileAllEndsComesToNothing)
{
    auto again = [](Tracer& self)
    {
        auto* next = Add("next");
        // The new object gets the same hooks, so if it were kept and destroyed in turn it would
        // make yet another, without end. The log must show only the two first tracers, and no
        // scene may be left.
        next->on = self.on;
        Scenes::Create("another");
        Scenes::active();
    };
    Add("manager")->on["Destroy"] = again;
    Tracer* kept = Add("kept");
    kept->on["Destroy"] = again;
    Scenes::Persist(kept->sceneObject());
    Taken();
    Frame::Reset();
    EXPECT_EQ(Taken(), "manager.Disable manager.Destroy kept.Disable kept.Destroy");
    EXPECT_EQ(Scenes::count(), 0);
}
