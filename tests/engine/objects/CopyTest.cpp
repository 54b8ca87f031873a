/*
 * Checks what Instantiate copies and where its references lead. Holder registers fields for the
 * different ways a component can hold a reference: directly, weakly, in containers, in values, in
 * records and behind a property. The fixture builds root with the child inside, plus outside as a
 * separate object; a copy of root must point to its own counterpart of inside but still to the
 * same outside. Further tests cover content against runtime state, objects made at runtime,
 * placement, scenes, and templates that instantiate each other.
 */
#include "engine/objects/Event.h"
#include "engine/objects/MadeAtRuntime.h"
#include "engine/objects/Register.h"
#include "tests/support/Fixture.h"

namespace
{
// Note refers to Holder and Holder to Note, so one of them has to be declared ahead.
class Holder;

// A plain value without identity of its own; the reference in it must be followed even inside a
// vector.
struct Pair
{
    Ref<SceneObject> first;
    int second = 0;
    REGISTERED_VALUE(Pair)
};

/// A record that content makes inside its component.
class Note : public Counted
{
    REGISTERED(Note)

public:
    std::string text;
    Ref<SceneObject> about;
    Weak<Holder> owner;
};

class Holder : public Component
{
    REGISTERED(Holder)

public:
    int number = 1;
    int runtime = 0;
    Ref<SceneObject> object;
    Weak<Component> back;
    std::vector<Ref<SceneObject>> list;
    std::map<std::string, Ref<SceneObject>> map;
    std::vector<Pair> pairs;
    // Two fields for one record, to see whether a copy keeps them equal or makes two records of
    // it.
    Ref<Note> note, sameNote;
    Ref<Shared<std::vector<Ref<SceneObject>>>> shared = New<Shared<std::vector<Ref<SceneObject>>>>();
    Ref<Event<>> onClick = New<Event<>>();
    Action<> onDone;
    int clicks = 0;
    const std::vector<Ref<SceneObject>>& friends() const { return m_friends; }
    void setFriends(const std::vector<Ref<SceneObject>>& friends) { m_friends = friends; }
    void Click(int times) { clicks += times; }

private:
    // Not registered itself, so a copy reaches it through the friends property and its setter.
    std::vector<Ref<SceneObject>> m_friends;
};

/// Shows its template as soon as it wakes up.
class Shower : public Component
{
    REGISTERED(Shower)

public:
    Ref<SceneObject> shown;

protected:
    void OnEnable() override { Instantiate(shown); }
};

REGISTER(Shower, Component)
{
    c.Field<&Shower::shown>("shown");
}

REGISTER(Pair)
{
    c.Field<&Pair::first>("first");
    c.Field<&Pair::second>("second");
}

REGISTER(Note, Counted)
{
    c.Field<&Note::text>("text");
    c.Field<&Note::about>("about");
    c.Field<&Note::owner>("owner");
}

REGISTER(Holder, Component)
{
    c.Field<&Holder::number>("number");
    // These marks leave the field out of content, so a copy starts with the default 0 whatever the
    // source holds.
    c.Field<&Holder::runtime>("runtime", Marks::ReadWrite);
    c.Field<&Holder::object>("object");
    c.Field<&Holder::back>("back");
    c.Field<&Holder::list>("list");
    c.Field<&Holder::map>("map");
    c.Field<&Holder::pairs>("pairs");
    c.Field<&Holder::note>("note");
    c.Field<&Holder::sameNote>("sameNote");
    c.Field<&Holder::shared>("shared");
    c.Field<&Holder::onClick>("onClick");
    // Registered like the others, but listeners added in code are not content and the copy's list
    // starts empty.
    c.Field<&Holder::onDone>("onDone");
    // Marks::All makes the property part of content, so its value is read with the getter and
    // given to the copy with the setter.
    c.Property<&Holder::friends, &Holder::setFriends>("friends", Marks::All);
    c.Operation<&Holder::Click>("Click");
}
} // namespace

class CopyTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        root = SceneObject::Make("root");
        inside = SceneObject::Make("inside", root->transform());
        outside = SceneObject::Make("outside");
        holder = root->AddComponent<Holder>();
    }
    // Keeps the newest copy in the member copy, which copiedInside reads. Call it before
    // copiedInside; a second call makes that one look at the newer tree.
    Holder* Copy()
    {
        copy = Instantiate(root);
        return copy->GetComponent<Holder>();
    }
    // Relies on inside being the first child of root that gets copied.
    SceneObject* copiedInside() { return copy->transform()->GetChild(0)->sceneObject(); }

    SceneObject *root, *inside, *outside, *copy;
    Holder* holder;
};

TEST_F(CopyTest, ReferencesInsideTheTreeFollowWhereverTheyStand)
{
    holder->object = inside;
    holder->back = holder;
    // One list mixes the three cases: outside stays as it is, inside becomes the copied child, and
    // root becomes the copy itself.
    holder->list = {outside, inside, root};
    holder->map = {{"in", inside}, {"out", outside}};
    holder->pairs = {{inside, 3}};
    holder->shared->items = {inside};
    holder->setFriends({inside, outside});

    Holder* made = Copy();
    EXPECT_EQ(made->object, copiedInside());
    EXPECT_EQ(made->back.get(), made);
    EXPECT_EQ(made->list, (std::vector<Ref<SceneObject>>{outside, copiedInside(), copy}));
    EXPECT_EQ(made->map["in"], copiedInside());
    EXPECT_EQ(made->map["out"], outside);
    EXPECT_EQ(made->pairs[0].first, copiedInside());
    EXPECT_EQ(made->pairs[0].second, 3);
    EXPECT_EQ(made->shared->items[0], copiedInside());
    EXPECT_EQ(made->friends()[0], copiedInside());

    // The original has kept its own.
    EXPECT_EQ(holder->shared->items[0], inside);
    EXPECT_EQ(holder->friends()[0], inside);
}

TEST_F(CopyTest, RecordsAreTheCopysOwn)
{
    // One record stands in both fields. It must be copied once, so that the two fields of the copy
    // are equal to each other and different from the original's.
    holder->note = holder->sameNote = New<Note>();
    holder->note->text = "remember";
    holder->note->about = inside;
    holder->note->owner = holder;
    Holder* made = Copy();
    EXPECT_NE(made->note, holder->note);
    EXPECT_EQ(made->note, made->sameNote);
    EXPECT_EQ(made->note->text, "remember");
    EXPECT_EQ(made->note->about, copiedInside());
    EXPECT_EQ(made->note->owner.get(), made);
}

TEST_F(CopyTest, OnlyContentIsCopied)
{
    int heard = 0;
    // 7 differs from both defaults, 1 and 0, so a copied value can be told from one that was left
    // alone.
    holder->number = holder->runtime = 7;
    holder->onDone = [&] { ++heard; };
    holder->onClick->AddListener([&] { ++heard; });
    // The target lies in the copied tree, so the listener is redirected: invoking the copy's event
    // adds 2 clicks to the copy and none to the original.
    holder->onClick->contentListeners = {{holder, "Click", "", 2}};
    Holder* made = Copy();
    EXPECT_EQ(made->number, 7);
    EXPECT_EQ(made->runtime, 0);
    EXPECT_TRUE(made->onDone.empty());

    made->onClick->Invoke();
    EXPECT_EQ(heard, 0);
    EXPECT_EQ(made->clicks, 2);
    EXPECT_EQ(holder->clicks, 0);

    holder->onClick = nullptr;
    // A null is copied too. It replaces the event that the copy's Holder made for itself on
    // construction.
    EXPECT_FALSE(Copy()->onClick);
}

TEST_F(CopyTest, ACopyOfAComponentIsItsCounterpart)
{
    auto* second = root->AddComponent<Holder>();
    second->number = 2;
    Destroy(holder);
    Component* made = Instantiate(second);
    // The returned component must be the counterpart of second, with number 2, and not of the
    // other Holder, which has the default 1. The whole object is copied along with it.
    EXPECT_EQ(static_cast<Holder*>(made)->number, 2);
    EXPECT_EQ(made->name(), "root(Clone)");
    EXPECT_EQ(made->sceneObject()->components().size(), 2u);
}

TEST_F(CopyTest, LeavesOutWhatComponentsHaveMade)
{
    SceneObject* made = SceneObject::Make("made", root->transform());
    SceneObject* below = SceneObject::Make("below", made->transform());
    // The mark applies to the whole branch: below has no mark of its own but is left out together
    // with made.
    made->AddComponent<MadeAtRuntime>();
    holder->object = below;
    holder->back = made->transform();
    holder->list = {made, inside};
    Holder* copied = Copy();
    EXPECT_EQ(copy->transform()->childCount(), 1);
    EXPECT_FALSE(copied->object) << "not the original's";
    EXPECT_FALSE(copied->back);
    // An entry that points to something left out becomes null and keeps its place, so the other
    // entries do not move.
    EXPECT_EQ(copied->list, (std::vector<Ref<SceneObject>>{nullptr, copiedInside()}));
    // Asked for by itself, it is copied like any other.
    EXPECT_EQ(Instantiate(Instantiate(made, root->transform()))->transform()->childCount(), 1);
    // The inner copy of made now stands under root and is not left out, so the new tree has two
    // children: inside and that copy.
    Copy();
    EXPECT_EQ(copy->transform()->childCount(), 2);
}

TEST_F(CopyTest, PlacementUnderAParent)
{
    SceneObject* parent = SceneObject::Make("parent");
    parent->transform()->setPosition({10, 0, 0});
    parent->transform()->setLocalScale({2, 2, 2});
    root->transform()->setPosition({1, 2, 3});
    // Without further arguments the local position is kept, which puts the copy at 10 + 2 * 1 = 12
    // along x in the world.
    EXPECT_EQ(Instantiate(root, parent->transform())->transform()->localPosition(), Vector3(1, 2, 3));
    // With true the place in the world is kept instead: the local scale has to become 0.5 to
    // cancel the parent's 2, and the local x becomes (1 - 10) / 2 = -4.5.
    Transform* kept = Instantiate(root, parent->transform(), true)->transform();
    EXPECT_TRUE(NearlyEqual(kept->position(), {1, 2, 3}));
    EXPECT_TRUE(NearlyEqual(kept->lossyScale(), {1, 1, 1}));
    Transform* placed = Instantiate(root, {4, 5, 6}, c_identity, parent->transform())->transform();
    // A position given explicitly is meant in the world, even with a parent. The child has no
    // offset of its own, so it lands on the same point.
    EXPECT_TRUE(NearlyEqual(placed->position(), {4, 5, 6}));
    EXPECT_TRUE(NearlyEqual(placed->GetChild(0)->position(), {4, 5, 6}));
}

TEST_F(CopyTest, GoesToTheActiveScene)
{
    // Takes root out of the active scene, so the test can tell whether a copy follows its source
    // or goes to the active scene.
    Scenes::Persist(root);
    root->SetActive(false);
    SceneObject* made = Instantiate(root);
    EXPECT_EQ(made->scene(), Scenes::active());
    EXPECT_FALSE(made->activeSelf());
    // The cast selects the SceneObject overload, since a bare nullptr has no type to choose by.
    EXPECT_THROW(Instantiate(static_cast<SceneObject*>(nullptr)), std::invalid_argument);
}

TEST_F(CopyTest, TemplatesThatShowEachOtherComeToAnEnd)
{
    const Ref<SceneObject> one = SceneObject::MakeTemplate("one"), other = SceneObject::MakeTemplate("other");
    one->AddComponent<Shower>()->shown = other;
    other->AddComponent<Shower>()->shown = one;
    // Waking the copy of one instantiates other, whose copy instantiates one again, and so on. The
    // chain must be cut with a logged error, while the outermost call still returns its copy.
    EXPECT_TRUE(Instantiate(one));
    TakeLog("is copied by its own copies without end");
}
