/*
 * Follows entities through their life: creation in turn, deletion, being put away and brought
 * back, hiding, and the calls that scripts make on them. The manager hands out entities at once,
 * while bodies and destroyed objects take effect in later steps, so most checks are separated by
 * steps. Events are caught in local lists or answered with deletions to show what listeners may
 * do. The last test leaves entities aside and asks for floors and waters at several heights.
 */
#include "engine/rendering/device/DebugDraw.h"
#include "tests/client/world/WorldFixture.h"

using namespace RirUdero;
using testing::ElementsAre;

namespace
{
class EntitiesTest : public WorldTest
{
};

TEST_F(EntitiesTest, BodiesComeInTurnAndEndWithTheirEntities)
{
    std::vector<std::int32_t> created;
    GMEntity::onCreateEvent.Add([&](std::int32_t id) { created.push_back(id); });
    const std::int32_t first = Add(0, 0).entityId(), second = Add(2, 0).entityId();
    // Stops at the first body, at most ten steps on. The step after it must not bring the second
    // one.
    StepUntil([&] { return created.size() == 1; }, 10);
    Step();
    EXPECT_EQ(created.size(), 1u) << "one every second frame";
    Steps(3);
    EXPECT_THAT(created, ElementsAre(first, second));

    // The reference turns false when its object is destroyed, which happens in the step after the
    // deletion. The id is unknown at once, so a second deletion returns false.
    const Ref<SceneObject> object = Manager::GetEntity(first)->gameObject();
    EXPECT_TRUE(Manager::DeleteEntity(first));
    EXPECT_FALSE(Manager::DeleteEntity(first));
    EXPECT_FALSE(Manager::GetEntity(first));
    Step();
    EXPECT_FALSE(object);
    const GMEntity& next = Add(5, 5);
    // Numbers go on rising and a deleted one is not given out again. The new entity must also
    // begin without a body and at its own place.
    EXPECT_GT(next.entityId(), second);
    EXPECT_FALSE(next.skinInitialized());
    EXPECT_EQ(next.localPosition().x, 5);
}

TEST_F(EntitiesTest, OnePutAwayComesBackUnderItsNumber)
{
    GMEntity& entity = Add(0, 0);
    const std::int32_t id = entity.entityId();
    EXPECT_TRUE(Manager::CacheEntity(id));
    EXPECT_FALSE(Manager::GetEntity(id));
    EXPECT_FALSE(entity.gameObject()->activeSelf());
    Steps(3);
    // The very same object comes back under its old number, but it has to wait for its body again.
    EXPECT_EQ(Manager::CreateCacheEntity(2, id), &entity);
    EXPECT_EQ(entity.entityId(), id);
    StepUntil([&] { return entity.skinInitialized(); }, 10);
    EXPECT_TRUE(entity.gameObject()->activeSelf());
    // An id that was not put away leaves a message in the log, which is taken out here.
    Manager::CreateCacheEntity(2, 4711);
    TakeLog("cache not hit etype = 2 id = 4711");
}

TEST_F(EntitiesTest, ScriptsMayEndAnyEntityInAnyStep)
{
    std::vector<std::int32_t> ids;
    for (int i = 0; i < 6; ++i)
    {
        GMEntity& entity = Add(float(i), 0);
        entity.movement.movecallLevel = 2;
        // Each one walks off along z, so that there are move events to act upon.
        entity.movement.Move_PathPoint(float(i), c_floor, 30, false);
        ids.push_back(entity.entityId());
    }
    std::size_t next = 0;
    EntityMovement::onMoveEvent.Add(
        [&](std::int32_t id, std::int32_t)
        {
            // A listener deletes the next in the list as well as the one that is moving, while
            // movement is being carried out. If the first entity reports first, both calls name it
            // and the second merely returns false. Six events are enough to empty the world.
            if (next < ids.size())
                Manager::DeleteEntity(ids[next++]);
            Manager::DeleteEntity(id);
        });
    Steps(5);
    EXPECT_TRUE(Manager::entityMap().empty());
}

TEST_F(EntitiesTest, HidesForAnyReason)
{
    std::vector<std::string> told;
    GMEntity& entity = Add(0, 0);
    StepUntil([&] { return entity.skinInitialized(); }, 10);
    // A new entity is hidden until it is seen, so the test must start from a state with no reason
    // left to hide.
    ASSERT_EQ(entity.visibleTag(), 0);
    GMEntity::onVisibleEvent.Add([&](std::int32_t, std::int32_t tag, std::int32_t visible)
                                 { told.push_back(std::to_string(tag) + (visible ? "+" : "-")); });
    entity.SetVisible(EntityVisibleTag::Other, false);
    entity.SetVisible(EntityVisibleTag::Fps, false);
    // Hiding sinks the skin far below the world and disables the avatar. The object itself is not
    // what is checked here.
    EXPECT_LT(entity.skinNode()->position().y, -90000);
    EXPECT_FALSE(entity.mainAvatar()->enabled());
    entity.SetVisible(EntityVisibleTag::Other, true);
    EXPECT_FALSE(entity.IsVisible(EntityVisibleTag::None));
    entity.SetVisible(EntityVisibleTag::Fps, true);
    // Reasons add up as bits, and an event comes when the first is set or the last is cleared.
    // Hiding for 8 tells "8-", adding 1024 and clearing 8 tell nothing, and clearing 1024 tells
    // "1024+".
    EXPECT_THAT(told, ElementsAre("8-", "1024+"));
    EXPECT_EQ(entity.skinNode()->localPosition(), Vector3(0));
}

TEST_F(EntitiesTest, ShowsWhoeverLooksForAFaultWhereTheyAre)
{
    Add(3, 4).OnDrawDebug();
    const auto isBeside = [](const DebugDraw::Shape& shape) {
        // Shapes may begin up to 1 away from the entity, with a little room for rounding.
        return glm::distance(shape.from, {3, c_floor, 4}) <= 1.001f;
    };
    EXPECT_TRUE(std::ranges::any_of(DebugDraw::shapes(), isBeside));
}

TEST_F(EntitiesTest, ScriptsUseItsNames)
{
    Add(1, 2);
    EXPECT_EQ(Lua(R"(
        local M, E = native.RirUdero.GMEntityManager, native.RirUdero.GMEntity
        local e = M.CreateEntity(7)
        e:SetPosition(3, 10, 4)
        e:SetVisible(E.EntityVisibleTag.Behaviour, false)
        local x, y, z = e:GetPosition()
        return table.concat({e.entityType, x, y, z, e.visibleTag, tostring(M.GetEntity(e.entityId) == e)}, ' '))"),
              "7 3.0 10.0 4.0 131 true")
        << "hidden until it is in sight";
    StepUntil(
        [&] {
            // The parentheses keep just the first result, the count, and drop the list of places.
            // It reaches 2 when both entities are in sight.
            return Lua("return (native.RirUdero.GMEntityManager.entityCullingGroup:QueryIndices(true, 0))") ==
                   "2";
        });
    // A way of 2.6 in steps of at most 1 takes three pieces and therefore four points. An empty
    // list and nil both give nil, which tostring makes fit for table.concat.
    EXPECT_EQ(Lua(R"(
        local U, V = native.RirUdero.RirUderoUtility, native.Vector3
        local count, places = native.RirUdero.GMEntityManager.entityCullingGroup:QueryIndices(true, 0)
        return table.concat({count, #places, #U.GetPathPoints({V(0, 0, 0), V(2.6, 0, 0)}, 1),
            tostring(U.GetPathPoints({}, 1)), tostring(U.GetPathPoints(nil, 1))}, ' '))"),
              "2 2 4 nil nil");
}

TEST_F(EntitiesTest, FloorsAndWatersAreFoundAtAnyHeight)
{
    // The fixture's own floor would otherwise be found in place of the ones built below.
    DestroyNow(Scenes::FindObject("floor"));
    const auto ask = [&](const std::string& question)
    {
        // The second result may be a number or a vector, whose y is then used. Heights are rounded
        // to tenths, so a floor at -2 reads "true -20".
        return Lua(
            "local U = native.RirUdero.RirUderoUtility local ok, y = " + question +
            " return tostring(ok) .. ' ' .. math.floor((type(y) == 'number' and y or y.y) * 10 + 0.5)");
    };
    for (const int height : {30, 3, 0, -2, -40})
    {
        const auto at = static_cast<float>(height);
        // A box 1 high with its centre half below has its top exactly at the height. The lake is
        // 50 away, so the two do not overlap.
        SceneObject* floor = Box("ground", "Floor", {0, at - 0.5f, 0}, {9, 1, 9}).sceneObject();
        SceneObject* lake = Box("lake", "WaterSurface", {50, at - 0.5f, 0}, {9, 1, 9}).sceneObject();
        Step();
        const std::string found = "true " + std::to_string(height * 10), y = std::to_string(height);
        EXPECT_EQ(ask("U.GetFloorHeight(0, 0, 0)"), found) << "of unknown height";
        EXPECT_EQ(ask("U.GetFloorHeight(0, " + y + ", 0, 1)"), found) << "near by " << y;
        EXPECT_EQ(ask("U.GetFloorHeight(0, " + y + ", 0, 1, 5)"), found) << "with a box " << y;
        EXPECT_EQ(ask("U.GetFloorValidPosition(0, 0, 0, 1)"), found) << y;
        EXPECT_EQ(ask("U.GetWaterSurfaceHeight(50, 0, 0)"), found) << y;
        // Twenty above the floor with a reach of 1 nothing may be found. Five characters are
        // compared, since the height after "false" does not matter.
        EXPECT_EQ(ask("U.GetFloorHeight(0, " + std::to_string(height + 20) + ", 0, 1)").substr(0, 5),
                  "false");
        // Left standing, the boxes of one round would be found in the next, such as the floor at
        // 30 when 3 is asked for.
        DestroyNow(floor);
        DestroyNow(lake);
    }
}
} // namespace
