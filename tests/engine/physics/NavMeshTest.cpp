/*
 * Builds small navigation meshes from hand-made ground and checks what path finding, ray casts,
 * edge searches and point sampling answer on them. Triangles go into a NavMeshBuilder, the built
 * data goes to the SceneNavigation of a scene, and the static queries of NavMesh answer from
 * there. The fixture keeps a single path object that Go fills, so Length and the checks of corners
 * speak of the latest query. Two tests also write a mesh to bytes, change some at random and query
 * whatever can still be read.
 */
#include "engine/physics/NavMesh.h"

#include "engine/objects/Random.h"
#include "engine/physics/NavMeshBuilder.h"
#include "engine/physics/OffMeshLink.h"
#include "engine/physics/SceneNavigation.h"
#include "tests/engine/physics/PhysicsFixture.h"

namespace
{
// Queries take a set of areas as bits, so the area with index n is asked for as 1 << n.
const int c_walkable = 1 << NavMeshAreas::Find("Walkable");
const int c_water = 1 << NavMeshAreas::Find("Water");

/// Level ground from one corner to another.
void Ground(NavMeshBuilder& builder, Vector2 from, Vector2 to, std::string_view area = "Walkable",
            float height = 20)
{
    // The y of a Vector2 is the z of the world. The corners run so that the cross product of both
    // triangles points up; that holds while from is less than to on both axes, and swapping only
    // one axis would turn the ground upside down.
    builder.AddTriangles(std::array{Vector3(from.x, height, from.y), Vector3(from.x, height, to.y),
                                    Vector3(to.x, height, to.y), Vector3(to.x, height, from.y)},
                         std::array{0u, 1u, 2u, 0u, 2u, 3u}, NavMeshAreas::Find(area));
}

/// For someone without width, so that the mesh ends where the ground does.
NavMeshSettings Narrow(float cellSize = 0.5f)
{
    NavMeshSettings settings;
    settings.radius = 0;
    // A world 2000 units wide is 4000 cells across at 0.5 and 2000 at 1, a quarter of the cells in
    // all, which is why the tests with wide worlds ask for 1.
    settings.cellSize = cellSize;
    return settings;
}

class NavMeshTest : public PhysicsTest
{
protected:
    static void Open(const NavMeshBuilder& builder, const NavMeshSettings& settings = Narrow())
    {
        // Replaces the mesh of the active scene. The builder is not changed by this, so a test may
        // add triangles to it and open it a second time.
        Scenes::active()->Data<SceneNavigation>().setMesh(builder.Build(settings));
    }
    NavMeshPathStatus Go(Vector3 from, Vector3 to, int mask = -1)
    {
        // The default mask of -1 has every bit set and so allows all areas. The returned bool must
        // agree with the status: a partial path counts as found, only an invalid one does not.
        bool found = NavMesh::CalculatePath(from, to, mask, *path);
        EXPECT_EQ(found, path->status != NavMeshPathStatus::Invalid);
        return path->status;
    }
    float Length() const
    {
        // Starts at the second corner, so a path with no corner or a single one has length 0. The
        // stretch over a link counts as the straight line between its ends.
        float length = 0;
        for (std::size_t i = 1; i < path->corners.size(); ++i)
            length += glm::distance(path->corners[i - 1], path->corners[i]);
        return length;
    }
    static OffMeshLink* Link(Vector3 from, Vector3 to, bool both = true)
    {
        // The ends are objects of their own, so that a test can move one after the link has been
        // made.
        auto* link = SceneObject::Make("link")->AddComponent<OffMeshLink>();
        link->setBiDirectional(both);
        auto place = [](Vector3 at)
        {
            Transform* end = SceneObject::Make("end")->transform();
            end->setPosition(at);
            return end;
        };
        link->setStartTransform(place(from));
        link->setEndTransform(place(to));
        return link;
    }

    // Reused by one query after another, so an invalid result must also clear the corners of the
    // path before it.
    Ref<NavMeshPath> path = New<NavMeshPath>();
};

using Status = NavMeshPathStatus;
} // namespace

TEST_F(NavMeshTest, StraightOverAnOpenWorld)
{
    NavMeshBuilder builder;
    Ground(builder, {-1000, -1000}, {1000, 1000});
    Open(builder, Narrow(1));
    Random::Seed(3);
    for (int i = 0; i < 100; ++i)
    {
        // Staying within 999 keeps the ends a cell away from the rim at 1000. The fixed seed makes
        // the hundred pairs the same in each run.
        Vector3 from(Random::Range(-999.f, 999.f), 20, Random::Range(-999.f, 999.f));
        Vector3 to(Random::Range(-999.f, 999.f), 20, Random::Range(-999.f, 999.f));
        ASSERT_EQ(Go(from, to), Status::Complete);
        // Exactly two corners: none may be left over where one piece of the mesh meets the next.
        ASSERT_THAT(path->corners, testing::ElementsAre(NearTo(from, 0.3f), NearTo(to, 0.3f)));
    }
}

TEST_F(NavMeshTest, AcrossTheWorldOverAreasAndALink)
{
    // A river from north to south with a ford far up, and a canyon that only a link crosses.
    NavMeshBuilder builder;
    Ground(builder, {-1000, -1000}, {-10, 1000});
    Ground(builder, {-10, -1000}, {10, 900}, "Water");
    Ground(builder, {-10, 900}, {10, 1000}, "Shoal");
    Ground(builder, {10, -1000}, {500, 1000});
    Ground(builder, {540, -1000}, {1000, 1000});
    Open(builder, Narrow(1));
    Vector3 from(-900, 20, -900), to(900, 20, -900);
    // Nothing crosses the gap between x 500 and 540, so the path stops at its western rim, level
    // with the target.
    EXPECT_EQ(Go(from, to), Status::Partial);
    EXPECT_NEAR(path->corners.back().x, 500, 1) << "the nearest point that can be reached";
    EXPECT_NEAR(path->corners.back().z, -900, 1);

    // Each end stands one unit in from its rim, so that it finds ground.
    Link({499, 20, 100}, {541, 20, 100});
    ASSERT_EQ(Go(from, to), Status::Complete);
    EXPECT_THAT(path->corners, testing::ElementsAre(NearTo(from, 0.5f), NearTo(Vector3(499, 20, 100), 1),
                                                    NearTo(Vector3(541, 20, 100), 1), NearTo(to, 0.5f)));
    float through = Length();

    // Around by the ford: the water is forbidden, or costs more than the way.
    ASSERT_EQ(Go(from, to, ~c_water), Status::Complete);
    // Straight to the link is about 1720 long. By the corners of the ford at z 900 it is 2008 + 20
    // + 938 = 2966, some 1246 more, and the way beyond the link is the same for both. 800 leaves
    // room for the grid.
    EXPECT_GT(Length(), through + 800);
    Ref<NavMeshQueryFilter> filter = New<NavMeshQueryFilter>();
    // The river is 20 wide, so crossing it at 200 a unit costs at least 4000, far more than the
    // detour of about 1246. At a cost of 2 the slanted crossing of about 25 units adds only some
    // 25, and the direct way wins again.
    filter->SetAreaCost(NavMeshAreas::Find("Water"), 200);
    ASSERT_TRUE(NavMesh::CalculatePath(from, to, *filter, *path));
    EXPECT_GT(Length(), through + 800);
    filter->SetAreaCost(NavMeshAreas::Find("Water"), 2);
    ASSERT_TRUE(NavMesh::CalculatePath(from, to, *filter, *path));
    EXPECT_LT(Length(), through + 50);
}

TEST_F(NavMeshTest, AnUpperFloorIsReachedByItsRampOnly)
{
    NavMeshBuilder builder;
    Ground(builder, {0, 0}, {100, 50});
    Ground(builder, {0, 20}, {40, 30}, "Roof", 25);
    Open(builder);
    Vector3 below(10, 20, 25), above(11, 25, 25);
    // The ends are one unit apart seen from above but 5 in height, and nothing joins the floors
    // yet. Being close must not count as being connected.
    EXPECT_EQ(Go(below, above), Status::Partial);

    // Falls from 25 at x 40, where the roof ends, to 20 at x 60, which is 1 in 4.
    builder.AddTriangles(
        std::array{Vector3(40, 25, 20), Vector3(40, 25, 30), Vector3(60, 20, 30), Vector3(60, 20, 20)},
        std::array{0u, 1u, 2u, 0u, 2u, 3u});
    Open(builder);
    for (auto [from, to] : {std::pair(below, above), {above, below}, {{5, 20, 5}, {30, 25, 25}}})
    {
        ASSERT_EQ(Go(from, to), Status::Complete);
        // From x 10 to the foot at 60 is 50, up the ramp about 21 and back to x 11 another 29, so
        // about 100. The third pair needs about 88. A path that climbed straight up to the roof
        // would be far shorter than 75.
        EXPECT_GT(Length(), 75) << "to the foot of the ramp and back: "
                                << testing::PrintToString(path->corners);
    }

    // A ray that is stopped at the side of the ramp ends on the ramp.
    for (float x = 42; x < 50; x += 0.7f)
    {
        NavMeshHit hit;
        // Starts on the roof and leaves the ramp over its long side at z 30. For x = 42 the target
        // is (49, 34), and the ray meets the side at x = 35 + 14 * 5 / 9, about 42.8. The height
        // there must be that of the ramp, about 24.3, and not the 20 of the ground beside it.
        ASSERT_TRUE(NavMesh::Raycast({35, 25, 25}, {2 * x - 35, 0, 34}, hit));
        EXPECT_NEAR(hit.position.y, 25 - (hit.position.x - 40) / 4, 0.3f) << x;
    }
}

TEST_F(NavMeshTest, HillsHangTogetherAcrossTiles)
{
    // The steepest rise is 6 * 0.08 = 0.48 along x and 5 * 0.1 = 0.5 along z, together about 0.69
    // or 35 degrees, so the whole of it can be walked.
    auto at = [](float x, float z)
    { return Vector3(x, 30 + 6 * std::sin(x * 0.08f) + 5 * std::cos(z * 0.1f), z); };
    NavMeshBuilder builder;
    for (float x = 0; x < 200; x += 2)
        for (float z = 0; z < 200; z += 2)
            builder.AddTriangles(std::array{at(x, z), at(x, z + 2), at(x + 2, z + 2), at(x + 2, z)},
                                 std::array{0u, 1u, 2u, 0u, 2u, 3u});
    // The default settings are used here, with their radius, which draws the mesh in from the rim.
    // The random points therefore keep 3 units from it.
    Open(builder, {});
    Random::Seed(4);
    auto anywhere = [&] { return at(Random::Range(3.f, 197.f), Random::Range(3.f, 197.f)); };
    for (int i = 0; i < 300; ++i)
    {
        Vector3 from = anywhere(), to = anywhere();
        if (i % 2) // on the long, straight side of a tile
            to = at(to.x, 150);
        SCOPED_TRACE(testing::PrintToString(std::array{from, to}));
        ASSERT_EQ(Go(from, to), Status::Complete);
        // Slopes and small bends may add a fifth; more would mean a detour around a place where
        // tiles do not join.
        EXPECT_LT(Length(), glm::distance(from, to) * 1.2f + 1);
        for (Vector3 corner : path->corners)
            EXPECT_NEAR(corner.y, at(corner.x, corner.z).y, 0.6f);
        NavMeshHit hit;
        // A ray stops at any edge without a neighbour, so a crack between two tiles would show up
        // here even where a path finds a way around it.
        EXPECT_FALSE(NavMesh::Raycast(from, to, hit)) << testing::PrintToString(hit.position);
    }
}

TEST_F(NavMeshTest, ACostBelowOneIsWorthADetour)
{
    NavMeshBuilder builder;
    Ground(builder, {0, 0}, {200, 90});
    Ground(builder, {0, 90}, {200, 100}, "WalkableLow");
    Open(builder);
    Vector3 from(5, 20, 40), to(195, 20, 40);
    ASSERT_EQ(Go(from, to), Status::Complete);
    // The direct way is 195 - 5 = 190 units at the usual cost.
    EXPECT_NEAR(Length(), 190, 0.5f);
    Ref<NavMeshQueryFilter> filter = New<NavMeshQueryFilter>();
    // The road begins 50 units to the side. Going there and back costs about 100 and the 190 along
    // it only 19, so 119 beats 190. A search that guesses the remaining cost by plain distance
    // would rate the road too dear and could miss it.
    filter->SetAreaCost(NavMeshAreas::Find("WalkableLow"), 0.1f);
    ASSERT_TRUE(NavMesh::CalculatePath(from, to, *filter, *path));
    float highest = 0;
    for (Vector3 corner : path->corners)
        highest = std::max(highest, corner.z);
    EXPECT_GT(highest, 89) << "by the road";

    // What content says holds without a filter.
    Scenes::active()->Data<SceneNavigation>().setAreaCosts({{"WalkableLow", 0.1f}});
    ASSERT_EQ(Go(from, to), Status::Complete);
    // The way by the road is about 280 long and the direct one 190, so 200 tells them apart.
    EXPECT_GT(Length(), 200);
}

TEST_F(NavMeshTest, EndsMustLieOnTheMeshOrClose)
{
    NavMeshBuilder builder;
    Ground(builder, {0, 0}, {50, 50});
    Open(builder);
    Vector3 inside(25, 20, 25); // the mesh keeps one cell from the ledge
    // With cells of 0.5 the mesh begins at 0.5. An end at 0.1 is 0.4 away and accepted, one at
    // -0.1 is 0.6 away and refused, and (0.1, 0.1) is refused too, being 0.57 away although each
    // axis alone would pass. In height 0.9 is accepted and 1.2 is not, above or below.
    struct
    {
        Vector3 end;
        Status status;
    } cases[] = {
        {{0.1f, 20, 10}, Status::Complete},  {{-0.1f, 20, 10}, Status::Invalid},
        {{10, 20.9f, 10}, Status::Complete}, {{10, 21.2f, 10}, Status::Invalid},
        {{10, 18.8f, 10}, Status::Invalid},  {{0.1f, 20, 0.1f}, Status::Invalid}, // across the corner
        {{NAN, 20, 10}, Status::Invalid},    {{INFINITY, 20, 10}, Status::Invalid}};
    for (const auto& one : cases)
    {
        SCOPED_TRACE(testing::PrintToString(one.end));
        // The same rule holds for the start and for the target, so each case is asked in both
        // directions.
        EXPECT_EQ(Go(inside, one.end), one.status);
        EXPECT_EQ(Go(one.end, inside), one.status);
        NavMeshHit hit;
        EXPECT_EQ(NavMesh::FindClosestEdge(one.end, hit), one.status == Status::Complete);
        // Must hold after a failed search too, even one that was given NaN or infinity.
        EXPECT_TRUE(IsFinite(hit.normal));
        EXPECT_EQ(path->corners.empty(), one.status == Status::Invalid);
    }
    // Ends are looked for only on areas in the mask, so this is invalid and not merely partial.
    EXPECT_EQ(Go(inside, {30, 20, 30}, c_water), Status::Invalid) << "no such ground";
}

TEST_F(NavMeshTest, LinksCountFromTheNextQueryOn)
{
    NavMeshBuilder builder;
    Ground(builder, {-950, 0}, {-900, 50});
    Ground(builder, {900, 0}, {950, 50}, "Walkable", 60);
    Open(builder, Narrow(1));
    Vector3 left(-940, 20, 5), right(940, 60, 5);
    EXPECT_EQ(Go(left, right), Status::Partial);

    // Spans 1820 units and climbs 40, between two grounds that have nothing else in common.
    OffMeshLink* link = Link({-910, 20, 25}, {910, 60, 25}, false);
    EXPECT_EQ(Go(left, right), Status::Complete) << "however far";
    EXPECT_THAT(path->corners, testing::ElementsAre(NearTo(left, 0.5f), NearTo(Vector3(-910, 20, 25), 0.5f),
                                                    NearTo(Vector3(910, 60, 25), 0.5f), NearTo(right, 0.5f)));
    EXPECT_EQ(Go(right, left), Status::Partial) << "one way only";
    link->setBiDirectional(true);
    EXPECT_EQ(Go(right, left), Status::Complete);
    // The link has an area apart from that of the ground at its ends. A mask of walkable ground
    // alone still finds both ends but may not use the link.
    link->setArea(NavMeshAreas::Find("Jump"));
    EXPECT_EQ(Go(left, right, c_walkable), Status::Partial);
    EXPECT_EQ(Go(left, right), Status::Complete);

    // Direction, area and enabling count from the next query on, but a moved end does not: the
    // link keeps the old position until UpdatePositions is called. Corner 2 is the far end of the
    // link, after the start and the near end.
    link->endTransform()->setPosition({920, 60, 40});
    ASSERT_EQ(Go(left, right), Status::Complete);
    EXPECT_NEAR(path->corners[2].x, 910, 0.5f) << "its ends stay until refreshed";
    link->UpdatePositions();
    ASSERT_EQ(Go(left, right), Status::Complete);
    EXPECT_NEAR(path->corners[2].x, 920, 0.5f);

    link->setEnabled(false);
    EXPECT_EQ(Go(left, right), Status::Partial);
    link->setEnabled(true);
    EXPECT_EQ(Go(left, right), Status::Complete);
    // Destroy puts off the end of the object until the frame is over, yet the link must no longer
    // count.
    Destroy(link->sceneObject());
    EXPECT_EQ(Go(left, right), Status::Partial) << "before the frame ends";
    // The second end lies 900 units from either ground.
    Link({-910, 20, 25}, {0, 20, 0});
    EXPECT_EQ(Go(left, right), Status::Partial) << "a link to nowhere leads nowhere";
}

TEST_F(NavMeshTest, ScenesBringTheirMeshesAndTakeThemAway)
{
    auto half = [](float from, float to)
    {
        NavMeshBuilder builder;
        Ground(builder, {from, 0}, {to, 80});
        return builder.Build(Narrow());
    };
    // The two meshes overlap from x 95 to 105 at the same height, and a path must pass from one
    // scene's mesh to the other's there without a corner.
    Scenes::active()->Data<SceneNavigation>().setMesh(half(0, 105));
    Scene* second = Scenes::Create("second");
    second->Data<SceneNavigation>().setMesh(half(95, 250));
    // Must not be taken: by the link the way is about 80 + 150 + 55 = 285, and straight on it is
    // about 235.
    Link({90, 20, 5}, {240, 20, 5});
    Vector3 from(10, 20, 10), to(240, 20, 60);
    EXPECT_EQ(Go(from, to), Status::Complete);
    EXPECT_NEAR(Length(), glm::distance(from, to), 0.5f);

    // Shows that the callback ran at all; otherwise its expectations would be skipped unnoticed.
    bool closed = false;
    Scenes::Unload(second)->onDone = [&](SceneOperation*)
    {
        closed = true;
        EXPECT_EQ(Go(from, to), Status::Invalid) << "at once";
        // The first scene's ground reaches to 105, so a target at 95 keeps its footing when the
        // overlap goes.
        EXPECT_EQ(Go(from, {95, 20, 10}), Status::Complete);
    };
    Step();
    EXPECT_TRUE(closed);
}

TEST_F(NavMeshTest, SamplesTheNearestPoint)
{
    NavMeshBuilder builder;
    Ground(builder, {0, 0}, {50, 50});
    Ground(builder, {50, 0}, {100, 50}, "Water");
    Ground(builder, {0, 0}, {50, 50}, "Roof", 30);
    Open(builder);
    NavMeshHit hit;
    ASSERT_TRUE(NavMesh::SamplePosition({10, 24, 10}, hit, 5));
    EXPECT_THAT(hit.position, NearTo(Vector3(10, 20, 10), 0.2f));
    EXPECT_EQ(hit.mask, c_walkable);
    // The floors lie at 20 and 30, so the point is 5.5 above one and 4.5 below the other, both
    // farther than 4.
    EXPECT_FALSE(NavMesh::SamplePosition({10, 25.5f, 10}, hit, 4)) << "between two floors";
    ASSERT_TRUE(NavMesh::SamplePosition({10, 25.5f, 10}, hit, 50));
    EXPECT_NEAR(hit.position.y, 30, 0.2f) << "the upper one is nearer";
    // The water begins at x 50, which is 5 away from here and within 6. From x 40, further down,
    // it is 10 away and out of reach.
    ASSERT_TRUE(NavMesh::SamplePosition({45, 20, 10}, hit, 6, c_water));
    EXPECT_THAT(hit.position, NearTo(Vector3(50, 20, 10), 0.6f));
    EXPECT_EQ(hit.mask, c_water);
    EXPECT_FALSE(NavMesh::SamplePosition({40, 20, 10}, hit, 6, c_water));
    // Beside a slope of 30 degrees, 4 under the point but only 3.5 from it.
    NavMeshBuilder slope;
    slope.AddTriangles(std::array{Vector3(200, 20, 0), Vector3(200, 20, 50), Vector3(240, 43.1f, 50),
                                  Vector3(240, 43.1f, 0)},
                       std::array{0u, 1u, 2u, 0u, 2u, 3u});
    Scenes::Create("slope")->Data<SceneNavigation>().setMesh(slope.Build(Narrow()));
    // At x 220 the slope is about 31.55 high, 3.95 below the point, and 3.95 * cos(30) is about
    // 3.4. A search that measured straight down would fail with 3.6.
    EXPECT_TRUE(NavMesh::SamplePosition({220, 35.5f, 25}, hit, 3.6f));
    // In the corner of the box that is searched, but too far off.
    EXPECT_FALSE(NavMesh::SamplePosition({-4, 20, -4}, hit, 5));
    for (float anyRadius : {1e9f, INFINITY})
    {
        // The box to be searched is huge or has no end, so the search has to be bounded by the
        // mesh and not by the radius.
        ASSERT_TRUE(NavMesh::SamplePosition({-500, 20, 10}, hit, anyRadius));
        EXPECT_THAT(hit.position, NearTo(Vector3(0, 20, 10), 0.6f));
    }
    EXPECT_FALSE(NavMesh::SamplePosition({NAN, 20, 10}, hit, 5));
    EXPECT_FALSE(NavMesh::SamplePosition({10, 20, 10}, hit, NAN));
}

TEST_F(NavMeshTest, RaysFollowTheGround)
{
    NavMeshBuilder builder;
    Ground(builder, {0, 0}, {50, 50});
    Ground(builder, {50, 0}, {100, 50}, "Water");
    Open(builder);
    NavMeshHit hit;
    EXPECT_FALSE(NavMesh::Raycast({10, 20, 10}, {90, 999, 40}, hit)) << "heights do not matter";
    // The mask tells the area where the ray ends, also when nothing stopped it, and the height is
    // that of the ground there and not the 999 of the target.
    EXPECT_EQ(hit.mask, c_water);
    EXPECT_NEAR(hit.position.y, 20, 0.2f);
    EXPECT_TRUE(NavMesh::Raycast({10, 20, 10}, {130, 20, 10}, hit));
    EXPECT_THAT(hit.position, NearTo(Vector3(100, 20, 10), 0.6f));
    EXPECT_EQ(hit.mask, c_water);
    // An area outside the mask stops the ray like an edge. The hit then names the ground on the
    // near side, not the water that was refused.
    EXPECT_TRUE(NavMesh::Raycast({10, 20, 10}, {90, 20, 10}, hit, c_walkable));
    EXPECT_THAT(hit.position, NearTo(Vector3(50, 20, 10), 0.6f));
    EXPECT_EQ(hit.mask, c_walkable);
    // So a result of false does not prove that the target can be reached.
    EXPECT_FALSE(NavMesh::Raycast({-5, 20, 10}, {130, 20, 10}, hit)) << "off the mesh nothing stops it";
    EXPECT_FALSE(NavMesh::Raycast({10, 20, 10}, {NAN, 20, 10}, hit));

    // The rim at x 0 is 10 away and the one at z 0 is 20 away.
    ASSERT_TRUE(NavMesh::FindClosestEdge({10, 20, 20}, hit));
    EXPECT_THAT(hit.position, NearTo(Vector3(0, 20, 20), 0.6f));
    EXPECT_NEAR(hit.distance, 10, 0.6f);
}

TEST_F(NavMeshTest, KeepsAwayFromWallsAndSteepGround)
{
    NavMeshBuilder builder;
    Ground(builder, {0, 0}, {50, 50});
    // An upright wall at x 20 from z 10 to 50, which leaves a gap only between z 0 and 10.
    builder.AddTriangles(
        std::array{Vector3(20, 20, 10), Vector3(20, 24, 10), Vector3(20, 24, 50), Vector3(20, 20, 50)},
        std::array{0u, 1u, 2u, 0u, 2u, 3u});
    // Rises 20 over a width of 10, about 63 degrees.
    builder.AddTriangles(
        std::array{Vector3(50, 20, 0), Vector3(50, 20, 50), Vector3(60, 40, 50), Vector3(60, 40, 0)},
        std::array{0u, 1u, 2u, 0u, 2u, 3u});
    Open(builder, {});
    ASSERT_EQ(Go({10, 20, 30}, {30, 20, 30}), Status::Complete);
    EXPECT_GT(path->corners.size(), 2u) << "around the wall's end";
    for (Vector3 corner : path->corners)
        EXPECT_GT(glm::distance(corner, Vector3(20, 20, std::max(corner.z, 10.0f))), 0.45f);
    NavMeshHit hit;
    // The point lies right on the bank, which is 30 high at x 55, so only its steepness can be the
    // reason for finding nothing.
    EXPECT_FALSE(NavMesh::SamplePosition({55, 30, 20}, hit, 2)) << "too steep";
    EXPECT_EQ(builder.Build({})->tiles.size(), 1u);
    EXPECT_TRUE(NavMeshBuilder().Build({})->tiles.empty());
}

TEST_F(NavMeshTest, DamagedMeshesGiveAReasonAndNeverACrash)
{
    NavMeshBuilder builder;
    Ground(builder, {0, 0}, {60, 60});
    // Ground a little above other ground, and a floor one unit up, give the bytes more than one
    // area and height to describe.
    Ground(builder, {20, 20}, {40, 40}, "Water", 20.1f);
    Ground(builder, {10, 10}, {15, 15}, "Roof", 21);
    std::string bytes = builder.Build(Narrow())->Write();
    // Reading and writing again must give the same bytes, so nothing is lost or reordered on the
    // way.
    EXPECT_EQ(NavMeshData::Read(bytes)->Write(), bytes);
    for (std::size_t length : {0ul, 3ul, 8ul, bytes.size() / 2, bytes.size() - 1})
        EXPECT_THROW(NavMeshData::Read(bytes.substr(0, length)), std::runtime_error);
    EXPECT_THROW(NavMeshData::Read(bytes + "x"), std::runtime_error);

    Random::Seed(5);
    int refused = 0;
    for (int i = 0; i < 3000; ++i)
    {
        std::string damaged = bytes;
        // The upper bound of the whole-number Range is excluded, so one to three bytes change and
        // the index stays inside the string. The first 8 bytes are spared here; the last test
        // damages those too.
        for (int k = Random::Range(1, 4); k > 0; --k)
            damaged[Random::Range(8, static_cast<int>(bytes.size()))] =
                static_cast<char>(Random::Range(0, 256));
        Ref<NavMeshData> mesh;
        try
        {
            mesh = NavMeshData::Read(damaged);
        }
        catch (const std::runtime_error& error)
        {
            // Only this type of exception is expected, and it must bring a message. Any other one
            // leaves the loop and fails the test.
            EXPECT_STRNE(error.what(), "");
            ++refused;
            continue;
        }
        Scenes::active()->Data<SceneNavigation>().setMesh(mesh);
        // The answers are not checked, since a changed mesh may rightly give others. The queries
        // only have to return.
        Go({5, 20, 5}, {55, 20, 55});
        NavMeshHit hit;
        NavMesh::SamplePosition({30, 20, 30}, hit, 5);
        NavMesh::Raycast({5, 20, 5}, {55, 20, 55}, hit);
        NavMesh::FindClosestEdge({5, 20, 5}, hit);
    }
    EXPECT_GT(refused, 100);
}

TEST_F(NavMeshTest, ScriptsFindTheirWay)
{
    NavMeshBuilder builder;
    Ground(builder, {0, 0}, {50, 50});
    Open(builder);
    // Expected are a path found, 2 corners, a complete status, a sample found, mask 1 for the area
    // with index 0, and -1 for a name that is no area. The hit, an output argument in C++, comes
    // back in Lua as a second result.
    EXPECT_EQ(Lua(R"(
        local path = native.NavMeshPath()
        local found = native.NavMesh.CalculatePath(native.Vector3(5, 20, 5), native.Vector3(45, 20, 5), -1, path)
        local near, hit = native.NavMesh.SamplePosition(native.Vector3(5, 21, 5), 3)
        return tostring(found) .. #path.corners .. tostring(path.status == native.NavMeshPathStatus.Complete)
            .. tostring(near) .. hit.mask .. native.NavMesh.GetAreaFromName("Lava")
    )"),
              "true2truetrue1-1");
}

TEST_F(NavMeshTest, RaysEndOnDamagedMeshesAndOverAnyWay)
{
    NavMeshBuilder builder;
    Ground(builder, {0, 0}, {45, 45});
    for (float at : {8, 17, 29, 36})
        Ground(builder, {at, at / 2}, {at + 4, at / 2 + 11}, "Water", 20.05f);
    const Ref<NavMeshData> whole = builder.Build(Narrow());
    Scenes::active()->Data<SceneNavigation>().setMesh(whole);
    NavMeshHit hit;
    // The square of 3e38 is beyond the range of a float, so a length worked out the plain way
    // would be infinite. The hit must still lie on the ground, whose farthest corner is about 57
    // from the start.
    EXPECT_TRUE(NavMesh::Raycast({5, 20, 5}, {-3e38f, 0, 3e38f}, hit));
    EXPECT_LT(glm::distance(hit.position, Vector3(5, 20, 5)), 64);

    const std::string bytes = whole->Write();
    int opened = 0;
    for (int i = 0; i < 3000; ++i)
    {
        std::string damaged = bytes;
        for (int k = 0; k < 3; ++k)
            damaged[Random::Range(0, static_cast<int>(bytes.size()))] =
                static_cast<char>(Random::Range(0, 256));
        try
        {
            // Read throws before setMesh is called, so a refused mesh leaves the one before it in
            // place.
            Scenes::active()->Data<SceneNavigation>().setMesh(NavMeshData::Read(damaged));
        }
        catch (const std::runtime_error&)
        {
            continue;
        }
        ++opened;
        // Damaged links between polygons could lead a ray round in a circle. Twelve rays in
        // different directions cross each mesh that opened, and every one has to come to an end.
        for (const Vector3 to :
             {Vector3(44, 20, 44), Vector3(1, 20, 40), Vector3(40, 20, 1), Vector3(20, 20, 22)})
            for (const Vector3 from : {Vector3(2, 20, 2), Vector3(30, 20, 25), Vector3(43, 20, 44)})
                NavMesh::Raycast(from, to, hit);
    }
    // If nearly all were refused, the rays above would have been tried on too little.
    EXPECT_GT(opened, 300);
}
