/*
 * Checks which draws a frame contains and in what order. The tests place cubes before a camera,
 * let frames pass and read the recorded draws by name through Drawn() and Find(), so no pixels are
 * involved. The first two deal with sorting, among renderers and between renderers and canvases.
 * The others deal with what is left out: objects out of view, groups that look too small, and
 * meshes that were asked for in an earlier frame.
 */
#include "engine/rendering/device/DrawList.h"
#include "engine/rendering/light/RenderQuality.h"
#include "engine/rendering/renderers/DetailGroup.h"
#include "tests/engine/rendering/RenderFixture.h"

using testing::ElementsAre;

class DrawOrderTest : public RenderTest
{
};

TEST_F(DrawOrderTest, SortsByRangeThenSortingOrderThenQueueThenDistance)
{
    AddCamera("camera");
    // Queues up to 2500 form the first range and later ones the second. Within a range the sorting
    // order outweighs the queue: "solid above" has queue 2000 but order 7, so it follows "solid
    // late" with queue 2500. At equal order and queue, the first range goes from near to far and
    // the second from far to near.
    struct
    {
        const char* name;
        int queue, sortingOrder;
        float z;
    } cases[] = {{"clear far", 3000, 0, 5},   {"clear near", 3000, 0, 1},  {"clear below", 3000, -1, 1},
                 {"clear later", 3001, 0, 5}, {"solid near", 2000, 0, 1},  {"solid far", 2000, 0, 5},
                 {"solid late", 2500, 0, 1},  {"solid above", 2000, 7, 9}, {"first of second", 2501, 0, 1}};
    for (auto& one : cases)
        AddCube(one.name, {0, 0, one.z}, Lit(one.queue))->sortingOrder = one.sortingOrder;
    Step();
    EXPECT_THAT(Drawn(), ElementsAre("solid near", "solid far", "solid late", "solid above", "clear below",
                                     "first of second", "clear far", "clear near", "clear later"));
}

TEST_F(DrawOrderTest, CanvasesKeepTheirOwnOrderAmongTheRenderers)
{
    // What a canvas lends: three graphics at order 5, one of which is a mask that has to come first of all.
    static Ref<Material> s_plain = Lit(3000), s_late = Lit(3100), s_mask = Lit(2450);
    static bool s_shows;
    static std::vector<Ref<SceneObject>> s_graphics;
    static const std::uint16_t s_triangles[]{0, 1, 2};
    // The source stays registered after the test, so it is added once and reads static variables
    // instead of capturing locals. While s_shows is false it adds nothing to the frames of other
    // tests.
    static const bool s_joined = (AddDrawSource(
                                      [](const View& view, DrawList& list)
                                      {
                                          if (!s_shows || !view.camera)
                                              return;
                                          Draw draw;
                                          draw.inCanvas = true;
                                          draw.sortingOrder = 5;
                                          draw.triangles = s_triangles;
                                          for (std::size_t i = 0; i < s_graphics.size(); ++i)
                                          {
                                              draw.source = s_graphics[i];
                                              // The queues run against the order of adding: 3100
                                              // comes before 3000. The two keep the order in which
                                              // they were added, and the mask with 2450 moves into
                                              // the first range, ahead of even the cube at order
                                              // 4.
                                              draw.material = (i == 0 ? s_late : i == 1 ? s_plain : s_mask);
                                              list.Add(draw);
                                          }
                                      }),
                                  true);
    (void)s_joined;
    for (const char* name : {"late", "plain", "mask"})
        s_graphics.emplace_back(SceneObject::Make(name));
    s_shows = true;
    AddCamera("camera");
    AddCube("below", {}, Lit(3000))->sortingOrder = 4;
    AddCube("model", {}, Lit(3001))->sortingOrder = 5;
    AddCube("above", {}, Lit(3000))->sortingOrder = 6;
    Step();
    s_shows = false;
    s_graphics.clear();
    EXPECT_THAT(Drawn(), ElementsAre("mask", "below", "late", "plain", "model", "above"));
}

TEST_F(DrawOrderTest, VisibleMeansThatACameraOfTheLastFrameHadItInView)
{
    Camera* camera = AddCamera("camera");
    auto* shown = AddCube("shown");
    // The camera stands at z = -10 and looks along +z, so -20 is behind it.
    auto* behind = AddCube("behind", {0, 0, -20});
    auto* disabled = AddCube("disabled");
    disabled->setEnabled(false);
    auto* empty = AddCube("empty");
    empty->GetComponent<MeshFilter>()->setSharedMesh(nullptr);
    auto* hidden = AddCube("hidden");
    hidden->sceneObject()->setLayer(7);
    // Takes layer 7 out of the mask and leaves the other layers in.
    camera->cullingMask = ~(1 << 7);
    Step();
    EXPECT_TRUE(shown->isVisible());
    EXPECT_FALSE(behind->isVisible());
    // A renderer counts as visible by its place alone, even if it is switched off or has no mesh
    // to draw.
    EXPECT_TRUE(disabled->isVisible());
    EXPECT_TRUE(empty->isVisible());
    EXPECT_FALSE(hidden->isVisible());
    camera->setEnabled(false);
    Step();
    EXPECT_FALSE(shown->isVisible());
}

TEST_F(DrawOrderTest, DetailGroupsHideWhatLooksTooSmall)
{
    Camera* camera = AddCamera("camera");
    auto* renderer = AddCube("cube", {0, 0, 10}); // at distance 20 a cube of 1 takes 4.3 % of the height
    auto* group = renderer->sceneObject()->AddComponent<DetailGroup>();
    group->renderers = {renderer};
    group->RecalculateBounds();
    // The cube's share of 0.043 is below 0.1, so the group hides it. With a bias of 3 the share
    // counts as 0.13, and the cube appears.
    group->threshold = 0.1f;
    // From 310 units away the cube's share is about 0.003. Even three times that is far below the
    // threshold, so a shadow can appear only if the other camera's distance decides.
    Camera* shadows = AddCamera("shadows", -1, {0, 0, -300});
    shadows->SetReplacementShader(Shader::Find("Hidden/Internal-Colored"), "");
    Steps(3);
    EXPECT_TRUE(Drawn().empty()) << "neither body nor shadow";
    RenderQuality::settings.detailBias = 3;
    Steps(2);
    EXPECT_EQ(Drawn(camera).size(), 1u);
    EXPECT_EQ(Drawn(shadows).size(), 1u) << "the distance of a camera that takes shadows does not matter";
    camera->cullingMask = 0;
    Steps(2);
    EXPECT_TRUE(Drawn(shadows).empty()) << "nobody sees the body";
    shadows->setEnabled(false);
    camera->cullingMask = -1;
    Step();
    EXPECT_EQ(Drawn().size(), 1u);
    // With the bias back at 1 the group would hide the cube again, so what is drawn now is due to
    // the group being disabled.
    RenderQuality::settings.detailBias = 1;
    group->setEnabled(false);
    Step();
    EXPECT_EQ(Drawn().size(), 1u) << "switched off, it is always drawn";
}

TEST_F(DrawOrderTest, MeshesDrawnForOneFrameTakeACopyOfTheBlock)
{
    AddCamera("camera");
    Ref<PropertyBlock> block = New<PropertyBlock>();
    Ref<Mesh> mesh = Cube();
    mesh->setName("ghost");
    for (float alpha : {0.5f, 0.25f})
    {
        // The same block is filled anew for the second call. The first draw keeps its 0.5 only
        // because DrawMesh() took the values at the time of the call.
        block->SetFloat("_Alpha", alpha);
        Graphics::DrawMesh(mesh, Vector3(0), c_identity, Lit(), 0, block);
    }
    Graphics::DrawMesh(mesh, Vector3(0, 0, -50), c_identity, Lit(), 0);
    Step();
    EXPECT_EQ(Find(RecordedStep::Draw, "ghost", 0).GetFloat("_Alpha"), 0.5f);
    EXPECT_EQ(Find(RecordedStep::Draw, "ghost", 1).GetFloat("_Alpha"), 0.25f);
    // Nothing asks for the mesh again, so the next frame has to be empty.
    Step();
    EXPECT_TRUE(Drawn().empty());
}
