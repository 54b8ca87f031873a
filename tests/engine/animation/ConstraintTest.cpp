/*
 * Ties objects to others with constraints, lets a frame pass and compares where they end up in the
 * world. The cases turn on order within one frame: animation poses first, constraints follow, an
 * object that hangs on another constrained one comes after it, and what a late step bends is
 * followed once more. Offsets turn with their source, which is why sources are rotated by 90
 * degrees and offsets point along one axis.
 */
#include "engine/animation/Constraint.h"

#include "engine/animation/AnimationController.h"
#include "engine/objects/Register.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"

namespace
{
Transform* MakeAt(const char* name, Vector3 position, Transform* parent = nullptr)
{
    Transform* made = SceneObject::Make(name, parent)->transform();
    made->setLocalPosition(position);
    return made;
}

bool IsNear(Vector3 a, Vector3 b)
{
    return glm::distance(a, b) < 1e-4f;
}
} // namespace

/// Bends its object in the late step, as a head turns towards someone.
class Bender : public Component
{
    REGISTERED(Bender)

protected:
    // Writes the same angle each frame, whatever the pose was before. What hangs on the object
    // must follow this write in the same frame.
    void LateUpdate() override { transform()->setLocalEulerAngles({0, 90, 0}); }
};

REGISTER(Bender, Component) {}

class ConstraintTest : public FrameTest
{
    void SetUp() override
    {
        FrameTest::SetUp();
        Scenes::Create("Stage");
    }
};

TEST_F(ConstraintTest, AWeaponFollowsABoneOfARiderWhoFollowsHisMount)
{
    // The weapon's constraint joins first, and still runs last.
    Transform* weapon = MakeAt("Weapon", {9, 9, 9});
    Transform* rider = MakeAt("Rider", {0, 0, 0});
    Transform* hand = MakeAt("Hand", {1, 0, 0}, rider);
    Transform* saddle = MakeAt("Saddle", {0, 2, 0}, MakeAt("Mount", {10, 0, 0}));
    auto* hold = weapon->sceneObject()->AddComponent<ParentConstraint>();
    hold->AddSource({hand, 1, {0, 0, 1}, {}});
    Step();
    EXPECT_EQ(weapon->position(), Vector3(9)) << "added inactive";

    hold->active = true;
    auto* sit = rider->sceneObject()->AddComponent<ParentConstraint>();
    sit->AddSource({saddle, 1, {}, {}});
    sit->active = true;
    saddle->setLocalEulerAngles({0, 90, 0}); // +x turns to -z, +z to +x
    Step();
    EXPECT_TRUE(IsNear(rider->position(), {10, 2, 0}));
    // Turned by 90, the rider holds his hand at (10, 2, 0) + (0, 0, -1). The offset of 1 along z
    // now points to +x and gives (11, 2, -1). Had the weapon run before the rider, it would have
    // taken the hand's old place.
    EXPECT_TRUE(IsNear(weapon->position(), {11, 2, -1}));
    EXPECT_NEAR(weapon->eulerAngles().y, 90, 1e-3);

    DestroyNow(saddle->sceneObject());
    rider->setPosition({0, 5, 0});
    Step();
    EXPECT_TRUE(IsNear(rider->position(), {0, 5, 0})) << "without a source it stays";
}

TEST_F(ConstraintTest, AWeaponIsInTheAnimatedHandInTheSameFrame)
{
    Ref<Bundle> bundle =
        OpenBundle({{"swing.anim", R"({"curves": [{"path": "Arm", "property": "localEulerAngles.y",
                                        "curve": [[0, 0, 90, 90], [2, 180, 90, 90]]}]})"},
                    {"arm.controller", R"({"layers": [{"states": [{"clip": {"asset": "swing.anim"}}]}]})"},
                    {"knight.prefab", R"({
            "position": [10, 0, 0],
            "components": [{"type": "AnimationController", "fields": {"controller": {"asset": "arm"}}}],
            "children": [
                {"name": "Arm", "position": [0, 1, 0], "children": [{"name": "Hand", "position": [0, 0, 2]}]},
                {"name": "Sword", "components": [{"type": "ParentConstraint", "fields": {
                    "active": true, "sources": [{"transform": {"ref": "Arm/Hand"}}]}}]}]})"}});
    Transform* sword = Instantiate(bundle->Load<SceneObject>("knight"))->transform()->Find("Sword");
    Step(1.0 / 3); // 30 degrees
    // The curve rises by 90 degrees a second. At 30 degrees the hand, 2 in front of the arm, lies
    // at (2 * sin 30, 0, 2 * cos 30) = (1, 0, 1.73) from the arm at (10, 1, 0).
    EXPECT_TRUE(IsNear(sword->position(), {11, 1, std::sqrt(3.0f)}));
    Step(2.0 / 3);
    EXPECT_TRUE(IsNear(sword->position(), {12, 1, 0}));
    EXPECT_NEAR(sword->eulerAngles().y, 90, 1e-2);
}

TEST_F(ConstraintTest, SourcesBlendByWeightAndScaleIsTheWorlds)
{
    Transform* left = MakeAt("Left", {0, 0, 0});
    Transform* right = MakeAt("Right", {8, 0, 0});
    Transform* ball = MakeAt("Ball", {0, 0, 0}, MakeAt("Shelf", {0, 1, 0}));
    auto* between = ball->sceneObject()->AddComponent<PositionConstraint>();
    between->active = true;
    between->AddSource({left, 1, {}, {}});
    between->AddSource({right, 3, {}, {}});
    between->AddSource({right, INFINITY, {}, {}});
    auto* size = ball->sceneObject()->AddComponent<ScaleConstraint>();
    size->active = true;
    size->scaleOffset = {1, 2, 1};
    size->AddSource({left, 1, {}, {}});
    left->setLocalScale({3, 3, 3});
    ball->parent()->setLocalScale({2, 2, 2});
    Step();
    // The weighted mean is (1 * 0 + 3 * 8) / 4 = 6. The infinite weight is left out; counted in,
    // it would make the sum NaN. The shelf's height and scale do not shift the result.
    EXPECT_TRUE(IsNear(ball->position(), {6, 0, 0}));
    // Three times the offset {1, 2, 1}, measured in the world: the shelf's own scale of 2 is made
    // up for.
    EXPECT_TRUE(IsNear(ball->lossyScale(), {3, 6, 3}));
    // From the back, so that the indices before it stay valid. One source is left then, and index
    // 1 is out of range.
    between->RemoveSource(2);
    between->RemoveSource(1);
    EXPECT_THROW(between->RemoveSource(1), std::out_of_range);
    Step();
    EXPECT_TRUE(IsNear(ball->position(), {0, 0, 0}));
}

TEST_F(ConstraintTest, WhatHangsOnAHeadFollowsItWhenItIsBentLate)
{
    Transform* head = MakeAt("Head", {0, 2, 0});
    Transform* brow = MakeAt("Brow", {0, 0, 1}, head);
    Transform* hat = MakeAt("Hat", {0, 0, 0});
    Transform* feather = MakeAt("Feather", {0, 0, 0});
    Transform* other = MakeAt("Other", {0, 0, 0});
    auto tie = [](Transform* object, Transform* to)
    {
        auto* constraint = object->sceneObject()->AddComponent<ParentConstraint>();
        constraint->AddSource({to, 1, {0, 0, 1}, {}});
        constraint->active = true;
    };
    // Tied before the hat it depends on, so the order of joining is the reverse of the order
    // needed.
    tie(feather, hat);
    tie(hat, brow);
    tie(other, MakeAt("Post", {5, 0, 0}));
    head->sceneObject()->AddComponent<Bender>();
    Step();
    head->setLocalEulerAngles({0, 0, 0}); // as the next pose would have it
    Step();
    // Bent by 90, the brow is at (1, 2, 0), and the hat one further along +x. The feather adds
    // another one, while the post is not bent and its offset stays on z.
    EXPECT_TRUE(IsNear(hat->position(), {2, 2, 0}));
    EXPECT_TRUE(IsNear(feather->position(), {3, 2, 0})) << "and what hangs on that";
    EXPECT_TRUE(IsNear(other->position(), {5, 0, 1}));
}
