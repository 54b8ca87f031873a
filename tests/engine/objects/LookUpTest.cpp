/*
 * Checks how components and objects are found: on one object, below and above it, and across
 * scenes. Sun derives from Star, and both offer the interface Shining, so a search may ask for a
 * class, a base, an interface or a registered name. Inactive objects are left out unless the
 * caller asks for them. Where several fit, the order of the search decides, and the tests pin that
 * order.
 */
#include "engine/objects/Register.h"
#include "tests/support/Fixture.h"

namespace
{
/// An interface that unrelated components have.
class Shining
{
public:
    // Shining is no component, so it can be searched for but not added; AddComponent throws for it
    // below.
    REGISTERED_VALUE(Shining)
    virtual ~Shining() = default;
    virtual int shine() const = 0;
};

class Star : public Component, public Shining
{
    REGISTERED(Star)

public:
    int shine() const override { return 10; }
};
class Sun : public Star
{
    REGISTERED(Sun)

public:
    int shine() const override { return 99; }
};
class Stone : public Component
{
    REGISTERED(Stone)
};

REGISTER(Shining) {}
REGISTER(Star, Component)
{
    // This makes searches for Shining find a Star, and a Sun too, which inherits it without naming
    // it again.
    c.Interface<Shining>();
}
REGISTER(Sun, Star) {}
REGISTER(Stone, Component) {}
} // namespace

class LookUpTest : public FrameTest
{
protected:
    static SceneObject* Make(const std::string& name, SceneObject* parent = nullptr)
    {
        return SceneObject::Make(name, parent ? parent->transform() : nullptr);
    }
};

TEST_F(LookUpTest, OnAnObjectTheFirstThatFitsWins)
{
    SceneObject* object = Make("a");
    object->AddComponent<Stone>();
    auto* sun = object->AddComponent<Sun>();
    auto* star = object->AddComponent<Star>();
    // The components are tried in the order they were added, and a Sun is also a Star, so the Sun
    // wins over the plain Star added after it.
    EXPECT_EQ(object->GetComponent<Star>(), sun);
    EXPECT_EQ(object->GetComponent("Star"), sun);
    EXPECT_EQ(object->GetComponent<Shining>()->shine(), 99);
    EXPECT_EQ(object->GetComponent("Shining"), sun);
    EXPECT_EQ(object->GetComponents(ClassOf<Star>()), (std::vector<Ref<Component>>{sun, star}));
    EXPECT_EQ(object->GetComponent("Planet"), nullptr);
    // An unknown name gives null in both cases, but only the attempt to add is logged.
    EXPECT_EQ(object->AddComponent("Planet"), nullptr);
    TakeLog("No class \"Planet\" to add to \"a\"");
    for (const Class* kind : {&ClassOf<SceneObject>(), &ClassOf<Shining>()})
        EXPECT_THROW(object->AddComponent(*kind), std::invalid_argument) << kind->name();
}

TEST_F(LookUpTest, BelowAndAboveWithAndWithoutInactiveOnes)
{
    // top > (off > deep), side
    SceneObject *top = Make("top"), *off = Make("off", top), *deep = Make("deep", off),
                *side = Make("side", top);
    auto* topStone = top->AddComponent<Stone>();
    auto* offStar = off->AddComponent<Star>();
    auto* deepStar = deep->AddComponent<Star>();
    auto* sideStar = side->AddComponent<Star>();
    off->SetActive(false);

    EXPECT_EQ(top->GetComponentInChildren<Stone>(), topStone);
    // Since off is inactive, its whole branch is passed over and side is the first active object
    // with a Star.
    EXPECT_EQ(top->GetComponentInChildren<Star>(), sideStar);
    // With inactive ones included the search goes down a branch before the next sibling: off,
    // deep, side.
    EXPECT_EQ(top->GetComponentInChildren<Star>(true), offStar);
    EXPECT_EQ(top->GetComponentsInChildren(ClassOf<Star>(), true),
              (std::vector<Ref<Component>>{offStar, deepStar, sideStar}));
    // The object where the search starts is no exception: deep is inactive through its parent, so
    // its own Star does not count.
    EXPECT_EQ(deep->GetComponentInChildren<Star>(), nullptr);
    EXPECT_EQ(deep->GetComponentInParent<Star>(), nullptr);
    // Only the object that has the component must be active. The search may start from an inactive
    // one, and top is active.
    EXPECT_EQ(deep->GetComponentInParent<Stone>(), topStone);
    EXPECT_EQ(deep->GetComponentInParent<Star>(true), deepStar);
    int sum = 0;
    top->ForEachInChildren<Shining>(true, [&](Shining& one) { sum += one.shine(); });
    // Three Stars of 10 each, two of them in the inactive branch.
    EXPECT_EQ(sum, 30);

    // In a template "active" goes by the flags up to its root.
    Ref<SceneObject> shelf = SceneObject::MakeTemplate("shelf");
    auto* onShelf = Make("box", shelf)->AddComponent<Star>();
    EXPECT_EQ(shelf->GetComponentInChildren<Star>(), onShelf);
    shelf->SetActive(false);
    EXPECT_EQ(shelf->GetComponentInChildren<Star>(), nullptr);
    EXPECT_FALSE(onShelf->sceneObject()->activeInHierarchy());
}

TEST_F(LookUpTest, InAllScenesTheActiveOneComesFirst)
{
    Scene* first = Scenes::active();
    SceneObject* inFirst = Make("x");
    SceneObject* kept = Make("x");
    Scenes::Persist(kept);
    Scene* second = Scenes::Create("second");
    Scenes::SetActive(second);
    SceneObject* hidden = Make("x");
    hidden->SetActive(false);
    SceneObject* inSecond = Make("x");
    for (SceneObject* object : {inFirst, kept, hidden, inSecond})
    {
        object->AddComponent<Stone>();
        object->tag = "Door";
    }
    auto stone = [](SceneObject* object) { return object->GetComponent<Stone>(); };
    // The active scene is searched first, and hidden is passed over there although it was made
    // earlier.
    EXPECT_EQ(Scenes::FindObject("x"), inSecond);
    EXPECT_EQ(Scenes::FindWithTag("Door"), inSecond);
    // The active scene comes first, then the other scene, then the object that was made
    // persistent.
    EXPECT_EQ(Scenes::FindComponents(ClassOf<Stone>()),
              (std::vector<Ref<Component>>{stone(inSecond), stone(inFirst), stone(kept)}));
    Scenes::SetActive(first);
    EXPECT_EQ(Scenes::FindComponent<Stone>(), stone(inFirst));
    Make("leaf", Make("branch", inFirst));
    // A path names an object and then its children, level by level.
    EXPECT_EQ(Scenes::FindObject("x/branch/leaf")->name(), "leaf");
}
