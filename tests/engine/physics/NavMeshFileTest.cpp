/*
 * Checks that a navigation mesh is baked from a scene while bundles are written, and that loading
 * the scene brings the mesh back. The first test goes the whole way: it writes two bundles, opens
 * both from memory, loads the scene and then asks NavMesh for places and a path. The second gives
 * the writer faulty recipes and scenes and looks at the error it returns. The mesh is described by
 * a small JSON recipe that names its scene, so the writer has to hold that scene as well.
 */
#include "engine/assets/Bundle.h"
#include "engine/assets/BundleWriter.h"
#include "engine/physics/NavMesh.h"
#include "engine/physics/SceneNavigation.h"
#include "tests/engine/physics/PhysicsFixture.h"

namespace
{
/// A yard with a pond, built from a mesh and a box, whose navigation mesh is baked when it is packed.
constexpr std::string_view c_yard = R"({
    "navigation": {"mesh": {"asset": "yard.navmesh"}, "areaCosts": {"Water": 5}},
    "objects": [
        {"name": "ground", "position": [100, 19, 0], "components": [
            {"type": "MeshCollider", "fields": {"mesh": {"asset": "plate.asset"}}},
            {"type": "NavMeshSurface"}]},
        {"name": "pond", "position": [120, 19.6, 0], "components": [
            {"type": "BoxCollider", "fields": {"size": [10, 1, 20]}},
            {"type": "NavMeshSurface", "fields": {"area": "Water"}}]},
        {"name": "roof", "position": [130, 20.5, 0], "components": [
            {"type": "BoxCollider", "fields": {"size": [9, 1, 9]}}]}
    ]
})";
// Together with the ground's position the plate lies at y = 20, from x = 95 to 145 and z = -20 to
// 20. The pond covers 115 to 125 of it and rises to 20.1.
constexpr std::string_view c_plate = R"({"type": "Mesh", "fields": {
    "vertices": [[-5, 1, -20], [-5, 1, 20], [45, 1, 20], [45, 1, -20]],
    "subMeshes": [{"triangles": [0, 1, 2, 0, 2, 3]}]
}})";

class NavMeshFileTest : public PhysicsTest
{
};
} // namespace

TEST_F(NavMeshFileTest, PackingBakesTheSceneAndLoadingItBringsTheMesh)
{
    BundleWriter writer;
    writer.Add("scenes", "yard.navmesh", R"({"scene": "yard.scene", "settings": {"radius": 0.2}})");
    writer.Add("scenes", "yard.scene", std::string(c_yard));
    writer.Add("maps", "plate.asset", std::string(c_plate));
    // The scene in one bundle needs the plate in the other, so baking has to look beyond the
    // bundle being written.
    Result<std::string> maps = writer.Write("maps"), scenes = writer.Write("scenes");
    ASSERT_TRUE(maps) << maps.error();
    ASSERT_TRUE(scenes) << scenes.error();

    // Both bundles are open before the load, as the scene's collider takes its mesh from the other
    // one.
    Ref<Bundle> map = *Bundle::OpenBytes(*maps), scene = *Bundle::OpenBytes(*scenes);
    EXPECT_THAT(scene->scenePaths(), testing::ElementsAre("yard.scene"));
    // Only the scene is listed by name; the navigation mesh it uses is not.
    EXPECT_THAT(writer.written("scenes").names, testing::ElementsAre("yard.scene"));
    Ref<SceneOperation> loading = Scenes::Load("yard");
    // Loading takes several steps, and scene() is looked at only once it is done.
    StepUntil([&] { return loading->done(); });
    ASSERT_TRUE(loading->scene()) << loading->error();

    scene->Unload(true); // the open scene keeps its ways

    NavMeshHit hit;
    ASSERT_TRUE(NavMesh::SamplePosition({120, 20, 0}, hit, 1));
    // The mask is a single bit, that of the area under the point.
    EXPECT_EQ(hit.mask, 1 << NavMeshAreas::Find("Water"));
    EXPECT_EQ(NavMeshAreas::Cost(NavMeshAreas::Find("Water")), 5);
    // The roof stands on the plate here, from y = 20 to 21, but has no NavMeshSurface. If it
    // counted, this place would be blocked.
    ASSERT_TRUE(NavMesh::SamplePosition({130, 20, 0}, hit, 1)) << "only what has a surface takes part";
    EXPECT_EQ(hit.mask, 1 << NavMeshAreas::Find("Walkable"));
    Ref<NavMeshPath> path = New<NavMeshPath>();
    // The ends are near opposite corners of the plate, and -1 allows all areas.
    EXPECT_TRUE(NavMesh::CalculatePath({97, 20, -15}, {143, 20, 15}, -1, *path));
    EXPECT_EQ(path->status, NavMeshPathStatus::Complete);
}

TEST_F(NavMeshFileTest, FaultsAreToldWhenPacking)
{
    // Builds a scene of one box with a surface. The size goes in as raw JSON and so needs its
    // brackets, while the area is put between quotes here.
    auto block = [](std::string size, std::string area)
    {
        return R"({"objects": [{"components": [{"type": "BoxCollider", "fields": {"size": )" + size +
               R"(}}, {"type": "NavMeshSurface", "fields": {"area": ")" + area + R"("}}]}]})";
    };
    struct
    {
        std::string recipe, reason;
    } cases[] = {{R"({"scene": "nowhere.scene"})", "there is no SceneFile \"nowhere.scene\""},
                 {R"({"scene": "empty.scene"})", "has no ground to walk on"},
                 {R"({"scene": "empty.scene", "speed": 3})", "speed"},
                 {R"({"scene": "empty.scene", "settings": {"cellSize": 0}})", "settings"},
                 {R"({"scene": "lava.scene"})", "there is no navigation area \"Lava\""},
                 {R"({"scene": "vast.scene"})", "too wide"},
                 {"NVM1 and then nothing", "it ends too early"},
                 {"nonsense", ""}};
    for (const auto& one : cases)
    {
        BundleWriter writer;
        // A scene without objects is valid, so the recipes that name it fail for other reasons: no
        // ground, an unknown field or a bad setting.
        writer.Add("scenes", "empty.scene", "{}");
        writer.Add("scenes", "lava.scene", block("[9, 1, 9]", "Lava"));
        writer.Add("scenes", "vast.scene", block("[1e20, 1, 9]", "Walkable"));
        // The recipe goes into another bundle than its scenes, and only that bundle is written.
        writer.Add("maps", "yard.navmesh", one.recipe);
        Result<std::string> maps = writer.Write("maps");
        ASSERT_FALSE(maps) << one.recipe;
        // The message must name the bundle and the asset, so that whoever packs can find the
        // fault.
        EXPECT_THAT(maps.error(), testing::HasSubstr("maps/yard.navmesh: "));
        EXPECT_THAT(maps.error(), testing::HasSubstr(one.reason));
    }
}
