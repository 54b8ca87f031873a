// uses engine/physics
// Casts and paths against the bare libraries on the same data.

#include "engine/physics/Physics.h"

#include "bench/Measure.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Random.h"
#include "engine/objects/Scene.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/NavMesh.h"
#include "engine/physics/NavMeshBuilder.h"
#include "engine/physics/NavMeshWorld.h"
#include "engine/physics/SceneNavigation.h"

#include <btBulletCollisionCommon.h>

namespace
{
// Runs the same casts and path searches through the engine and straight through Bullet and Detour,
// and reports how much the engine's side costs in comparison. For the casts, one mesh and one list
// of boxes are put into both worlds; for the paths, both sides ask the same navigation mesh. The
// seeds are fixed, so that each run of the program meets the same places. What the searches find
// is added up and printed, which also shows whether the paths of both sides agree.
constexpr Vector3 c_down{0, -1, 0};

/// Rolling ground of 100,352 triangles, 2,000 by 2,000 units.
Ref<Mesh> Ground()
{
    // 224 x 224 cells of two triangles each make the 100,352, on 225 x 225 corners.
    constexpr int c_cells = 224;
    std::vector<Vector3> vertices;
    std::vector<std::uint32_t> triangles;
    for (int z = 0; z <= c_cells; ++z)
        for (int x = 0; x <= c_cells; ++x)
        {
            Vector3 at(x * 2000.0f / c_cells - 1000, 0, z * 2000.0f / c_cells - 1000);
            // The height stays between 15 and 25, well below the casts, which start at 60.
            at.y = 20 + 3 * std::sin(at.x * 0.02f) + 2 * std::cos(at.z * 0.03f);
            vertices.push_back(at);
            // The corner in the next row is 225 further on, so the first cell gives the triangles
            // 0, 225, 1 and 1, 225, 226.
            std::uint32_t corner = z * (c_cells + 1) + x, next = corner + c_cells + 1;
            // The last row and column only lend their corners to the cells before them.
            if (x < c_cells && z < c_cells)
                for (std::uint32_t index : {corner, next, corner + 1, corner + 1, next, next + 1})
                    triangles.push_back(index);
        }
    Ref<Mesh> mesh = New<Mesh>();
    mesh->setVertices(std::move(vertices));
    mesh->setTriangles(std::move(triangles));
    return mesh;
}

struct Thing
{
    Vector3 position, size;
};

/// The same colliders in Bullet's own world.
struct BareWorld
{
    // The world keeps pointers to these three, so they are declared before it and destroyed after
    // it.
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btCollisionWorld world{&dispatcher, &broadphase, &configuration};
    // Bullet's mesh shape reads the triangles from here and keeps no copy, so this has to outlive
    // the shapes.
    btTriangleMesh mesh;
    std::vector<std::unique_ptr<btCollisionShape>> shapes;
    std::vector<std::unique_ptr<btCollisionObject>> objects;

    BareWorld(const Mesh& ground, const std::vector<Thing>& things)
    {
        auto triangles = ground.triangles();
        auto corner = [&](std::size_t i)
        {
            Vector3 at = ground.vertices()[triangles[i]];
            return btVector3(at.x, at.y, at.z);
        };
        for (std::size_t i = 0; i < triangles.size(); i += 3)
            mesh.addTriangle(corner(i), corner(i + 1), corner(i + 2));
        Add(std::make_unique<btBvhTriangleMeshShape>(&mesh, true), Vector3(0));
        // Bullet takes half the size of a box: an edge of 4 goes in as 2.
        for (const Thing& thing : things)
            Add(std::make_unique<btBoxShape>(btVector3(thing.size.x, thing.size.y, thing.size.z) / 2),
                thing.position);
    }
    // Bullet owns neither shapes nor objects, it only points to them. The two vectors hold them
    // through pointers, so that growing a vector does not move what Bullet points to.
    void Add(std::unique_ptr<btCollisionShape> shape, Vector3 position)
    {
        auto& object = objects.emplace_back(std::make_unique<btCollisionObject>());
        object->setCollisionShape(shape.get());
        object->getWorldTransform().setOrigin({position.x, position.y, position.z});
        world.addCollisionObject(object.get());
        // Comes last, since the shape's pointer is empty once it has been moved.
        shapes.push_back(std::move(shape));
    }
    ~BareWorld()
    {
        // The objects are destroyed before the world, whose own destructor still goes through
        // those left in it.
        for (auto& object : objects)
            world.removeCollisionObject(object.get());
    }
};

void Casts()
{
    Ref<Mesh> ground = Ground();
    SceneObject::Make("ground")->AddComponent<MeshCollider>()->setMesh(ground);
    Random::Seed(1);
    // Stays 10 units within the edge of the ground, so that a cast straight down has ground below
    // it.
    auto anywhere = [](float height)
    { return Vector3(Random::Range(-990.f, 990.f), height, Random::Range(-990.f, 990.f)); };
    std::vector<Thing> things;
    // Cubes with edges of 1 to 8 units, as one random number serves for all three sides.
    for (int i = 0; i < 500; ++i)
        things.push_back({anywhere(25), Vector3(Random::Range(1.f, 8.f))});
    // Ends up as the last box made, the one that the moving rays push around later.
    BoxCollider* box = nullptr;
    for (const Thing& thing : things)
    {
        box = SceneObject::Make("thing")->AddComponent<BoxCollider>();
        box->transform()->setPosition(thing.position);
        box->setSize(thing.size);
    }
    BareWorld bare(*ground, things);

    std::vector<Vector3> starts;
    for (int i = 0; i < 1000; ++i)
        starts.push_back(anywhere(60));
    float sum = 0; // of heights, so that no cast is left out
    // Each ray that misses adds 0.
    auto rays = [&]
    {
        RaycastHit hit;
        for (Vector3 from : starts)
            sum += Physics::Raycast(from, c_down, hit, 1000) ? hit.point.y : 0;
    };
    auto bareRays = [&]
    {
        for (Vector3 from : starts)
        {
            // The end lies 1,000 below the start, the same reach that the engine's rays are given.
            btVector3 start(from.x, from.y, from.z), end(from.x, from.y - 1000, from.z);
            btCollisionWorld::ClosestRayResultCallback hit(start, end);
            bare.world.rayTest(start, end, hit);
            sum += static_cast<float>(hit.m_hitPointWorld.y());
        }
    };
    rays(); // sorts the ground
    Report("rays down to a floor of 100,000 triangles", Ratio(rays, bareRays), 1.3);

    auto spheres = [&]
    {
        RaycastHit hit;
        for (Vector3 from : starts)
            sum += Physics::SphereCast(from, 0.5f, c_down, hit, 1000) ? hit.point.y : 0;
    };
    auto bareSpheres = [&]
    {
        btSphereShape sphere(0.5);
        for (Vector3 from : starts)
        {
            // Neither end is turned, so the sphere only moves straight down.
            btTransform start = btTransform::getIdentity(), end = start;
            start.setOrigin({from.x, from.y, from.z});
            end.setOrigin({from.x, from.y - 1000, from.z});
            btCollisionWorld::ClosestConvexResultCallback hit(start.getOrigin(), end.getOrigin());
            bare.world.convexSweepTest(&sphere, start, end, hit);
            sum += static_cast<float>(hit.m_hitPointWorld.y());
        }
    };
    Report("spheres down to the same floor", Ratio(spheres, bareSpheres), 1.3);

    // A tree built anew would cost thousands of times as much.
    auto movingRays = [&]
    {
        RaycastHit hit;
        for (Vector3 from : starts)
        {
            // Puts the box around the start of the ray, so that the engine has to take in the new
            // place before each cast. From here on the engine's world differs from the bare one,
            // so this has to come after the comparisons with Bullet.
            box->transform()->setPosition(from);
            sum += Physics::Raycast(from, c_down, hit, 1000) ? hit.point.y : 0;
        }
    };
    Report("the same rays with a collider moved before each", Ratio(movingRays, rays), 3);

    // Room for 16 hits that is used again for each cast, so that the results need no memory of
    // their own.
    std::array<RaycastHit, 16> room;
    auto all = [&]
    {
        rays();
        spheres();
        movingRays();
        for (Vector3 from : starts)
            sum += Physics::BoxCastInto(room, from, Vector3(1), {0.1f, -1, 0});
    };
    // Run once uncounted, so that memory which is only taken the first time is not held against
    // the casts.
    all();
    ReportAllocations("4,000 casts of all kinds", AllocationsOf(all));
    std::printf("  (heights add up to %g)\n", sum);
    Frame::Reset();
}
} // namespace

namespace
{
// Builds one navigation mesh, picks 100 ways that can be walked to their end, and searches them
// with the engine and with Detour's own calls.
void Paths()
{
    // Ground with 2,000 blocks on it, 2,000 by 2,000 units.
    Random::Seed(2);
    NavMeshBuilder builder;
    auto quad = [&](Vector3 a, Vector3 b, Vector3 c, Vector3 d) {
        // The corners go around the edge, and the diagonal from a to c splits them into a, b, c
        // and a, c, d.
        builder.AddTriangles(std::array{a, b, c, d}, std::array{0u, 1u, 2u, 0u, 2u, 3u});
    };
    quad({-1000, 20, -1000}, {-1000, 20, 1000}, {1000, 20, 1000}, {1000, 20, -1000});
    for (int i = 0; i < 2000; ++i)
    {
        // w and d reach to both sides of the centre, so a block is 4 to 30 units wide. It is only
        // a flat top, one unit above the ground.
        float x = Random::Range(-1000.f, 1000.f), z = Random::Range(-1000.f, 1000.f),
              w = Random::Range(2.f, 15.f), d = Random::Range(2.f, 15.f);
        quad({x - w, 21, z - d}, {x - w, 21, z + d}, {x + w, 21, z + d}, {x + w, 21, z - d});
    }
    NavMeshSettings settings;
    settings.cellSize = 0.5f;
    Scenes::active()->Data<SceneNavigation>().setMesh(builder.Build(settings));
    // Fetched after the mesh is set, so that the bare calls search the same one as the engine.
    dtNavMeshQuery& bare = *NavMeshWorld::Query();

    std::vector<std::pair<Vector3, Vector3>> ways;
    Ref<NavMeshPath> path = New<NavMeshPath>();
    auto anywhere = [] { return Vector3(Random::Range(-990.f, 990.f), 20, Random::Range(-990.f, 990.f)); };
    // Draws pairs until 100 have a complete path; those without one, or with one that stops short,
    // are dropped. The -1 has all bits set and so allows all areas.
    while (ways.size() < 100)
        if (std::pair way(anywhere(), anywhere()); NavMesh::CalculatePath(way.first, way.second, -1, *path) &&
                                                   path->status == NavMeshPathStatus::Complete)
            ways.push_back(way);
    double length = 0, bareLength = 0;
    std::size_t corners = 0, bareCorners = 0;
    auto paths = [&]
    {
        // Starts from zero in each run, so that the totals are those of one run however often it
        // is repeated.
        length = corners = 0;
        for (const auto& [from, to] : ways)
        {
            NavMesh::CalculatePath(from, to, -1, *path);
            corners += path->corners.size();
            for (std::size_t i = 1; i < path->corners.size(); ++i)
                length += glm::distance(path->corners[i - 1], path->corners[i]);
        }
    };
    // Made once outside the measured calls. Their sizes are the limits passed to Detour below,
    // which must not be larger than these.
    std::vector<dtPolyRef> polygons(65535);
    std::vector<Vector3> points(1000);
    auto barePaths = [&]
    {
        bareLength = bareCorners = 0;
        dtQueryFilter filter;
        // Half the size of the box in which the nearest polygon is looked for: 0.5 to each side
        // and 1 up and down.
        Vector3 reach(0.5f, 1, 0.5f);
        for (const auto& [from, to] : ways)
        {
            dtPolyRef start = 0, end = 0;
            Vector3 first, last;
            // Detour takes a pointer to three floats in a row, which the address of x gives.
            bare.findNearestPoly(&from.x, &reach.x, &filter, &start, &first.x);
            bare.findNearestPoly(&to.x, &reach.x, &filter, &end, &last.x);
            int count = 0, steps = 0;
            // Finds the polygons to pass through; the next call then pulls the way straight
            // through them and gives its corners.
            bare.findPath(start, end, &first.x, &last.x, &filter, polygons.data(), &count, 65535);
            bare.findStraightPath(&first.x, &last.x, polygons.data(), count, &points[0].x, nullptr, nullptr,
                                  &steps, 1000);
            bareCorners += steps;
            for (int i = 1; i < steps; ++i)
                bareLength += glm::distance(points[i - 1], points[i]);
        }
    };
    Report("paths across a world of 2,000 by 2,000 units", Ratio(paths, barePaths), 1.3);
    // Averages over the 100 ways. Figures that lie close together show that both sides did the
    // same work.
    std::printf("  (%.1f and %.1f units long, with %.1f and %.1f corners)\n", length / 100, bareLength / 100,
                corners / 100., bareCorners / 100.);
    Frame::Reset();
}
} // namespace

int main()
{
    // So that its allocations are counted too.
    btAlignedAllocSetCustom([](std::size_t size) { return ::operator new(size); },
                            [](void* at) { ::operator delete(at); });
    // Bullet's allocator has to be set before this, as Bullet takes its first memory here and must
    // give it back the same way.
    Casts();
    Paths();
    return Verdict();
}
