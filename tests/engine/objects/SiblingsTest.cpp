/*
 * Makes, destroys and moves siblings at random and compares their order with a plain vector that
 * gets the same changes. It runs twice: on the children of an object, and on the roots of the
 * active scene.
 */
#include "engine/objects/Random.h"
#include "engine/objects/Scene.h"
#include "tests/support/Fixture.h"

/// Children of an object, and the roots of a scene, keep their order whatever is done to them.
class SiblingsTest : public FrameTest, public testing::WithParamInterface<bool>
{
protected:
    // Null selects the roots: objects are then made without a parent, and Now() reads the scene
    // instead.
    Transform* parent = GetParam() ? SceneObject::Make("parent")->transform() : nullptr;

    std::vector<Transform*> Now() const
    {
        if (parent)
            return {parent->children().begin(), parent->children().end()};
        std::vector<Transform*> roots;
        for (const Ref<SceneObject>& root : Scenes::active()->rootObjects())
            roots.push_back(root->transform());
        return roots;
    }
};

TEST_P(SiblingsTest, OrderFollowsEveryMove)
{
    // A fixed seed makes a failing step come up again in the next run.
    Random::Seed(3);
    std::vector<Transform*> expected = Now();
    auto any = [&](int more) { return Random::Range(0, static_cast<int>(expected.size()) + more); };
    for (int i = 0; i < 3000; ++i)
    {
        // Kinds 3 and 4 add, 0 removes, 1 and 2 move. The first 2000 steps add two for each one
        // removed, so the list grows by about 400; the last 1000 add only when fewer than three
        // are left, and it shrinks again.
        int kind = Random::Range(0, i < 2000 ? 5 : 3);
        if (expected.size() < 3 || kind >= 3)
            expected.push_back(SceneObject::Make("child", parent)->transform());
        else if (kind == 0)
        {
            int index = any(0);
            DestroyNow(expected[index]->sceneObject());
            expected.erase(expected.begin() + index);
        }
        else
        {
            // Mostly to the ends, as lists and screens do.
            int from = any(0),
                to = kind == 1 ? any(0) : Random::Range(0, 2) * static_cast<int>(expected.size() - 1);
            Transform* moved = expected[from];
            moved->setSiblingIndex(to);
            // The target index counts places after the child has been taken out, so erasing has to
            // come before inserting.
            expected.erase(expected.begin() + from);
            expected.insert(expected.begin() + to, moved);
            ASSERT_EQ(moved->siblingIndex(), to);
        }
        // Stops at the first difference, as each later step would build on a wrong order.
        ASSERT_EQ(Now(), expected) << "step " << i;
    }
}

INSTANTIATE_TEST_SUITE_P(, SiblingsTest, testing::Bool());
