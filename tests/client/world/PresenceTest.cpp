/*
 * Checks what listeners and flags report as entities and the player come, go and move: grid
 * points, distance bands, visibility, areas and hot radii. Four of the five tests append each
 * event to a string and compare the whole of it after some steps, so a missing, repeated or
 * misplaced event fails just as a wrong one does.
 */
#include "client/world/presence/GMEntityHotRadiusComponet.h"
#include "client/world/presence/GMEntityNGridComponent.h"
#include "client/world/presence/GMEntityZoneComponet.h"
#include "tests/client/world/WorldFixture.h"

/// Who and what is near the player.
using PresenceTest = WorldTest;

TEST_F(PresenceTest, TheGridFollowsThePlayerAlone)
{
    auto& grid = *Manager::entityNGridComponet.stored();
    std::string told;
    grid.onChangeEvent = [&](std::int32_t point, bool entered)
    { told += std::to_string(point) + (entered ? "+" : "-"); };
    // Points are told by number in the order they were added: 1 is (30, 30), 2 is (150, 150).
    grid.AddElement(30, 30);
    grid.AddElement(150, 150);
    // Added and deleted with no step between, this player must leave no event behind.
    Manager::DeleteEntity(AddPlayer(30, 30).entityId());
    Step();
    EXPECT_EQ(told, "");
    AddPlayer(30, 30);
    Steps(2);
    EXPECT_EQ(told, "1+");

    // Nobody takes the place of a player who has gone.
    Manager::DeleteEntity(Manager::localEntity()->entityId());
    Add(150, 150);
    Steps(2);
    EXPECT_EQ(told, "1+1-");

    AddPlayer(150, 150);
    Steps(2);
    grid.Alloc(200); // the points go with the old cells
    Steps(2);
    EXPECT_EQ(told, "1+1-2+2-");
}

TEST_F(PresenceTest, ScriptsHearHowFarAwaySomebodyIs)
{
    Lua(R"(
        told = ''
        native.RirUdero.GMEntityManager.entityCullingGroup.onDistanceEvent = function(who, band, limits)
            told = told .. who.entityType .. ':' .. band .. '/' .. limits .. ' '
        end)");
    GMEntity& entity = Add(0, 20, 7);
    Steps(3);
    EXPECT_EQ(Lua("return told"), "7:4/5 ");
    entity.SetPosition(0, c_floor, -10);
    Steps(3);
    EXPECT_EQ(Lua("return told"), "7:4/5 7:1/5 ");
}

TEST_F(PresenceTest, WhoeverIsSeenFromTheHipsUpIsThere)
{
    Transform& eye = *Manager::entityCullingGroup->targetCamera()->transform();
    eye.setPosition({0, c_floor + 2, 0});
    // Four units ahead, the middle of the view is 4 * tan(20°), about 1.5, above the eye and so
    // about 3.5 above the floor; the feet lie far below it.
    eye.setEulerAngles({-20, 0, 0}); // looks up a little
    const GMEntity& seen = Add(0, 4);
    const GMEntity& behind = Add(0, -4);
    Steps(3);
    EXPECT_TRUE(seen.cullingVisible());
    EXPECT_FALSE(behind.cullingVisible());
}

TEST_F(PresenceTest, NobodyEntersAnAreaThatAListenerHasJustRemoved)
{
    using Zones = RirUdero::GMEntityZoneComponet;
    GMEntity& entity = Add(0, 0);
    entity.Zone_SetAreaActived(true);
    std::string told;
    std::int32_t second = 0;
    // Both areas cover the same box around the entity. The listener reads the second id by
    // reference, because it is still 0 when "gate" is added.
    const auto area = [&](const char* name)
    {
        return Zones::AddArea(name, 1, 0, c_floor, 0, 4, 4, 4, 0,
                              [&](bool, std::int32_t, std::string entered)
                              {
                                  told += entered;
                                  Zones::RemoveArea(second, "");
                              });
    };
    area("gate");
    second = area("trap");
    Steps(12);
    EXPECT_EQ(told, "gate");
    EXPECT_FALSE(entity.Zone_IsContainsName("trap"));
}

TEST_F(PresenceTest, WhoeverAListenerEndsHasLeft)
{
    auto& radii = *Manager::entityHotRadiusComponet.stored();
    AddPlayer();
    GMEntity& entity = Add(1, 0);
    // Copied because the listener deletes the entity and is called again for its leaving, when the
    // reference may no longer be used.
    const std::int32_t id = entity.entityId();
    entity.HotRadius_SetRadius(0, 5);
    std::string told;
    radii.onHotChange = [&]
    {
        const RirUdero::HotRadiusGroup& group = *radii.groupMap()[0];
        EXPECT_TRUE(group.isChange);
        told += group.enterIds.ContainsKey(id) ? '+' : group.leaveIds.ContainsKey(id) ? '-' : '?';
        Manager::DeleteEntity(id);
    };
    Steps(16);
    EXPECT_EQ(told, "+-");
}
