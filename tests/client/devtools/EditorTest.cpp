/*
 * Drives the editor tools through real frames: the tests post input, step the scene, then read the
 * state that the components left behind. The stage is controlled from Lua and its camera by mouse
 * input, while the track bar gets its drag calls directly. The character bench is worked through
 * its on-screen button, and the camera sweep needs nothing but time. Posted input is followed by a
 * step before a result is read, so that a frame can take it up.
 */
#include "client/avatar/parts/XAvatarBodyPart.h"
#include "client/devtools/editor/LineGrid.h"
#include "client/devtools/editor/SceneCameraProfiler.h"
#include "client/devtools/editor/XAvatarTest.h"
#include "client/devtools/editor/XEditorScene.h"
#include "client/devtools/editor/XEditorSkillTrackDrag.h"
#include "client/scene/camera/MMOCamera.h"
#include "engine/device/Input.h"
#include "engine/ui/PointerEvent.h"
#include "tests/client/PackageAssets.h"
#include "tests/engine/ui/UIFixture.h"

namespace
{
// UITestOf takes the package fixture as its base, so one test can use both Add for interface
// objects and Offer for package files.
class EditorTest : public UITestOf<PackageAssetsTest>
{
};

TEST_F(EditorTest, TheStageHasGridsAndACamera)
{
    Lua("stage = native.XEditorScene.Instance stage.groundGridSize = 10 stage.groundGridVisible = true");
    EXPECT_EQ(Lua("return stage.groundGridSize .. tostring(stage.groundGridVisible)"), "10true");
    // Asking twice for one name has to give the same line, so a lookup must not make a second one.
    EXPECT_EQ(Lua("return stage:TryGetGridAssistLine('a') == stage:TryGetGridAssistLine('a')"), "true");
    EXPECT_EQ(Lua("return stage:TryGetGridAssistLine('')"), "nil");
    TakeLog("XEditorScene::SetGridAssistLine name IsNullOrEmpty");

    // The camera needs time to settle; after these frames its distance is accepted within 0.5 of
    // 15.
    Steps(60);
    auto* rig = Scenes::FindComponent<MMOCamera>();
    const Transform& target = *Scenes::FindObject("XEditorScene/FocusTarget")->transform();
    // Taken before the drag, so that the expected shift is measured along the camera's axis as it
    // was when the mouse began to move.
    const Vector3 right = rig->mcamera()->transform()->right();
    EXPECT_NEAR(rig->currentDist(), 15, 0.5);
    Input::PostMousePosition({5000, 5000}); // off the interface
    Input::PostMouseButton(2, true);
    Step();
    Input::PostAxis("Mouse X", 1);
    Step();
    EXPECT_NEAR(glm::distance(target.position(), -1.5f * right), 0, 0.01)
        << "half of the least distance, to the left";
}

TEST_F(EditorTest, ABarOnATrackMovesAndStretches)
{
    auto& track = Add<RectTransform>("track", {500, 40});
    auto& bar = Add<XEditorSkillTrackDrag>("bar", {150, 40}, {0, 0}, &track);
    RectTransform& rect = *RectTransform::Of(bar.transform());
    // With the pivot on the left edge, local x runs from 0 to 500 along the track. The bar's pivot
    // and anchors are on the left as well, so its anchored x is the distance between the two left
    // edges, and the case table can use one scale.
    track.setPivot({0, 0.5f});
    rect.setPivot({0, 0.5f});
    rect.setAnchorMin({0, 0.5f});
    rect.setAnchorMax({0, 0.5f});
    int told = 0;
    bar.onDragChange = [&](std::int32_t part) { told = part; };
    Step();
    // Grabbing the middle reports part 3 and moves the bar: 75 to 475 would shift it by 400, but
    // 500 - 150 leaves 350. The right end is part 2: 145 to 45 would leave a width of 50, yet 100
    // is kept. The left end is part 1 and holds the right edge still: from 50 with width 150 that
    // edge is 200, so pulling to 120 gives left 100 and width 100, and pulling past zero gives
    // left 0 and width 200.
    const struct
    {
        float left, width, from, to; ///< in the track
        int part;
        float newLeft, newWidth;
    } cases[] = {{0, 150, 75, 475, 3, 350, 150},  {0, 150, 75, -300, 3, 0, 150},
                 {0, 150, 145, 45, 2, 0, 100},    {0, 150, 145, 900, 2, 0, 500},
                 {50, 150, 55, 120, 1, 100, 100}, {50, 150, 55, -20, 1, 0, 200}};
    for (const auto& test : cases)
    {
        // The cases share one bar, so its place and width are set again before each drag.
        rect.setAnchoredPosition({test.left, 0});
        rect.SetSizeWithCurrentAnchors(0, test.width);
        auto point = [&](float x) { return Vector2(track.TransformPoint({x, 0, 0})); };
        PointerEvent event;
        event.pressPosition = point(test.from);
        Input::PostMousePosition(event.pressPosition);
        Step();
        bar.OnBeginDrag(event);
        // Only the posted mouse position changes; the event still carries the press position. The
        // step lets the new position arrive before OnDrag is called.
        Input::PostMousePosition(point(test.to));
        Step();
        bar.OnDrag(event);
        bar.OnEndDrag(event);
        EXPECT_EQ(told, test.part);
        EXPECT_NEAR(rect.anchoredPosition().x, test.newLeft, 0.01) << test.to;
        EXPECT_NEAR(rect.size().x, test.newWidth, 0.01) << test.to;
    }
}

TEST_F(EditorTest, ABenchDressesACharacter)
{
    std::vector<ContentFile> models;
    // The bench's own default list names the models, so the offered files match what it will ask
    // for. The range is bound to a data member of the temporary, which keeps that temporary alive
    // for the loop; a getter returning a reference would not.
    for (const std::string& name : XAvatarTest().bodys)
        models.push_back({name, "{}"});
    Offer(models);
    auto* bench = SceneObject::Make("bench")->AddComponent<XAvatarTest>();
    Step();
    const RirUdero::XAvatar& avatar = *bench->avatar();
    EXPECT_EQ(avatar.avatarParts().size(), 4u);
    // The fifth press comes back to the first name, which shows that the choice wraps around at
    // the end of the list.
    for (const char* name : {"n_bh_tpose.prefab", "n_blxr_tpose.prefab", "n_ce_tpose.prefab",
                             "m_1jzq_tpose.prefab", "n_bh_tpose.prefab"})
    {
        Gui::Press("改变身体");
        Step();
        EXPECT_EQ(avatar.GetPart(1)->assetName(), name);
    }
    // With an empty list there is no next body to choose, and a press must still get through its
    // frame.
    bench->bodys.clear();
    Gui::Press("改变身体");
    Step();
    auto* keys = avatar.sceneObject()->AddComponent<XAvatarTestQuality>();
    // The new component gets a frame of its own before the key is posted.
    Step();
    Input::PostKey(Key::K, true);
    Step();
    EXPECT_TRUE(keys->isexName);
    EXPECT_EQ(avatar.bodyPart()->animationExName(), "zuijiu");
}

TEST_F(EditorTest, EachCameraTurnsOnce)
{
    SceneObject* root = SceneObject::Make("sweep");
    // The cameras have to be children of the root before the profiler is added: the two checks
    // after AddComponent run without a step, so the choice of the first camera is made right
    // there.
    SceneObject* cameras[] = {SceneObject::Make("a", root->transform()),
                              SceneObject::Make("b", root->transform())};
    root->AddComponent<SceneCameraProfiler>();
    EXPECT_TRUE(cameras[0]->activeSelf());
    EXPECT_FALSE(cameras[1]->activeSelf());
    // 181 frames of 0.1 make 18.1 seconds, enough for one camera to finish and hand over to the
    // next. The second round ends with both cameras off, so the sweep does not start again.
    Steps(181, 0.1);
    EXPECT_FALSE(cameras[0]->activeSelf());
    EXPECT_TRUE(cameras[1]->activeSelf());
    Steps(181, 0.1);
    EXPECT_FALSE(cameras[1]->activeSelf());
    EXPECT_EQ(cameras[0]->tag, "MainCamera");
}
} // namespace
