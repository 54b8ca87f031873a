/*
 * Checks what ray, sphere and box casts report against boxes, capsules and meshes: how far, at
 * which point, with which normal and in which order. Most tests place colliders through helpers of
 * the fixture and then shrink a cast to one number, the distance or -1, so that a miss and a touch
 * at distance 0 stay apart. Tests that need the point, the normal or the collider call Physics
 * themselves. Colliders are changed in the middle of some tests and cast at again without a
 * physics step between, so a cast has to see the present state of transforms, sizes and layers.
 */
#include "engine/assets/AssetKinds.h"
#include "engine/objects/Layers.h"
#include "tests/engine/physics/PhysicsFixture.h"
#include "tests/support/Bundles.h"

#include <limits>

namespace
{
constexpr Vector3 c_down{0, -1, 0};
const float c_nan = std::numeric_limits<float>::quiet_NaN();

class CastTest : public PhysicsTest
{
protected:
    /// The distance, or -1 without a hit.
    static float RayWay(Vector3 from, Vector3 direction, float length = INFINITY, int mask = -1)
    {
        RaycastHit hit;
        // The distance is read only after a hit. No real distance is negative, so -1 can't be
        // mistaken for a touch at 0.
        return Physics::Raycast(from, direction, hit, length, mask) ? hit.distance : -1;
    }
    static float SphereWay(Vector3 from, Vector3 direction, float radius = 0.5f, float length = INFINITY)
    {
        RaycastHit hit;
        return Physics::SphereCast(from, radius, direction, hit, length) ? hit.distance : -1;
    }
    // The same half extent serves all three axes, so 0.5 is a unit cube. The reach is fixed at 40,
    // which keeps casts from x = 0 short of a box whose side is at 95.
    static float BoxWay(Vector3 from, Vector3 direction, float half = 0.5f)
    {
        RaycastHit hit;
        return Physics::BoxCast(from, Vector3(half), direction, hit, c_identity, 40) ? hit.distance : -1;
    }
};
} // namespace

TEST_F(CastTest, FindsThePointThatIsTouched)
{
    Box({10, 0, 0}, {2, 2, 2});
    auto* capsule = SceneObject::Make("capsule")->AddComponent<CapsuleCollider>();
    capsule->transform()->setPosition({0, 0, 10});
    Floor(-5);

    // A radius of 0 picks the raycast. The first direction is 3 long while the distance is 9, so
    // distances count in world units and not in multiples of the direction. At the box's edge the
    // ball of radius 1 comes down 0.6 beside it, so its centre stops sqrt(1 - 0.36) = 0.8 above
    // the edge at y = 1: from 6 to 1.8 is 4.2, and the normal is (-0.6, 0.8, 0).
    struct
    {
        const char* what;
        float radius;
        Vector3 from, direction;
        float distance;
        Vector3 point, normal;
    } cases[] = {
        {"a box", 0, {0, 0, 0}, {3, 0, 0}, 9, {9, 0, 0}, {-1, 0, 0}},
        {"a capsule's side", 0, {0, 0.4f, 0}, {0, 0, 1}, 9.5f, {0, 0.4f, 9.5f}, {0, 0, -1}},
        {"a capsule's end", 0, {0, 8, 10}, c_down, 7, {0, 1, 10}, {0, 1, 0}},
        {"a mesh", 0, {3, 0, 0}, c_down, 5, {3, -5, 0}, {0, 1, 0}},
        {"a sphere and a box", 1, {0, 0, 0}, {1, 0, 0}, 8, {9, 0, 0}, {-1, 0, 0}},
        {"a sphere and a box's edge", 1, {8.4f, 6, 0}, c_down, 4.2f, {9, 1, 0}, {-0.6f, 0.8f, 0}},
        {"a sphere and a capsule", 1, {0, 0, 0}, {0, 0, 1}, 8.5f, {0, 0, 9.5f}, {0, 0, -1}},
        {"a sphere and a mesh", 1, {3, 0, 0}, c_down, 4, {3, -5, 0}, {0, 1, 0}},
        {"a sphere and a mesh far below", 1, {3, 995, 0}, c_down, 999, {3, -5, 0}, {0, 1, 0}},
    };
    for (const auto& one : cases)
    {
        SCOPED_TRACE(one.what);
        RaycastHit hit;
        ASSERT_TRUE(one.radius > 0 ? Physics::SphereCast(one.from, one.radius, one.direction, hit)
                                   : Physics::Raycast(one.from, one.direction, hit));
        EXPECT_NEAR(hit.distance, one.distance, 0.002f);
        EXPECT_THAT(hit.point, NearTo(one.point, 0.01f));
        EXPECT_THAT(hit.normal, NearTo(one.normal, 0.01f));
    }
    // The cube spans x from 8.2 to 9.2 and so catches the box, which begins at 9, with one side
    // only. Its bottom falls from 5.5 to 1.
    EXPECT_NEAR(BoxWay({8.7f, 6, 0}, c_down), 4.5f, 0.002f);
    EXPECT_NEAR(BoxWay({3, 0, 0}, c_down), 4.5f, 0.002f);
}

TEST_F(CastTest, RaysLeaveOutWhatTheyStartIn)
{
    // The top is at 12. A start exactly on it counts as inside, while 0.01 above it the box is
    // hit.
    Box({0, 10, 0}, {4, 4, 4});
    EXPECT_EQ(RayWay({0, 10, 0}, c_down), -1) << "inside";
    EXPECT_EQ(RayWay({0, 12, 0}, c_down), -1) << "on top";
    EXPECT_NEAR(RayWay({0, 12.01f, 0}, c_down), 0.01f, 0.0001f);
}

TEST_F(CastTest, AFloorOnWhichARayStartsIsInNobodysWay)
{
    // A floor that ends at a wall, in one mesh as the world has it.
    std::vector<Vector3> world = Quad({-50, 20, -50}, {-50, 20, 50}, {5, 20, 50}, {5, 20, -50});
    std::vector<Vector3> wall = Quad({5, 20, -50}, {5, 20, 50}, {5, 30, 50}, {5, 30, -50});
    // With both quads in one collider, leaving out the whole collider a ray starts on would lose
    // the wall too.
    world.insert(world.end(), wall.begin(), wall.end());
    Surface(world);

    // The feet stand exactly on the floor, a hair above it and a hair below it, as rounding may
    // leave them.
    for (float offset : {0.0f, 0.0001f, -0.0001f})
    {
        SCOPED_TRACE(offset);
        Vector3 feet(0, 20 + offset, 1);
        EXPECT_NEAR(RayWay(feet, {1, 0, 0}), 5, 0.001f) << "the wall ahead";
        // The way to the wall is 5 * sqrt(1 + 0.04) = 5.099, as the ray also climbs.
        EXPECT_NEAR(RayWay(feet, {1, 0.2f, 0}), 5.099f, 0.001f);
        // Over its length of 1 the ray sinks by 0.0001, as much as the highest start lies above
        // the floor. It runs away from the wall, so only the floor could stop it.
        EXPECT_EQ(RayWay(feet, {-1, -0.0001f, 0}, 1), -1) << "the floor itself";
        EXPECT_NEAR(RayWay(feet, c_down), 0, 0.001f) << "straight down it is found";
    }
    // Triangles are hit from their front alone, and this one faces up.
    EXPECT_EQ(RayWay({0, 19, 0}, {0, 1, 0}), -1) << "from below it is open";
}

TEST_F(CastTest, ShapesHitAtOnceWhatTheyPressAgainst)
{
    Floor(20);
    Box({100, 19, 0}, {10, 2, 10});
    // At x = 0 there is only the mesh below, at 100 also a box whose top is at 20 as well, so both
    // kinds of collider must give the same answers.
    for (float x : {0.0f, 100.0f})
        for (float depth : {0.0f, 0.0002f, 0.2f, 0.5f, 0.5005f})
        {
            SCOPED_TRACE(testing::Message() << "at " << x << ", deep " << depth);
            // The lowest point lies at 20 - depth: 0 just touches, and 0.5005 puts the centre
            // below the surface.
            Vector3 from(x, 20.5f - depth, 0);
            EXPECT_EQ(SphereWay(from, c_down), 0);
            EXPECT_EQ(SphereWay(from, {0, 1, 0}), -1);
            EXPECT_EQ(BoxWay(from, c_down), 0);
            EXPECT_EQ(BoxWay(from, {0, 1, 0}), -1);
            if (depth >= 0.5f && x > 0)
                continue; // the centre is inside: see below
            // Moving along a surface is no hit, even when the shape is sunk into it. The length of
            // 40 ends the cast from x = 0 before the side of the box at 95.
            EXPECT_EQ(SphereWay(from, {1, 0, 0}, 0.5f, 40), -1);
            EXPECT_EQ(BoxWay(from, {1, 0, 0}), -1);
            // Over 40 units this slant changes the height by less than 0.0005, so a direction that
            // is level but for rounding must not turn into a hit.
            EXPECT_EQ(SphereWay(from, {1, 1e-5f, 0.3f}, 0.5f, 40), -1);
            EXPECT_EQ(SphereWay(from, {1, -1e-5f, 0.3f}, 0.5f, 40), -1);
        }

    RaycastHit hit;
    // The centre is 0.2 below the top of the box. The point reported is then the centre itself,
    // and going sideways is a hit too, as the short way out is up.
    for (Vector3 direction : {c_down, Vector3(1, 0, 0)})
    {
        ASSERT_TRUE(Physics::SphereCast({100, 19.8f, 1}, 0.5f, direction, hit));
        EXPECT_EQ(hit.distance, 0);
        EXPECT_THAT(hit.point, NearTo(Vector3(100, 19.8f, 1), 1e-5f));
    }
}

TEST_F(CastTest, ABallLeavesWhatItIsInByTheShortestWay)
{
    auto* capsule = SceneObject::Make("capsule")->AddComponent<CapsuleCollider>(); // 2 high, half as wide
    capsule->transform()->setPosition({0, 50, 0});
    // Turned by 90 degrees it lies along x, from -1 to 1, with a radius of 0.5 around y = 50.
    capsule->transform()->setEulerAngles({0, 0, 90});
    Box({100, 50, 0}, {4, 2, 4});
    // Each start has one nearest surface, and out points to it. At (100.2, 50.4, 1) the top is 0.6
    // away, the side in z 1 and the one in x 1.8, so out is up.
    struct
    {
        Vector3 from, out;
    } cases[] = {{{0.3f, 50.2f, 0}, {0, 1, 0}},
                 {{0, 50, -0.1f}, {0, 0, -1}},
                 {{0.9f, 50, 0}, {1, 0, 0}},
                 {{100.2f, 50.4f, 1}, {0, 1, 0}},
                 {{98.2f, 50, 0}, {-1, 0, 0}}};
    // The answer hangs on where the centre is and not on the radius: 0.1 is a small ball inside, 3
    // one that is thicker than the capsule.
    for (const auto& [from, out] : cases)
        for (const float radius : {0.1f, 3.0f})
        {
            SCOPED_TRACE(testing::Message() << from.x << " " << radius);
            EXPECT_EQ(SphereWay(from, out, radius, 5), -1);
            EXPECT_EQ(SphereWay(from, -out, radius, 5), 0);
        }
    // On the axis every way square to it is equally short, so no single nearest side can decide.
    EXPECT_EQ(SphereWay({0, 50, 0}, {1, 0, 0}, 0.3f, 5), 0) << "from its middle, along it";
    EXPECT_EQ(SphereWay({0, 50, 0}, {1, 1, 0.2f}, 0.3f, 5), -1) << "from its middle, aslant";
}

TEST_F(CastTest, TheNearestComeFirstAndFillTheRoom)
{
    // They are made out of order, so the order of creation can't pass for the order by distance.
    for (int x : {7, 3, 9, 5, 1})
        Box({x, 0, 0}, {1, 1, 1}, "box" + std::to_string(x));
    auto names = [](std::span<const RaycastHit> hits)
    {
        std::string text;
        for (const RaycastHit& hit : hits)
            text += hit.collider->name() + " ";
        return text;
    };
    EXPECT_EQ(names(Physics::RaycastAll({-1, 0, 0}, {1, 0, 0})), "box1 box3 box5 box7 box9 ");
    // The ball touches box5, whose face is at 4.5, after 4.5 - 0.3 + 1 = 5.2, just within 5.3. The
    // next one would need 7.2.
    EXPECT_EQ(names(Physics::SphereCastAll({-1, 0, 0}, 0.3f, {1, 0, 0}, 5.3f)), "box1 box3 box5 ");
    EXPECT_EQ(names(Physics::BoxCastAll({10, 0, 0}, Vector3(0.2f), {-1, 0, 0})), "box9 box7 box5 box3 box1 ");
    std::array<RaycastHit, 3> room;
    // Five boxes lie on the way but there is room for three, which must be the nearest and not
    // just any three.
    ASSERT_EQ(Physics::RaycastInto(room, {-1, 0, 0}, {1, 0, 0}), 3);
    EXPECT_EQ(names(room), "box1 box3 box5 ");
    for (int x = 10; x < 60; ++x)
        Box({x, 0, 0}, {0.5f, 1, 1});
    EXPECT_EQ(Physics::RaycastAll({-1, 0, 0}, {1, 0, 0}).size(), 55u);
}

TEST_F(CastTest, EverythingIsSeenAsItStandsNow)
{
    SceneObject* parent = SceneObject::Make("parent");
    BoxCollider* box = Box({0, 0, 0}, {2, 2, 2});
    box->transform()->SetParent(parent->transform());
    // A miss gives 100 - (-1) = 101, which is what the checks below expect whenever the box can't
    // be hit.
    auto top = [] { return 100 - RayWay({0, 100, 0}, c_down); };
    EXPECT_NEAR(top(), 1, 1e-4f);

    parent->transform()->setPosition({0, 5, 0});
    EXPECT_NEAR(top(), 6, 1e-4f);
    EXPECT_TRUE(box->bounds().Contains({1, 6, 1})) << "the faces count";
    EXPECT_FALSE(box->bounds().Contains({1, 6.01f, 1}));
    parent->transform()->setLocalScale({1, 2, 1});
    EXPECT_NEAR(top(), 7, 1e-4f);
    // The size is multiplied by the parent's scale: 4 * 2 / 2 = 4 above the middle at 5.
    box->setSize({2, 4, 2});
    EXPECT_NEAR(top(), 9, 1e-4f);
    parent->transform()->setLocalScale({0, 0, 0});
    EXPECT_EQ(top(), 101) << "scaled away";
    parent->transform()->setLocalScale({1, 1, 1});
    EXPECT_NEAR(top(), 7, 1e-4f);

    // The box is not yet on this layer, so the same ray misses until setLayer is called.
    int floor = Layers::Bit(Layers::Find("Floor"));
    EXPECT_EQ(RayWay({0, 100, 0}, c_down, INFINITY, floor), -1);
    box->sceneObject()->setLayer(Layers::Find("Floor"));
    EXPECT_NEAR(RayWay({0, 100, 0}, c_down, INFINITY, floor), 93, 1e-4f);

    box->setEnabled(false);
    EXPECT_EQ(top(), 101);
    box->setEnabled(true);
    parent->SetActive(false);
    EXPECT_EQ(top(), 101);
    parent->SetActive(true);
    box->setTrigger(true);
    EXPECT_NEAR(top(), 7, 1e-4f) << "triggers are hit too";

    // A pooled object gets another collider while the old one waits for the end of the frame.
    Destroy(box);
    // The collider must stop being hit at once, not only when it is really deleted.
    EXPECT_EQ(top(), 101);
    box->sceneObject()->AddComponent<BoxCollider>();
    // The new collider has its default size of 1, so the top is at 5 + 0.5 and nothing of the old
    // size is left.
    EXPECT_NEAR(top(), 5.5f, 1e-4f);
    Destroy(parent);
    EXPECT_EQ(top(), 101);
}

TEST_F(CastTest, BoundsFollowAnObjectThatWasNeverActive)
{
    SceneObject* gate = SceneObject::Make("gate");
    // This comes before the collider is added, so the collider has never been active when its
    // bounds are asked for.
    gate->SetActive(false);
    auto* box = gate->AddComponent<BoxCollider>();
    for (float x : {0.0f, 9.0f})
    {
        gate->transform()->setPosition({x, 0, 0});
        EXPECT_TRUE(box->bounds().Contains({x, 0, 0}));
    }
}

TEST_F(CastTest, NonsenseHitsNothing)
{
    Floor(0);
    Box({3, 0, 0}, {1, 1, 1});
    const float inf = INFINITY;
    // The floor lies 1 below most of these starts, so a cast that skipped the bad value would find
    // something.
    struct
    {
        const char* what;
        Vector3 from, direction;
        float length;
    } cases[] = {{"no direction", {0, 1, 0}, {0, 0, 0}, 10},
                 {"an infinite direction", {0, 1, 0}, {0, -inf, 0}, 10},
                 {"a direction that is no number", {0, 1, 0}, {0, c_nan, 0}, 10},
                 {"an infinite start", {0, inf, 0}, c_down, inf},
                 {"a start that is no number", {c_nan, 1, 0}, c_down, 10},
                 {"a length that is no number", {0, 1, 0}, c_down, c_nan},
                 {"a way back", {0, 1, 0}, c_down, -10}};
    for (const auto& one : cases)
    {
        SCOPED_TRACE(one.what);
        EXPECT_EQ(RayWay(one.from, one.direction, one.length), -1);
        EXPECT_EQ(SphereWay(one.from, one.direction, 0.5f, one.length), -1);
    }
    EXPECT_EQ(SphereWay({0, 1, 0}, c_down, c_nan), -1);
    EXPECT_EQ(SphereWay({0, 1, 0}, c_down, inf), -1);
    EXPECT_EQ(BoxWay({0, 1, 0}, c_down, c_nan), -1);

    // Colliders that are nowhere, or have no size, are in nobody's way, and come back.
    BoxCollider* lost = Box({0, 5, 0}, {1, 1, 1});
    // With the box out of the way the ray reaches the floor, 9 below. Once position and size are
    // sound again it stops at 5.5, after 3.5.
    lost->transform()->setPosition({0, c_nan, 0});
    EXPECT_EQ(RayWay({0, 9, 0}, c_down), 9);
    lost->transform()->setPosition({0, 5, 0});
    lost->setSize({inf, 1, 1});
    EXPECT_EQ(RayWay({0, 9, 0}, c_down), 9);
    lost->setSize({1, 1, 1});
    EXPECT_EQ(RayWay({0, 9, 0}, c_down), 3.5f);
    Surface({});
    // One triangle has three equal corners and the other a corner that is no number. Both lie
    // above the box in the ray's way, yet the box is still what it finds.
    Surface({{0, 7, 0}, {0, 7, 0}, {0, 7, 0}, {0, 8, 0}, {0, 8, c_nan}, {1, 8, 0}});
    EXPECT_EQ(RayWay({0, 9, 0}, c_down), 3.5f);
}

TEST_F(CastTest, ADamagedMeshNeverReachesACollider)
{
    // As a bundle may hold it that somebody else has packed.
    const AssetKind& kind = *AssetKinds::Find("torn.mesh");
    AssetFile file{.name = "torn.mesh", .bytes = R"({"vertices": [[0, 0, 0], [0, 0, 1], [1, 0, 0]],
                                                     "subMeshes": [{"triangles": [0, 1, 7]}]})"};
    // Packing stands outside EXPECT_THROW, so it has to accept the index 7 although there are
    // three vertices. Refusing it is left to reading.
    file.bytes = kind.pack(file);
    AssetObjects made;
    EXPECT_THROW(kind.read(std::move(file))(made), std::exception);
}

TEST_F(CastTest, MeshesMayBeStretchedTurnedAndMirrored)
{
    MeshCollider* roof = Surface(Quad({-1, 1, -1}, {-1, 1, 1}, {1, 1, 1}, {1, 1, -1}));
    // The negative x turns the winding of the triangles round. The roof then spans 990 to 1010 in
    // x and -20 to 20 in z, at a height of 100 + 1 * 3 = 103.
    roof->transform()->setLocalScale({-10, 3, 20});
    roof->transform()->setPosition({1000, 100, 0});
    EXPECT_NEAR(RayWay({1009, 110, -19}, c_down), 7, 1e-3f);
    EXPECT_EQ(RayWay({1009, 90, -19}, {0, 1, 0}), -1) << "its front still looks up";
    EXPECT_NEAR(SphereWay({1009, 110, -19}, c_down), 6.5f, 1e-3f);
    EXPECT_NEAR(BoxWay({1009, 110, -19}, c_down), 6.5f, 1e-3f);

    roof->transform()->setEulerAngles({0, 0, 45});
    RaycastHit hit;
    ASSERT_TRUE(Physics::Raycast({1000, 200, 0}, c_down, hit));
    // The tilted plane keeps its distance of 3 from the pivot, so straight above the pivot it is 3
    // / cos 45° = 3 * sqrt(2) high.
    EXPECT_NEAR(hit.point.y, 100 + 3 * std::sqrt(2.0f), 1e-3f);
    EXPECT_THAT(hit.normal, NearTo(Vector3(-0.7071f, 0.7071f, 0), 1e-3f));
}

TEST_F(CastTest, ScriptsCastToo)
{
    Floor(7);
    // Lua gets two results, the flag and the hit. The distance 9 - 7 is a float there and so
    // prints as 2.0.
    EXPECT_EQ(
        Lua("local hit, found = native.Physics.Raycast(native.Vector3(0, 9, 0), native.Vector3(0, -1, 0))"
            " return tostring(hit) .. found.distance .. found.collider.name"),
        "true2.0floor");
}
