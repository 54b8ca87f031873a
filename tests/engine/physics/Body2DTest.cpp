/*
 * Drives a capsule named "runner" over, through and under other colliders and compares what is
 * told about the meetings. A Diary writes enter and exit callbacks into one shared string, and Run
 * sets the velocity, takes fixed steps and hands that string back, so each expected text covers
 * just the steps since the last one. The remaining tests cast rays, ask polygons about points, and
 * feed in values that are not finite or far too large. Transforms are moved directly in many
 * places, and the physics has to follow them.
 */
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/physics/BoxCollider2D.h"
#include "engine/physics/CapsuleCollider2D.h"
#include "engine/physics/ContactHandler2D.h"
#include "engine/physics/EdgeCollider2D.h"
#include "engine/physics/Physics2D.h"
#include "engine/physics/PlatformEffector2D.h"
#include "engine/physics/PolygonCollider2D.h"
#include "engine/physics/RigidBody2D.h"
#include "tests/support/Fixture.h"

namespace
{
// Shared by all diaries, so that the order between two of them shows as well.
std::string s_told;

/// Writes down what its colliders meet: +floor, -floor, and (+area) for triggers.
class Diary : public Component, public ContactHandler2D
{
    REGISTERED(Diary)

public:
    int stays = 0;
    std::function<void(const Contact2D&)> onEnter;

    void OnCollisionEnter2D(const Contact2D& contact) override
    {
        // The question mark stands for a contact that was told but is not solid, as an effector
        // can make it.
        s_told += Mine("+") + contact.collider->name() + (contact.enabled ? " " : "? ");
        // Comes last, because the hook may destroy the other collider and this diary's own object.
        if (onEnter)
            onEnter(contact);
    }
    void OnCollisionStay2D(const Contact2D&) override { ++stays; }
    void OnCollisionExit2D(const Contact2D& contact) override
    {
        s_told += Mine("-") + contact.collider->name() + " ";
    }
    void OnTriggerEnter2D(Collider2D& other) override { s_told += Mine("(+") + other.name() + ") "; }
    void OnTriggerExit2D(Collider2D& other) override { s_told += Mine("(-") + other.name() + ") "; }

private:
    // The runner's entries carry only the sign; others begin with their name, as in
    // "bonus(+runner) ".
    std::string Mine(std::string sign) const { return name() == "runner" ? sign : name() + sign; }
};

REGISTER(Diary, Component) {}

/// A runner as the mini-game has it, far from the origin, at 100 steps a second.
class Body2DTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        // The same length as the steps that Run takes, so each Step is one physics step.
        Clock::setFixedStep(0.01);
        s_told.clear();
        // At 2000 neighbouring floats lie about 0.0001 apart, which is why places are compared
        // with tolerances well above that.
        runner = Put<CapsuleCollider2D>({2000, 2003}, "runner");
        runner->setSize({0.6f, 1.25f});
        body = runner->AddComponent<RigidBody2D>();
        // No gravity, so a test moves the runner only by the velocities it writes.
        body->gravityScale = 0;
        body->freezeRotation = true;
        diary = runner->AddComponent<Diary>();
    }

    template <class T>
    static T* Put(Vector2 position, std::string name)
    {
        auto* collider = SceneObject::Make(std::move(name))->AddComponent<T>();
        // The depth of 5 means nothing to the physics in the plane and must survive it.
        collider->transform()->setPosition({position, 5});
        return collider;
    }
    static BoxCollider2D* Block(Vector2 position, Vector2 size, std::string name)
    {
        auto* block = Put<BoxCollider2D>(position, std::move(name));
        block->setSize(size);
        return block;
    }

    /// So many fixed steps at this velocity, written before each. Gives what was told.
    std::string Run(Vector2 velocity, int steps)
    {
        for (int i = 0; i < steps; ++i)
        {
            // Written again before each step, because meeting something changes the velocity of
            // the body.
            body->velocity = velocity;
            Step(0.01);
        }
        return std::exchange(s_told, {});
    }
    Vector2 place() const { return runner->transform()->position(); }

    CapsuleCollider2D* runner = nullptr;
    RigidBody2D* body = nullptr;
    Diary* diary = nullptr;
};
} // namespace

TEST_F(Body2DTest, EachPairOfCollidersMeetsAndPartsOnce)
{
    // Blocks joined end to end, as the level has them.
    for (int i = 0; i < 4; ++i)
        Block({2000 + 2.0f * i, 1999}, {2, 2}, "block" + std::to_string(i));
    // The feet start at 2003 - 0.625 = 2002.375 and fall 0.03 a step, so the floor at 2000 is met
    // after about 80 steps. The other 40 give the stays counted below.
    EXPECT_EQ(Run({0, -3}, 120), "+block0 ");
    EXPECT_NEAR(place().y, 2000.625f, 0.02f);
    EXPECT_GT(diary->stays, 10);
    EXPECT_EQ(runner->transform()->position().z, 5);
    // Over the seams with the slight pull that holds a runner on its floor, and off the end.
    EXPECT_EQ(Run({3, -0.3f}, 300), "+block1 -block0 +block2 -block1 +block3 -block2 -block3 ");
    EXPECT_NEAR(place().x, 2009, 0.1f);
}

TEST_F(Body2DTest, DropsThroughAnEdgeHangsBeneathItAndLeaves)
{
    auto* floor = Put<EdgeCollider2D>({2000, 2000}, "edge");
    floor->setPoints({{-3, 0}, {0, 0}, {3, 0}});
    EXPECT_EQ(Run({0, -3}, 120), "+edge ");

    runner->setTrigger(true);
    // The centre ends at 1999.28, which puts the top of the capsule at 1999.91, just beneath the
    // edge.
    float from = place().y, to = 2000 - 1.25f * 1.15f / 2;
    for (int i = 1; i <= 33; ++i)
    {
        runner->transform()->setPosition({place().x, from + (to - from) * i / 33, 5});
        // Only the transform is to move the runner here, so whatever velocity the body has is
        // taken away.
        body->velocity = {0, 0};
        Step(0.01);
    }
    // Becoming a trigger ends the solid contact and starts an overlap with the same edge, which
    // ends once the runner is wholly below it.
    EXPECT_EQ(std::exchange(s_told, {}), "-edge (+edge) (-edge) ");
    runner->setTrigger(false);
    EXPECT_EQ(Run({0, 3}, 20), "+edge ") << "solid from below too";
    EXPECT_NEAR(place().y, 2000 - 0.625f, 0.02f);
    // 150 steps go 4.5 units to the right while the edge reaches only 3, so the runner leaves it
    // and then rises freely.
    EXPECT_EQ(Run({3, 0.3f}, 150), "-edge ");
    EXPECT_GT(place().y, 2000 - 0.6f);
}

TEST_F(Body2DTest, ChangesOfShapeAndScrollingFloorsPartNobody)
{
    auto* root = SceneObject::Make("root");
    BoxCollider2D* floor = Block({2005, 1999}, {20, 2}, "floor");
    // The floor is moved through its parent, so the collider has to follow moves that are not its
    // own.
    floor->transform()->SetParent(root->transform());
    Run({0, -3}, 120);
    for (int i = 0; i < 100; ++i)
    {
        bool dashing = i / 10 % 2;
        runner->setSize(dashing ? Vector2(0.6f, 1) : Vector2(0.6f, 1.25f));
        // The feet stay where they are: half of 1 plus the offset of 0.125 is 0.625, just as half
        // of 1.25 is. So the changes every ten steps must not break the contact.
        runner->setOffset(dashing ? Vector2(0, -0.125f) : Vector2(0));
        root->transform()->Translate({-0.03f, 0, 0});
        EXPECT_EQ(Run({0, -0.3f}, 1), "") << "step " << i;
    }
    EXPECT_NEAR(place().x, 2000, 0.01f) << "a floor without friction carries nobody";
    // The floor has scrolled 3 units and now goes 14 further, so it ends at 1998 and no longer
    // reaches the runner.
    root->transform()->Translate({-14, 0, 0});
    EXPECT_EQ(Run({0, -0.3f}, 2), "-floor ");
}

TEST_F(Body2DTest, WhoStandsStillHearsNothingAndTheRestAnewAfterwards)
{
    BoxCollider2D* floor = Block({2000, 1999}, {20, 2}, "floor");
    // Its left face is at 2000.3, exactly where the runner's right side is, so the two touch from
    // the start.
    BoxCollider2D* wall = Block({2001.3f, 2000}, {2, 9}, "wall");
    EXPECT_EQ(Run({0, -3}, 120), "+wall +floor ");

    // A pause as the game makes it.
    body->simulated = false;
    runner->setTrigger(true);
    Vector2 before = place();
    EXPECT_EQ(Run({5, -5}, 20), "");
    EXPECT_EQ(place(), before);
    wall->transform()->Translate({9, 0, 0});
    body->simulated = true;
    runner->setTrigger(false);
    // The first step afterwards catches up: the wall is gone, and the floor is told as newly met
    // although no exit came before.
    EXPECT_EQ(Run({0, -0.3f}, 1), "-wall +floor ");
    EXPECT_EQ(Run({0, -0.3f}, 20), "");
    // Disabling a collider counts as parting from it.
    floor->setEnabled(false);
    EXPECT_EQ(Run({0, -0.3f}, 2), "-floor ");
}

TEST_F(Body2DTest, TriggersTellBothSidesAndEachOther)
{
    Block({2000, 1999}, {20, 2}, "floor");
    BoxCollider2D* bonus = Block({2002, 2001}, {1, 1}, "bonus");
    bonus->setTrigger(true);
    // The trigger has a diary of its own, so both sides are heard, the runner's first.
    bonus->AddComponent<Diary>();
    EXPECT_EQ(Run({0, -3}, 120), "+floor ");
    EXPECT_EQ(Run({3, 0}, 60), "(+bonus) bonus(+runner) ");
    runner->setTrigger(true);
    // The floor changes from a solid contact to an overlap, while the overlap with the bonus goes
    // on and is not told again.
    EXPECT_EQ(Run({0, 0}, 2), "-floor (+floor) ") << "two triggers still overlap";
    bonus->transform()->Translate({9, 0, 0});
    EXPECT_EQ(Run({0, 0}, 2), "(-bonus) bonus(-runner) ");
}

TEST_F(Body2DTest, AnEffectorChoosesByLayerWhatIsSolid)
{
    Block({2000, 2001}, {20, 0.5f}, "cloud")->sceneObject()->setLayer(Layers::Find("Water"));
    Block({2000, 1999}, {20, 2}, "floor")->sceneObject()->setLayer(Layers::Find("Floor"));
    runner->usedByEffector = true;
    // Only the floor's layer is in the mask. The cloud is still told, but as a contact that is not
    // solid, and the runner falls through it.
    runner->AddComponent<PlatformEffector2D>()->colliderMask = Layers::Bit(Layers::Find("Floor"));
    // No exit from the cloud: the runner comes to rest with its top at 2001.25, still within the
    // cloud, which spans 2000.75 to 2001.25.
    EXPECT_EQ(Run({0, -3}, 120), "+cloud? +floor ");
    EXPECT_NEAR(place().y, 2000.625f, 0.02f);
}

TEST_F(Body2DTest, ListenersMayEndWhatTheyMeet)
{
    Block({2000, 1999}, {20, 2}, "floor")->AddComponent<Diary>();
    // A second block in the same place, so that another meeting is due in the step in which the
    // first one destroys both parties. It must not be told any more, nor may the floor's own diary
    // speak.
    Block({2000, 1999}, {20, 2}, "other");
    diary->onEnter = [&](const Contact2D& contact)
    {
        DestroyNow(contact.collider->sceneObject());
        DestroyNow(runner->sceneObject());
    };
    for (int i = 0; i < 120; ++i)
    {
        // The hook destroys the runner in the middle of a step, so the body may only be written
        // while the runner is there.
        if (runner->sceneObject() && !runner->destroyed())
            body->velocity = {0, -3};
        Step(0.01);
        if (!s_told.empty())
            break;
    }
    EXPECT_EQ(s_told, "+floor ");
    // The steps after the destruction must run without touching what is gone.
    Steps(3);
}

TEST_F(Body2DTest, RaysFollowTheRulesOfTheRunner)
{
    Block({2005, 2000}, {2, 2}, "box")->setTrigger(true);
    Put<EdgeCollider2D>({2010, 2000}, "edge")->setPoints({{-1, 0}, {1, 0}});
    auto* capsule = Put<CapsuleCollider2D>({2015, 2000}, "capsule");
    capsule->setSize({2, 6});
    Block({2000, 1990}, {50, 1}, "deep")->sceneObject()->setLayer(Layers::Find("Floor"));
    // The mask of -1 has all bits set and so takes every layer. An empty name means that nothing
    // is hit. A ray that starts inside a shape passes it over and goes on to the deep block, whose
    // top is at 1990.5; for the capsule that holds for the whole shape, not just the part around
    // the start. The direction (0, -2) shows that its length does not matter.
    struct
    {
        const char* what;
        Vector2 from, direction;
        int mask;
        std::string name;
        Vector2 point, normal;
    } cases[] = {
        {"triggers count", {2005, 2010}, {0, -2}, -1, "box", {2005, 2001}, {0, 1}},
        {"an edge from above", {2010, 2010}, {0, -1}, -1, "edge", {2010, 2000}, {0, 1}},
        {"and from below", {2010, 1995}, {0, 1}, -1, "edge", {2010, 2000}, {0, -1}},
        {"a start inside", {2005, 2000}, {0, -1}, -1, "deep", {2005, 1990.5f}, {0, 1}},
        {"inside one part of a capsule", {2015, 2002.5f}, {0, -1}, -1, "deep", {2015, 1990.5f}, {0, 1}},
        {"a mask",
         {2005, 2010},
         {0, -1},
         Layers::Bit(Layers::Find("Floor")),
         "deep",
         {2005, 1990.5f},
         {0, 1}},
        {"nothing", {2005, 2010}, {0, 1}, -1, "", {0, 0}, {0, 0}},
        {"no direction", {2005, 2010}, {0, 0}, -1, "", {0, 0}, {0, 0}},
        {"no number", {NAN, 2010}, {0, 1}, -1, "", {0, 0}, {0, 0}},
    };
    for (const auto& one : cases)
    {
        SCOPED_TRACE(one.what);
        RaycastHit2D hit = Physics2D::Raycast(one.from, one.direction, INFINITY, one.mask);
        EXPECT_EQ(hit.collider ? hit.collider->name() : "", one.name);
        EXPECT_LT(glm::distance(hit.point, one.point), 0.002f);
        EXPECT_LT(glm::distance(hit.normal, one.normal), 0.002f);
    }
    // From 2010 to the box's top at 2001 are 9 units, so a ray of 8.9 ends just short of it.
    EXPECT_FALSE(Physics2D::Raycast({2005, 2010}, {0, -1}, 8.9f).collider);
    // No step lies between the move and the ray, so the query itself must see the new place.
    runner->transform()->setPosition({2005, 2005, 0});
    EXPECT_EQ(Physics2D::Raycast({2005, 2010}, {0, -1}).collider, runner) << "as it stands now";
    // The object still waits for its end, but rays already pass it over and reach the box below.
    Destroy(runner->sceneObject());
    EXPECT_EQ(Physics2D::Raycast({2005, 2010}, {0, -1}).collider->name(), "box");
}

TEST_F(Body2DTest, PolygonsContainPointsWithoutABody)
{
    auto* polygon = Put<PolygonCollider2D>({100, 50}, "shape");
    EXPECT_FALSE(polygon->OverlapPoint({100, 50})) << "a new one has no outline";
    // An L that leaves out its upper right quarter.
    polygon->setPoints({{0, 0}, {4, 0}, {4, 2}, {2, 2}, {2, 4}, {0, 4}});
    // Doubles the outline along x only: it now spans 100 to 108, and the part left out begins at x
    // 104 and y 52. So (107, 53) lies in the gap and (109, 51) beyond the edge.
    polygon->transform()->setLocalScale({2, 1, 1});
    EXPECT_TRUE(polygon->OverlapPoint({101, 53}));
    EXPECT_TRUE(polygon->OverlapPoint({107, 51}));
    EXPECT_FALSE(polygon->OverlapPoint({107, 53}));
    EXPECT_FALSE(polygon->OverlapPoint({109, 51}));

    // Its body is as hollow as its outline.
    polygon->transform()->setPosition({2000, 1990, 0});
    polygon->transform()->setLocalScale({1, 1, 1});
    // At x 3 of the outline the top is at 2, and at x 1 it is at 4, hence 1992 and 1994. A filled
    // hull would be hit higher up at x 3.
    EXPECT_NEAR(Physics2D::Raycast({2003, 2000}, {0, -1}).point.y, 1992, 0.01f);
    EXPECT_NEAR(Physics2D::Raycast({2001, 2000}, {0, -1}).point.y, 1994, 0.01f);
}

TEST_F(Body2DTest, NonsenseNeitherHitsNorMoves)
{
    const float inf = INFINITY;
    BoxCollider2D* floor = Block({2000, 1999}, {20, 2}, "floor");
    floor->friction = NAN;
    floor->bounciness = inf;
    // From here on, shapes without a usable area or with values that are not finite lie in the
    // runner's way. It must fall through them to the floor.
    Block({2000, 2002}, {0, 0}, "point");
    Block({2000, 2002}, {inf, 1}, "endless");
    Block({NAN, 2002}, {1, 1}, "nowhere");
    Put<EdgeCollider2D>({2000, 2002}, "short")->setPoints({{0, 0}, {0, 0}, {1e-6f, 0}});
    Put<PolygonCollider2D>({2000, 2002}, "crossed")->setPoints({{0, 0}, {NAN, 1}, {1, 0}});
    Put<PolygonCollider2D>({2050, 2002}, "twisted")
        ->setPoints({{0, 0}, {1, 1}, {1, 0}, {0, 1}, {0, 0}, {2, 2}});
    Put<CapsuleCollider2D>({2000, 2002}, "thread")->setSize({0, 2});
    EXPECT_EQ(Run({0, -3}, 120), "+floor ");
    body->gravityScale = NAN;
    body->drag = inf;
    // Neither a velocity that is not finite nor such a drag or gravity may move the body, which
    // the two checks below confirm.
    Run({NAN, -3}, 2);
    Run({0, inf}, 2);
    body->drag = -100;
    Run({0, -3}, 2);
    EXPECT_NEAR(place().x, 2000, 0.01f);
    EXPECT_NEAR(place().y, 2000.625f, 0.02f);
    // A place that is no number must not stick: after a proper one is set, ten steps at speed 1
    // move the runner by 0.1 as usual.
    runner->transform()->setPosition({0, NAN, 0});
    Run({1, 0}, 2);
    runner->transform()->setPosition({2000, 2005, 0});
    body->drag = body->gravityScale = 0;
    Run({1, 0}, 10);
    EXPECT_NEAR(place().x, 2000.1f, 0.01f);
}

TEST_F(Body2DTest, FarOutAndFarFromItsBodyAShapeDoesNoHarm)
{
    // A very short ray and one from very far out must simply find nothing.
    EXPECT_FALSE(Physics2D::Raycast({1000, 0}, {1, 0}, 0.00001f).collider);
    EXPECT_FALSE(Physics2D::Raycast({1e9f, 0}, {1, 0}, 10).collider);
    body->freezeRotation = false;
    auto* box = runner->AddComponent<BoxCollider2D>();
    auto* capsule = runner->AddComponent<CapsuleCollider2D>();
    for (const Vector2 offset : {Vector2(0, 10000), Vector2(0, 0), Vector2(1e7f, -1e7f)})
        for (const Vector2 size : {Vector2(0.137f, 403), Vector2(1e-3f, 1), Vector2(5000, 5000)})
        {
            box->setOffset(offset);
            box->setSize(size);
            capsule->setOffset(offset);
            capsule->setSize(size);
            // Switches with each of the nine combinations, so odd shapes are met both with the
            // rotation free and with it frozen.
            body->freezeRotation = !body->freezeRotation;
            // The result of these steps does not matter, only that they finish and leave a finite
            // place behind.
            Run({0, 0}, 2);
        }
    EXPECT_TRUE(IsFinite(runner->transform()->position()));
}

TEST_F(Body2DTest, BodiesFallSlowDownAndTurnByThemselves)
{
    body->gravityScale = 2;
    auto* bare = SceneObject::Make("bare")->AddComponent<RigidBody2D>();
    // One second in all, so the speed is the gravity times its scale: 9.81, and 19.62 for the
    // runner.
    for (int i = 0; i < 100; ++i)
        Step(0.01);
    EXPECT_NEAR(bare->velocity.y, -9.81f, 0.01f) << "also without a collider";
    EXPECT_NEAR(body->velocity.y, -19.62f, 0.01f);
    // The formula gives half of 19.62. If speed is added before place, the sum over 100 steps is
    // 9.91, and the tolerance leaves room for that.
    EXPECT_NEAR(place().y, 2003 - 9.81f, 0.15f);
    body->gravityScale = 0;
    // After a second an exact decay would leave 19.62 times e to the power of -5, about 0.13,
    // which is within the tolerance of 0.2.
    body->drag = 5;
    body->freezeRotation = false;
    body->angularVelocity = 90;
    for (int i = 0; i < 100; ++i)
        Step(0.01);
    EXPECT_NEAR(body->velocity.y, 0, 0.2f);
    // 90 degrees a second for one second: the drag slows the fall but not the turning.
    EXPECT_NEAR(runner->transform()->eulerAngles().z, 90, 0.5f);
}
