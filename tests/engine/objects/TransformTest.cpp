/*
 * Checks that transforms agree with their parents after every kind of change: writes, new parents,
 * new order, replacement by another class, and lookup by path. Two small components count the
 * moves they are told of, and Follower also reads its child from within the callback. Most tests
 * need no frame step, because the results must be right as soon as the call returns.
 */
#include "engine/objects/Register.h"
#include "tests/support/Fixture.h"

namespace
{
/// Another kind of transform, as the interface has one.
class Sheet : public Transform
{
    REGISTERED(Sheet)

public:
    int moves = 0;

protected:
    void OnMoved() override { ++moves; }
};

/// Remembers where it saw its child when it moved.
class Follower : public Component
{
    REGISTERED(Follower)

public:
    Vector3 seen{0};
    int moves = 0;

protected:
    void OnMoved() override
    {
        ++moves;
        // Needs a child to exist before the first move, or GetChild would throw.
        seen = transform()->GetChild(0)->position();
    }
};

REGISTER(Sheet, Transform) {}
REGISTER(Follower, Component) {}
} // namespace

class TransformTest : public FrameTest
{
protected:
    static Transform* Make(const std::string& name, Transform* parent = nullptr)
    {
        return SceneObject::Make(name, parent)->transform();
    }
};

TEST_F(TransformTest, AWriteIsVisibleAtOnceToAllBelow)
{
    Transform *root = Make("root"), *arm = Make("arm", root), *hand = Make("hand", arm);
    arm->setLocalPosition({0, 0, 1});
    hand->setLocalPosition({0, 0, 1});
    EXPECT_TRUE(NearlyEqual(hand->position(), {0, 0, 2}));
    // A quarter turn about y takes +z to +x, so the hand at (0, 0, 2) comes to (2, 0, 0); the
    // scale of 3 then makes that 6.
    root->setLocalEulerAngles({0, 90, 0});
    EXPECT_TRUE(NearlyEqual(hand->position(), {2, 0, 0}));
    root->setLocalScale({3, 3, 3});
    EXPECT_TRUE(NearlyEqual(hand->position(), {6, 0, 0}));
    hand->setPosition({0, 0, -3});
    EXPECT_TRUE(NearlyEqual(hand->position(), {0, 0, -3}));
    // The same steps backwards: 6 divided by 3 is 2 along x, and turning back gives 2 along z.
    EXPECT_TRUE(NearlyEqual(root->InverseTransformPoint({6, 0, 0}), {0, 0, 2}));
    EXPECT_TRUE(NearlyEqual(hand->forward(), {1, 0, 0}));
}

TEST_F(TransformTest, WhoHearsOfAMoveSeesTheNewPlaces)
{
    Transform *root = Make("root"), *child = Make("child", root);
    auto* follower = root->AddComponent<Follower>();
    child->setLocalPosition({0, 1, 0});
    // Reads the place before the move, so that a value remembered from here would show up as a
    // wrong one in the callback.
    child->position();
    root->setPosition({5, 0, 0});
    EXPECT_EQ(follower->seen, Vector3(5, 1, 0));
    root->setPosition({6, 0, 0});
    root->setPosition({7, 0, 0});
    root->SetParent(Make("other"), false);
    // Three writes and the new parent make four; two moves in a row are not merged into one.
    EXPECT_EQ(follower->moves, 4);
}

TEST_F(TransformTest, AnotherKindTakesItsPlace)
{
    Transform *parent = Make("parent"), *old = Make("a", parent), *child = Make("child", old);
    Make("b", parent);
    old->setPosition({1, 2, 3});
    child->position();
    Ref<Transform> reference(old);
    int id = old->id();
    // The new transform takes over identity, place and children, and references to the old one now
    // lead to it. The plain pointer is not used after this line.
    auto* sheet = old->sceneObject()->AddComponent<Sheet>();
    EXPECT_EQ(reference, sheet);
    EXPECT_EQ(sheet->id(), id);
    EXPECT_EQ(sheet->sceneObject()->transform(), sheet);
    EXPECT_EQ(sheet->siblingIndex(), 0);
    EXPECT_EQ(child->parent(), sheet);
    // Adding the same kind again gives the one that is there instead of replacing it.
    EXPECT_EQ(sheet->sceneObject()->AddComponent<Sheet>(), sheet);
    EXPECT_EQ(sheet->sceneObject()->components().size(), 1u);

    sheet->setPosition({9, 9, 9});
    EXPECT_EQ(child->position(), Vector3(9, 9, 9));
    // Only the write above counts; taking the old one's place is not told as a move.
    EXPECT_EQ(sheet->moves, 1);
    Step();
    EXPECT_EQ(reference, sheet);

    SceneObject* copy = Instantiate(parent->sceneObject());
    // The copy must be made with the replaced class, not with a plain Transform.
    EXPECT_EQ(copy->transform()->GetChild(0)->classRecord().name(), "Sheet");
}

TEST_F(TransformTest, ReparentingKeepsTheWorldOrTheLocalPlace)
{
    Transform *a = Make("a"), *b = Make("b"), *child = Make("child", a);
    // Both parents are scaled evenly, so the child's world scale can be kept exactly: 2 times (1,
    // 2, 3) is (2, 4, 6), which under b is a local (0.5, 1, 1.5). Uneven scales under a rotation
    // would shear it.
    a->SetLocal({1, 0, 0}, FromEuler(0, 90, 0), {2, 2, 2});
    b->SetLocal({0, 5, 0}, FromEuler(0, 0, 30), {4, 4, 4});
    child->SetLocal({0, 0, 1}, FromEuler(10, 20, 30), {1, 2, 3});
    Vector3 position = child->position(), scale = child->lossyScale();
    Quaternion rotation = child->rotation();
    child->SetParent(b);
    EXPECT_TRUE(NearlyEqual(child->position(), position));
    EXPECT_LT(Angle(child->rotation(), rotation), 0.1f);
    EXPECT_TRUE(glm::all(glm::epsilonEqual(child->lossyScale(), scale, 1e-4f)));
    Vector3 local = child->localPosition();
    // With false the local values stay and the world place changes instead.
    child->SetParent(a, false);
    EXPECT_EQ(child->localPosition(), local);
}

TEST_F(TransformTest, AScaleOfZeroNeverGivesInfinity)
{
    Transform *hidden = Make("hidden"), *child = Make("child");
    hidden->setLocalScale(c_zero);
    child->setPosition({1, 2, 3});
    // Keeping the world place would mean dividing by a scale of zero. The local values become zero
    // instead, so the old place is lost, but everything stays finite after leaving the parent too.
    child->SetParent(hidden);
    EXPECT_EQ(child->localScale(), c_zero);
    EXPECT_EQ(child->localPosition(), c_zero);
    EXPECT_EQ(hidden->InverseTransformPoint({1, 1, 1}), c_zero);
    child->SetParent(nullptr);
    EXPECT_TRUE(IsFinite(child->localScale()));
}

TEST_F(TransformTest, SiblingsMoveByTakingOutAndPuttingIn)
{
    Transform* parent = Make("parent");
    for (const char* name : {"a", "b", "c", "d", "e"})
        Make(name, parent);
    auto order = [&]
    {
        std::string names;
        for (Transform* child : parent->children())
            names += child->name();
        return names;
    };
    struct Move
    {
        const char* name;
        int index;
        const char* after;
    };
    // Each row starts from the order the one before it left. 99 is cut down to the last place. For
    // b to 3: taking it out of "abdec" leaves "adec", and putting it in at 3 gives "adebc".
    for (auto [name, index, after] :
         {Move{"c", 99, "abdec"}, {"b", 3, "adebc"}, {"a", 2, "deabc"}, {"d", 3, "eabdc"}, {"e", 2, "abedc"}})
    {
        parent->Find(name)->setSiblingIndex(index);
        EXPECT_EQ(order(), after);
    }
    parent->SetAsFirstSibling();
    EXPECT_EQ(parent->siblingIndex(), 0);
}

TEST_F(TransformTest, PathsFindChildren)
{
    Transform* root = Make("root");
    Transform* layout = Make("Horizontal Layout", root);
    Transform* list = Make("List", layout);
    Transform* odd = Make("a/b", layout);
    // Inactive children are found as well.
    list->sceneObject()->SetActive(false);
    // An empty path gives the transform itself. Only whole names of direct children match at each
    // level, yet a name that contains a slash is still found.
    const std::pair<const char*, Transform*> cases[] = {{"", root},
                                                        {"Horizontal Layout", layout},
                                                        {"Horizontal Layout/List", list},
                                                        {"Horizontal Layout/a/b", odd},
                                                        {"List", nullptr},
                                                        {"Horizontal", nullptr}};
    for (auto [path, found] : cases)
        EXPECT_EQ(root->Find(path), found) << path;
    // The object goes later in the frame, but the search must pass over it from now on.
    Destroy(list->sceneObject());
    EXPECT_EQ(root->Find("Horizontal Layout/List"), nullptr);
}

TEST_F(TransformTest, RefusesToStandBelowItself)
{
    Transform *root = Make("root"), *child = Make("child", root);
    // Refused with a message and without an exception, leaving the parents as they were.
    root->SetParent(child);
    TakeLog("Cannot set the parent of \"root\"");
    EXPECT_EQ(root->parent(), nullptr);
    EXPECT_THROW(root->GetChild(1), std::out_of_range);

    // A chain without end would take the program's stack with it.
    for (int i = 1; i < 1000; ++i)
        child = Make("child", child);
    EXPECT_THROW(Make("one more")->SetParent(child), std::length_error);
}
