/*
 * Checks the displays that hang over entities and over places: the order in which they load, how
 * they turn, which bone they follow and what remains when they are used again. Displays are
 * created through the manager and get their view some steps later, so the tests step until the
 * view, bar or material is there before they look at it. Values given earlier have to wait for the
 * view. A display that was put away comes back when its guid is passed to the create call, and
 * must then have lost the traces of its former owner.
 */
#include "client/core/LateOrder.h"
#include "client/world/displays/EntityHUDObject.h"
#include "client/world/displays/SceneHUDObject.h"
#include "engine/objects/Register.h"
#include "tests/client/world/WorldFixture.h"

using namespace RirUdero;

namespace
{
/// A camera that turns after everybody has moved.
class TurningCamera : public Component
{
    REGISTERED(TurningCamera)

protected:
    // Ten degrees in each frame, far more than the 0.1 that the test allows, so a name turned
    // before the camera is found out.
    void LateUpdate() override { transform()->Rotate({0, 10, 0}); }
};
} // namespace

REGISTER(TurningCamera, Component)
{
    // Gives the camera a fixed place among the late updates. A name has to be turned after it to
    // face the same way in the same frame.
    c.ExecutionOrder(LateOrder::c_cameraRig);
}

/// Names over heads, marks over places.
class DisplaysTest : public WorldTest
{
protected:
    void SetUp() override
    {
        WorldTest::SetUp();
        files.push_back({"name.prefab", R"({"rect": {}})"});
        for (const char* line : {"ui_boss_twglow_xian 1.mat", "ui_boss_fz 3.mat"})
            files.push_back({line, R"({"shader": {"asset": "body.shader"}})"});
        Offer(files);
        // Made after the base has set up the world, and before a test asks for its first name.
        Manager::headHudContainer = Ref(SceneObject::Make("plates")->transform());
    }
};

TEST_F(DisplaysTest, NamesLoadByTheRankOfTheirOwners)
{
    std::map<std::int32_t, int> ranks;
    std::vector<int> loaded;
    // Loading ends in a later step, when the rank has been noted under the guid. An unknown guid
    // would count as rank 0.
    Manager::onHUDCompleteEvent = [&](std::int32_t name) { loaded.push_back(ranks[name]); };
    // The ranks are mixed so that neither the order of creation nor its reverse gives the expected
    // 3, 2, 1, 0.
    for (const int rank : {1, 3, 0, 2})
    {
        GMEntity& entity = Add(float(rank), 0);
        entity.visibleHUDPriority = rank;
        ranks[Manager::HUD_CreateHeadHUDObject(0, entity.entityId(), "name.prefab", -1, 0, false)->guid] =
            rank;
    }
    StepUntil([&] { return loaded.size() == ranks.size(); });
    EXPECT_THAT(loaded, testing::ElementsAre(3, 2, 1, 0));
}

TEST_F(DisplaysTest, NamesFaceTheCameraOfTheirOwnFrame)
{
    SceneObject& eye = *SceneObject::Make("eye");
    Manager::HUD_SetCamera(eye.AddComponent<Camera>(), 0);
    eye.AddComponent<TurningCamera>();
    const EntityHUDObject& name =
        *Manager::HUD_CreateHeadHUDObject(0, Add(0, 0).entityId(), "name.prefab", -1, 0, false);
    StepUntil([&] { return name.viewGameObject() != nullptr; });
    // One more frame, in which the camera turns again and the loaded name has to follow it.
    Step();
    EXPECT_NEAR(name.transform()->eulerAngles().y, eye.transform()->eulerAngles().y, 0.1f);
}

TEST_F(DisplaysTest, NamesFindTheirBoneInEachBody)
{
    GMEntity& entity = Add(0, 0);
    EntityHUDObject& name =
        *Manager::HUD_CreateHeadHUDObject(0, entity.entityId(), "name.prefab", -1, 0, false);
    // Asked for before there is a body, so the bone cannot be found yet and the name falls back to
    // the null offset.
    name.SetTargetBoneName("Head", -1);
    EXPECT_TRUE(name.enabledNullOffset);
    StepUntil([&] { return entity.skinInitialized(); });
    // The second body replaces the first, so the name must let go of a bone it had already found
    // and look for it again.
    for (const char* body : {"hero_tpose.prefab", "rider_tpose.prefab"})
    {
        entity.Skin_SetAvatarPart(0, body, {}, {}, {}, {}, {}, {}, 3, {}, true);
        const XAvatarPart& part = *entity.Utility_GetPartByType(-1, true);
        StepUntil([&] { return part.curAssetName() == body; });
        // The part has its new body by now; the name takes over the bone in the following step.
        Step();
        EXPECT_EQ(name.target, part.GetBone("Head")) << body;
        EXPECT_FALSE(name.enabledNullOffset);
    }
}

TEST_F(DisplaysTest, NamesAreOutOfSightWhileTheirOwnersAreCached)
{
    GMEntity& entity = Add(3, 0);
    const std::int32_t id = entity.entityId();
    const EntityHUDObject& name = *Manager::HUD_CreateHeadHUDObject(0, id, "name.prefab", -1, 0, false);
    StepUntil([&] { return name.viewGameObject() != nullptr; });
    // The place is passed by value, so it is the one from before the two steps.
    const auto isOver = [&](Vector3 place)
    {
        Steps(2);
        return glm::distance(name.transform()->position(), place) < 5;
    };
    EXPECT_TRUE(isOver(entity.worldPosition()));
    Manager::CacheEntity(id);
    // A name left without its owner could easily end up at the origin, in plain view. It has to be
    // far off to the side instead.
    EXPECT_FALSE(isOver(c_zero));
    EXPECT_LT(name.transform()->position().x, -1000);
    // The same id comes back, and its name returns with it without being created again.
    Manager::CreateCacheEntity(2, id);
    entity.SetPosition(5, c_floor, 0);
    EXPECT_TRUE(isOver(entity.worldPosition()));
}

TEST_F(DisplaysTest, LinesAreDrawnWithTheirMaterials)
{
    SceneHUDObject& mark = *Manager::HUD_CreateSceneHUDObject(1, 7, "name.prefab", -1, 0);
    EXPECT_EQ(mark.gameObject()->name(), "name.prefab_1_" + std::to_string(mark.guid));
    mark.DrawLine(0, c_floor, 0, 5, c_floor, 0);
    // Materials load in later steps. The line and its outline each get their own, which the next
    // check tells apart.
    StepUntil([&]
              { return mark.lineRenderer()->sharedMaterial() && mark.outLineRenderer()->sharedMaterial(); });
    EXPECT_NE(mark.lineRenderer()->sharedMaterial(), mark.outLineRenderer()->sharedMaterial());

    // Put away, it is used again for another place.
    const auto lines = [&]
    { return mark.gameObject()->GetComponentsInChildren(ClassOf<LineRenderer>()).size(); };
    EXPECT_EQ(lines(), 2u);
    Manager::HUD_CacheSceneHUDObject(1, 7);
    // Passing the guid asks for the display that was put away, where -1 in the other calls names
    // none. The same object must come back.
    EXPECT_EQ(Manager::HUD_CreateSceneHUDObject(1, 8, "name.prefab", mark.guid, 0), &mark);
    Step();
    // The former place's line and outline must be gone, or they would show at the new place until
    // something is drawn there.
    EXPECT_EQ(lines(), 0u);
    mark.DrawLine(0, c_floor, 0, 5, c_floor, 0);
    // No waiting this time: the materials were loaded for the first line and are there at once.
    EXPECT_TRUE(mark.lineRenderer()->sharedMaterial());
}

TEST_F(DisplaysTest, AWoundedOnesBarIsNeverFull)
{
    files.push_back({"plate.prefab", R"({"rect": {}, "children": [{"name": "bar", "rect": {}, "children": [
        {"name": "progress_img", "rect": {}, "components": [{"type": "XGUI::XImage"}]},
        {"name": "progress_tween_img", "rect": {}, "components": [{"type": "XGUI::XImage"}]}]}]})"});
    Offer(files);
    GMEntity& entity = Add(0, 0);
    EntityHUDObject& plate =
        *Manager::HUD_CreateHeadHUDObject(0, entity.entityId(), "plate.prefab", -1, 0, false);
    // The value has to be kept until the prefab has loaded and then reach both images, or a
    // wounded owner would show a full bar.
    plate.SethpBarValue(0.3f, true); // before there is a bar
    StepUntil([&] { return plate.progressImg(); });
    EXPECT_FLOAT_EQ(plate.progressImg()->fillAmount(), 0.3f);
    EXPECT_FLOAT_EQ(plate.progressTweenImg()->fillAmount(), 0.3f);

    // The next owner begins in full health.
    Manager::HUD_CacheHeadHUDObject(0, entity.entityId());
    GMEntity& next = Add(1, 0);
    EXPECT_EQ(Manager::HUD_CreateHeadHUDObject(0, next.entityId(), "plate.prefab", plate.guid, 0, false),
              &plate);
    // Without a reset the bar would still show the 0.3 of the former owner.
    StepUntil([&] { return plate.progressImg(); });
    EXPECT_FLOAT_EQ(plate.progressImg()->fillAmount(), 1);
}
