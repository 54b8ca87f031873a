#include "tests/client/world/WorldFixture.h"

using namespace RirUdero;

namespace
{
class MovementTest : public WorldTest
{
};

TEST_F(MovementTest, WalksByTheStickAndTurnsToWhereItGoes)
{
    GMEntity& player = AddPlayer();
    std::string told;
    player.movecallLevel = 1;
    GMEntity::onMoveEvent.Add([&](std::int32_t, std::int32_t type) { told += std::to_string(type); });
    player.Move_HV(1, 0);
    Steps(100);
    EXPECT_NEAR(player.localPosition().x, 10, 0.3f);
    EXPECT_NEAR(player.localPosition().y, c_floor, 0.1f);
    EXPECT_NEAR(player.transform()->eulerAngles().y, 90, 1);
    player.Move_HV(0, 0);
    Steps(2);
    EXPECT_EQ(told, "10");
    EXPECT_FALSE(player.moveing());
}

TEST_F(MovementTest, GoesWhereTheServerSays)
{
    GMEntity& other = Add(0, 0);
    // The server counts heights last.
    other.Move_SyncSrvPoint(0, 10, c_floor);
    Steps(150);
    EXPECT_NEAR(other.localPosition().z, 10, 0.2f);
    EXPECT_EQ(other.moveMode(), MoveMode::NONE);
    for (const float absurd : {NAN, INFINITY, 1e30f})
    {
        other.Move_SyncSrvPoint(absurd, 10, c_floor);
        other.Move_SyncSrvNextPoint(0, absurd, c_floor, 0, 0, 0);
        other.SetPosition(absurd, 0, 0);
    }
    Steps(5);
    EXPECT_NEAR(other.localPosition().z, 10, 0.2f);
}
} // namespace
