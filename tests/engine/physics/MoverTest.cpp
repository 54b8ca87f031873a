/*
 * Checks how a CharacterController moves through a scene: where Move stops, slides and climbs,
 * which flags it returns and whom it tells of a touch. The fixture makes one mover, puts it in
 * place by its transform and then drives it, either by single calls of Move or by Walk, which
 * follows the ground as a game would. Most tests compare the resting position with sums made from
 * the sizes of the boxes, allowing for the mover's radius. The last two tests walk over a large
 * mesh and inside a closed one, where small errors could add up.
 */
#include "engine/objects/Layers.h"
#include "engine/objects/Random.h"
#include "engine/objects/Register.h"
#include "engine/physics/ControllerHitHandler.h"
#include "tests/engine/physics/PhysicsFixture.h"

namespace
{
/// Writes down what the mover beside it touches.
class Feeler : public Component, public ControllerHitHandler
{
    REGISTERED(Feeler)

public:
    std::vector<ControllerColliderHit> hits;
    // Runs after the hit has been stored, so a test can act from within the notice, for instance
    // destroy the mover.
    std::function<void()> onHit;

    void OnControllerColliderHit(const ControllerColliderHit& hit) override
    {
        hits.push_back(hit);
        // Calling an empty std::function would throw, and most uses leave this one unset.
        if (onHit)
            onHit();
    }
};

REGISTER(Feeler, Component) {}

class MoverTest : public PhysicsTest
{
protected:
    void SetUp() override
    {
        PhysicsTest::SetUp();
        mover = SceneObject::Make("hero")->AddComponent<CharacterController>();
        mover->sceneObject()->setLayer(Layers::Find("Entity"));
        // The capsule is 2 high, so with its middle at 1 the position is at the feet: on a floor
        // at 20 it stands at y = 20.
        mover->setCenter({0, 1, 0});
        PutAt({0, 20, 0});
    }

    // Sets the transform directly, so nothing on the way is touched and the mover may end up
    // inside a collider.
    void PutAt(Vector3 position) { mover->transform()->setPosition(position); }
    Vector3 position() const { return mover->transform()->position(); }

    /// Step by step, each as the game makes it: ahead, and down or up to the floor under the next place.
    CollisionFlags Walk(Vector3 step, int steps)
    {
        CollisionFlags flags = CollisionFlags::None;
        for (int i = 0; i < steps; ++i)
        {
            Vector3 to = position() + step;
            RaycastHit floor;
            // The ray starts 30 above the next place, so higher ground is found as well as lower.
            // The mover's own layer is masked out, or the ray would end on its head. Where there
            // is no ground, step.y keeps its value from the step before.
            if (Physics::Raycast(to + Vector3(0, 30, 0), {0, -1, 0}, floor, INFINITY,
                                 ~Layers::Bit(mover->sceneObject()->layer())))
                step.y = floor.point.y - position().y;
            flags = mover->Move(step);
        }
        // Only the last step's flags come back; touches on the way there are lost.
        return flags;
    }

    /// A ramp that starts at x = 2 on the floor at 20 and rises by so many degrees.
    static void Ramp(float degrees)
    {
        // The ramp is 10 long measured along the slope, so 40 degrees end at about x = 9.66, y =
        // 26.43.
        float end = 2 + 10 * std::cos(glm::radians(degrees)), top = 20 + 10 * std::sin(glm::radians(degrees));
        Surface(Quad({2, 20, -9}, {2, 20, 9}, {end, top, 9}, {end, top, -9}));
    }

    CharacterController* mover = nullptr;
};

// Turns the flags into a number, so that a test can compare the whole set and notice one too many.
int Bits(CollisionFlags flags)
{
    return static_cast<int>(flags);
}
constexpr int c_sides = 1, c_above = 2, c_below = 4;
} // namespace

TEST_F(MoverTest, StopsAtAWallAndSlidesAlong)
{
    Floor(20);
    // The near face is at x = 4, so with a radius of 0.5 the mover comes to rest at 3.5.
    Box({5, 25, 0}, {2, 10, 100});
    EXPECT_FALSE(Walk({0.1f, 0, 0}, 30) & CollisionFlags::Sides);
    EXPECT_NEAR(position().x, 3, 1e-3f);
    // Of each step only the part into the wall is lost: 40 steps still bring the full 4 in z.
    EXPECT_TRUE(Walk({0.1f, 0, 0.1f}, 40) & CollisionFlags::Sides);
    EXPECT_THAT(position(), NearTo(Vector3(3.5f, 20, 4), 5e-3f));
    EXPECT_FALSE(Walk({0, 0, 0.1f}, 10) & CollisionFlags::Sides) << "along the wall nothing is in the way";
    EXPECT_THAT(position(), NearTo(Vector3(3.5f, 20, 5), 5e-3f));
    // One call of 100 must neither jump over the wall, which is 2 thick, nor lose the 3 along it.
    mover->Move({100, 0, 3});
    EXPECT_THAT(position(), NearTo(Vector3(3.5f, 20, 8), 5e-3f)) << "not through, however fast";
}

TEST_F(MoverTest, ClimbsStepsUpToTheOffset)
{
    struct
    {
        const char* what;
        float height, radius;
        bool pressed, climbs;
    } cases[] = {{"low", 0.1f, 0.5f, true, true},
                 {"as high as allowed", 0.3f, 0.5f, true, true},
                 {"a little higher", 0.36f, 0.5f, true, false},
                 {"without pressing down", 0.25f, 0.5f, false, true},
                 {"with narrow feet", 0.3f, 0.2f, true, true},
                 {"with narrow feet, too high", 0.36f, 0.2f, true, false}};
    Floor(20);
    for (const auto& one : cases)
    {
        SCOPED_TRACE(one.what);
        // The step begins at x = 2 and its top is at 20 + height.
        BoxCollider* step = Box({7, 20 + one.height / 2, 0}, {10, one.height, 20});
        mover->setRadius(one.radius);
        PutAt({0, 20, 0});
        CollisionFlags flags{};
        // Forty steps of 0.1 lead to x = 4 if nothing holds the mover up. Without pressing, Move
        // gets no height at all and has to lift the mover by itself.
        for (int i = 0; i < 40; ++i)
            flags = one.pressed ? Walk({0.1f, 0, 0}, 1) : mover->Move({0.1f, 0, 0});
        if (one.climbs)
        {
            EXPECT_NEAR(position().x, 4, 0.05f);
            EXPECT_NEAR(position().y, 20 + one.height, 0.01f);
            EXPECT_FALSE(flags & CollisionFlags::Sides);
        }
        else
        {
            EXPECT_LT(position().x, 2);
            EXPECT_NEAR(position().y, 20, 0.01f);
            EXPECT_TRUE(flags & CollisionFlags::Sides);
        }
        // The next case puts its step in the same place, so this one must be gone at once.
        DestroyNow(step->sceneObject());
    }
}

TEST_F(MoverTest, ClimbsSlopesUpToTheLimit)
{
    Floor(20);
    Ramp(40);
    Walk({0.1f, 0, 0}, 60);
    // Sixty steps of 0.1 make 6, so the climb takes nothing from the way ahead. The height is then
    // 20 + 4 * tan 40° = 23.36.
    EXPECT_NEAR(position().x, 6, 0.1f) << "at full speed";
    EXPECT_NEAR(position().y, 20 + 4 * std::tan(glm::radians(40.0f)), 0.3f);
    EXPECT_EQ(Bits(Walk({-0.1f, 0, 0}, 5)), c_below) << "a slope under the feet is no wall";

    // Below the ramp's 40 degrees, the limit makes it a wall: the mover stays at its foot on the
    // floor and reports Sides.
    mover->slopeLimit = 30;
    PutAt({0, 20, 0});
    CollisionFlags flags{};
    for (int i = 0; i < 60; ++i)
        flags = mover->Move({0.1f, 0, 0});
    EXPECT_LT(position().x, 2.1f);
    EXPECT_NEAR(position().y, 20, 0.01f);
    EXPECT_TRUE(flags & CollisionFlags::Sides);
}

TEST_F(MoverTest, AWallStopsItWhateverItsLimits)
{
    Floor(20);
    Box({5, 25, 0}, {2, 10, 100});
    // Limits that are no number, infinite or past the upright must not let it climb or pass the
    // wall. Every pair has to give the same place and the same flags.
    for (float slope : {0.0f, 90.0f, 180.0f, NAN})
        for (float step : {0.0f, 0.3f, NAN, INFINITY})
        {
            SCOPED_TRACE(testing::Message() << "slope " << slope << ", step " << step);
            mover->slopeLimit = slope;
            mover->stepOffset = step;
            PutAt({0, 20, 0});
            EXPECT_EQ(Bits(mover->Move({4, -0.1f, 2})), c_sides | c_below);
            EXPECT_THAT(position(), NearTo(Vector3(3.5f, 20, 2), 5e-3f));
        }
}

TEST_F(MoverTest, TellsWhereItTouched)
{
    Floor(20);
    // The underside is at 24, so a mover 2 high stops with its feet at 22.
    Box({0, 25, 0}, {10, 2, 10});
    EXPECT_EQ(Bits(mover->Move({0, -1, 0})), c_below);
    EXPECT_EQ(Bits(mover->Move({1, 0, 0})), 0) << "sliding along the floor touches nothing";
    EXPECT_EQ(Bits(mover->Move({1, -1, 0})), c_below);
    EXPECT_EQ(Bits(mover->Move({0, 9, 0})), c_above);
    EXPECT_NEAR(position().y, 22, 1e-3f);

    // Standing on an edge, with most of the foot beside it.
    Box({100, 20, 0}, {10, 2, 10});
    // The axis is 0.3 beside the edge at x = 105, y = 21. The round foot meets it when its centre
    // is sqrt(0.25 - 0.09) = 0.4 higher, which puts the feet at 20.9, within the 0.5 it moves
    // down. The touch is slanted, with a normal of (0.6, 0.8, 0), and must still count as below
    // and not as a side.
    PutAt({105.3f, 21.2f, 0});
    EXPECT_EQ(Bits(mover->Move({0, -0.5f, 0.1f})), c_below);
}

TEST_F(MoverTest, ScriptsMoveItToo)
{
    Floor(20);
    Box({2, 25, 0}, {2, 10, 10});
    LuaState::Set("mover", Ref<CharacterController>(mover));
    // Lua sees the flags as objects, so .value is needed before the bits can be masked. The result
    // 1 is the bit of Sides.
    EXPECT_EQ(Lua("return mover:Move(native.Vector3(3, -1, 0)).value & native.CollisionFlags.Sides.value"),
              "1");
    EXPECT_EQ(Lua("return mover.collisionFlags.value & native.CollisionFlags.Above.value"), "0");
}

TEST_F(MoverTest, NothingMovesItButACall)
{
    Floor(20);
    mover->Move({0, 3, 0});
    // The physics runs on without a call of Move, and the height must stay as it was.
    Steps(5);
    EXPECT_NEAR(position().y, 23, 1e-4f) << "nothing pulls it down";
    mover->Move({60, 0, 0});
    EXPECT_NEAR(position().y, 23, 1e-4f) << "nor to the ground";

    Box({0, 21, 0}, {2, 2, 2});
    PutAt({0.9f, 20, 0});
    Steps(5);
    EXPECT_THAT(position(), NearTo(Vector3(0.9f, 20, 0), 1e-4f)) << "what it stands in does not push";
    // The smallest real move frees it by the near face at x = 1, so its middle ends a radius
    // further, at 1.5.
    mover->Move({0, 0, 0.01f});
    EXPECT_NEAR(position().x, 1.5f, 0.01f) << "until it moves";

    PutAt({0, 30, 0});
    // A tiny step, steps that are not finite and a step while disabled must all leave the position
    // exactly as it is, which is why it is compared without tolerance.
    mover->Move({0, 0, 0.0005f});
    mover->Move({0, NAN, 0});
    mover->Move({INFINITY, 0, 0});
    mover->setEnabled(false);
    mover->Move({1, 0, 0});
    EXPECT_EQ(position(), Vector3(0, 30, 0));
}

TEST_F(MoverTest, TellsItsNeighboursOfEachColliderOnce)
{
    Floor(20);
    BoxCollider* wall = Box({2, 25, 0}, {2, 10, 100}, "wall");
    auto* feeler = mover->AddComponent<Feeler>();
    // The way presses on the floor and runs into the wall at x = 1, then goes on along both. Even
    // so each collider is told once, the floor first.
    mover->Move({1, -0.1f, 0.2f});
    ASSERT_EQ(feeler->hits.size(), 2u);
    EXPECT_EQ(feeler->hits[0].collider->name(), "floor");
    const ControllerColliderHit& hit = feeler->hits[1];
    EXPECT_EQ(hit.collider, wall);
    EXPECT_NEAR(hit.point.x, 1, 1e-3f);
    EXPECT_THAT(hit.normal, NearTo(Vector3(-1, 0, 0), 1e-3f));
    // The direction is the one before sliding: 1 / sqrt(1.05) is about 0.98, while along the wall
    // x would be gone.
    EXPECT_GT(hit.moveDirection.x, 0.9f);

    // This ends the life of the element that hit refers to, so hit must not be read from here on.
    feeler->hits.clear();
    feeler->onHit = [&] { DestroyNow(mover->sceneObject()); };
    // No check follows. It is enough that Move and the next step get through while the mover is
    // destroyed in the middle of telling.
    mover->Move({1, -0.1f, 0.2f});
    Step();
}

TEST_F(MoverTest, PassesTriggersIgnoredLayersAndWhatBelongsToIt)
{
    int entity = Layers::Find("Entity"), ignored = Layers::Find("WaterSurface");
    Box({2, 21, 0}, {1, 4, 9})->setTrigger(true);
    Box({4, 21, 0}, {1, 4, 9})->sceneObject()->setLayer(ignored);
    Layers::SetIgnored(entity, ignored, true);
    // This box overlaps the mover from the start, so if a child counted as an obstacle, it would
    // hold its own parent.
    Box({0.6f, 21, 0}, {1, 1, 1})->transform()->SetParent(mover->transform());
    EXPECT_EQ(Bits(mover->Move({6, 0, 0})), 0);
    EXPECT_NEAR(position().x, 6, 1e-4f);
    // Ends the exception, which belongs to the layers as such and not to this mover. The box on
    // that layer is already behind it.
    Layers::SetIgnored(entity, ignored, false);
    auto* other = SceneObject::Make("other")->AddComponent<CharacterController>();
    other->transform()->setPosition({10, 21, 0});
    EXPECT_EQ(Bits(mover->Move({6, 0, 0})), c_sides);
    // Two movers keep both radii apart: 10 - 0.5 - 0.5 = 9.
    EXPECT_NEAR(position().x, 9, 2e-3f);
}

TEST_F(MoverTest, WalksFarFromTheOriginOverManyTriangles)
{
    // Rolling ground at the corner of the world, 1 unit a triangle.
    auto at = [](int x, int z)
    { return Vector3(1900 + x, 50 + 2 * std::sin(x * 0.3f) + std::cos(z * 0.4f), 1900 + z); };
    std::vector<Vector3> ground;
    // Makes 60 by 60 quads whose neighbours share their corners, so the walk crosses many inner
    // edges that must not catch the foot.
    for (int x = 0; x < 60; ++x)
        for (int z = 0; z < 60; ++z)
            for (Vector3 corner : Quad(at(x, z), at(x, z + 1), at(x + 1, z + 1), at(x + 1, z)))
                ground.push_back(corner);
    Surface(ground);
    mover->setCenter({0, 1.2f, 0}); // as the game has it: its round foot hangs above the ground
    PutAt({1905, 50, 1905});
    // 400 steps make 32 in x and 40 in z, which leads to (1937, 1945) only if no step is lost.
    Walk({0.08f, 0, 0.1f}, 400);
    EXPECT_THAT(position(), NearTo(Vector3(1937, position().y, 1945), 0.1f));
    RaycastHit floor;
    // Mask 1 is layer 0 alone, so the ray can't end on the mover, which is on another layer.
    ASSERT_TRUE(Physics::Raycast(position() + Vector3(0, 30, 0), {0, -1, 0}, floor, INFINITY, 1));
    EXPECT_NEAR(position().y, floor.point.y, 0.1f);
}

TEST_F(MoverTest, NeverLeavesAClosedRoom)
{
    // Walls of one mesh around it, with a pillar, a ramp and a low beam inside.
    std::vector<Vector3> room;
    auto wall = [&](Vector3 a, Vector3 b, Vector3 c, Vector3 d)
    {
        for (Vector3 corner : Quad(a, b, c, d))
            room.push_back(corner);
    };
    wall({-5, 0, -5}, {-5, 0, 5}, {5, 0, 5}, {5, 0, -5});
    wall({-5, 6, -5}, {5, 6, -5}, {5, 6, 5}, {-5, 6, 5});
    wall({-5, 0, -5}, {-5, 6, -5}, {-5, 6, 5}, {-5, 0, 5});
    wall({5, 0, -5}, {5, 0, 5}, {5, 6, 5}, {5, 6, -5});
    wall({-5, 0, 5}, {-5, 6, 5}, {5, 6, 5}, {5, 0, 5});
    wall({-5, 0, -5}, {5, 0, -5}, {5, 6, -5}, {-5, 6, -5});
    // The ramp climbs 2.5 over a length of 4, about 32 degrees, and ends against the wall at x =
    // 5.
    wall({1, 0, -5}, {1, 0, 0}, {5, 2.5f, 0}, {5, 2.5f, -5});
    Surface(room)->transform()->setPosition({1500, 0, -700});
    Box({1498, 3, -698}, {1, 6, 1})->transform()->setEulerAngles({0, 30, 0});
    Box({1500, 2.2f, -703}, {9, 0.4f, 0.4f})->transform()->setEulerAngles({0, 10, 5});

    // A fixed seed makes the way the same on each run, so the number of a failed move can be found
    // again.
    Random::Seed(7);
    PutAt({1500, 1, -700});
    for (int i = 0; i < 20'000; ++i)
    {
        // Every tenth move may go as far as half the room in each axis, the others only 0.2, so
        // that both long sweeps and pressing into corners come up.
        float reach = i % 10 ? 0.2f : 5.0f;
        Vector3 way(Random::Range(-reach, reach), Random::Range(-reach, reach), Random::Range(-reach, reach));
        Vector3 before = position();
        mover->Move(way);
        // The middle of the capsule, seen from the room: its origin at (1500, 0, -700) is taken
        // off and 1 is added for the height. A radius of 0.5 leaves 4.5 to each side, and half a
        // height of 1 leaves y from 1 to 5; 0.01 is allowed on top.
        Vector3 center = position() + Vector3(-1500, 1, 700);
        ASSERT_TRUE(std::abs(center.x) < 4.51f && std::abs(center.z) < 4.51f && center.y > 0.99f &&
                    center.y < 5.01f)
            << "move " << i << " by " << testing::PrintToString(way) << " from "
            << testing::PrintToString(before) << " to " << testing::PrintToString(position());
    }
}
