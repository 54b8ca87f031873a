/*
 * Builds jumps from a start, corner points and an end, then checks the curve through C++ and Lua
 * and the link that a step sets up on the same object. Groups are tested by pointing several jumps
 * at one of them and comparing its step with how many jumps remain. Names and links are read after
 * a step, because they are not expected before it.
 */
#include "client/scene/jumps/AutoJumpGroup.h"
#include "client/scene/jumps/AutoJumpLinks.h"
#include "engine/physics/OffMeshLink.h"
#include "tests/engine/physics/PhysicsFixture.h"

namespace
{
class AutoJumpTest : public PhysicsTest
{
protected:
    static Ref<Transform> Place(Vector3 at)
    {
        Transform* place = SceneObject::Make("place")->transform();
        place->setPosition(at);
        return place;
    }
};
} // namespace

TEST_F(AutoJumpTest, AJumpFollowsItsCurve)
{
    auto* jump = Box({0, 0, 0}, {1, 1, 1})->AddComponent<AutoJumpLinks>();
    jump->start = Place({0, 0, 0});
    jump->corners = {Place({5, 4, 0})};
    jump->end = Place({10, 0, 0});
    LuaState::Set("jump", Ref<AutoJumpLinks>(jump));
    // With one corner the curve is quadratic: halfway, 0.25 * start + 0.5 * corner + 0.25 * end
    // gives x 2.5 + 2.5 = 5 and y 0.5 * 4 = 2.
    EXPECT_TRUE(NearlyEqual(jump->BezierTime(0.5f, 1), {5, 2, 0}));
    // A time past the end stays at the end point instead of running on along the curve.
    EXPECT_EQ(jump->BezierTime(2, 1), Vector3(10, 0, 0));
    EXPECT_EQ(jump->BezierTime(0.5f, 0), jump->BezierTime(0.5f, 1));
    EXPECT_EQ(Lua("local x, y, z = jump:BezierTimeLua(0.5, 1) return x .. ' ' .. y .. ' ' .. z"),
              "5.0 2.0 0.0");
    EXPECT_EQ(Lua("return #jump:GetPosList()"), "15");
    // A list of corners with a count gives one point more than the count, both ends included; a
    // number first gives a single point.
    EXPECT_EQ(Lua("return #jump:Bezier(jump:GetCorners(), 12)"), "13");
    EXPECT_EQ(Lua("return jump:Bezier(0.5, jump:GetCorners()).y"), "2.0");
    // An empty corner list yields an empty list, so its length adds 0 to the 2.0.
    EXPECT_EQ(Lua("return jump:BezierTime(0.5, 1, nil).y + #jump:Bezier({}, 3)"), "2.0");

    Step();
    auto* link = jump->GetComponent<OffMeshLink>();
    ASSERT_TRUE(link);
    EXPECT_EQ(link->endTransform(), jump->end);
    EXPECT_FALSE(link->biDirectional());
    EXPECT_EQ(jump->tag(), "SkipGate");
    EXPECT_TRUE(jump->GetComponent<BoxCollider>()->isTrigger());
}

TEST_F(AutoJumpTest, AGroupCountsItsJumps)
{
    auto* group = SceneObject::Make("row")->AddComponent<AutoJumpGroup>();
    auto* other = SceneObject::Make("row")->AddComponent<AutoJumpGroup>();
    std::vector<Ref<AutoJumpLinks>> jumps;
    for (int i = 0; i < 3; ++i)
        jumps.emplace_back(Box({0, 0, 0}, {1, 1, 1})->AddComponent<AutoJumpLinks>())->group = group;
    Step();
    // Both objects are called "row", so the group names have to come from a running number.
    EXPECT_EQ(group->groupName + other->groupName, "group_1group_2");
    group->jumpstep = 2;
    EXPECT_FALSE(group->jumpFinish());
    EXPECT_TRUE(other->jumpFinish());
    // Three jumps against a step of 2 were unfinished; with one destroyed, two remain and the same
    // step suffices.
    DestroyNow(jumps[0]->sceneObject());
    EXPECT_TRUE(group->jumpFinish());
}
