/*
 * Plays short runs of the player on levels built from text and compares its place and state with
 * values that follow from the layout. Each player test opens a level, starts the game, then
 * alternates key presses with stretches of game time. The floor's top lies at height 0 and the
 * player runs about 3 units a second, so most expected positions are plain arithmetic with a
 * tolerance. Lua listeners are set after the level is open, because the global player exists only
 * from then on. The last test needs no level and steps the timed velocities by hand.
 */
#include "client/minigame/TinyGameUtility.h"
#include "tests/client/minigame/RunnerFixture.h"

using namespace TinyGame;

namespace
{
using PlayerTest = RunnerTest;

TEST_F(PlayerTest, RunsJumpsTwiceAndLands)
{
    Open(Block("Start", -10, 400));
    EXPECT_EQ(place(), Vector3(0, 0.7f, 0)) << "at the origin";
    Run(1);
    EXPECT_EQ(place().x, 0) << "before the game runs";
    Play();
    Run(1);
    EXPECT_TRUE(player->RealOnFloor());
    // Play() has already run 0.1 seconds, so 1.1 seconds at 3 units each give 3.3.
    EXPECT_NEAR(place().x, 3.3f, 0.3f);
    // Half the capsule's height of 1.25 is 0.625; the rest is a small gap above the floor.
    EXPECT_NEAR(place().y, 0.64f, 0.05f);

    Press(Key::Space);
    Run(0.2);
    EXPECT_GT(place().y, 1.2f);
    Press(Key::J);
    // Read after the two frames that Press steps, so the rise measured next belongs to the second
    // jump.
    const float before = place().y;
    Run(0.2);
    EXPECT_GT(place().y, before + 0.5f);
    EXPECT_EQ(player->jumpCounter, 2);
    Press(Key::Space);
    EXPECT_EQ(player->jumpCounter, 2) << "no third one in the air";
    StepUntil([&] { return player->RealOnFloor(); });
    EXPECT_EQ(player->jumpCounter, 0);
    EXPECT_NEAR(place().y, 0.64f, 0.05f);

    Lua("player:Operation_Jump()"); // as a button on the screen does
    Run(0.1);
    EXPECT_FALSE(player->OnFloor());
    manager->SetState(GameState::Pause);
    // Taken in mid-air and later compared without tolerance: a single physics step during the
    // pause would show.
    const Vector3 held = place();
    Run(5);
    Step(5);
    EXPECT_EQ(place(), held);
    manager->SetState(GameState::Running);
    StepUntil([&] { return player->RealOnFloor(); });
    EXPECT_GT(place().x, held.x);
}

TEST_F(PlayerTest, DashesOnTheGroundAndCatchesUpWithItsCamera)
{
    Open(Block("Start", -10, 400));
    Play();
    Run(0.3);
    const float from = place().x;
    Press(Key::K);
    EXPECT_TRUE(player->IsDashing());
    // Dashing swaps the collider's size, so whatever reads the capsule during a dash sees other
    // measures than on a normal run.
    EXPECT_EQ(player->capsuleCollider2d->size(), player->dashColliderSize);
    Run(0.8);
    EXPECT_FALSE(player->IsDashing());
    EXPECT_GT(place().x - from, 3.2f) << "without a dash it is 2.6";

    player->rig->velocity = {};
    // The camera spot is put 2.5 units ahead and UpdateVelocity is called directly, with no frame
    // between, so nothing else can move the spot or the player. The expected 4.5 is one and a half
    // times the usual 3: the player hurries when it lags behind.
    manager->cameraSpot->setPosition(place() + Vector3(2.5f, 0, 0));
    player->UpdateVelocity(0.01f);
    EXPECT_NEAR(player->rig->velocity.x, 4.5f, 0.01f);
}

TEST_F(PlayerTest, DropsThroughAThinFloorHangsAndClimbsBack)
{
    Open(Block("Start", -10, 400, {}, "TinyGame::TPlatformBlock", "{}", c_thinFloor));
    Play();
    Run(0.3);
    ASSERT_TRUE(player->IsEdgeCollider2DGround());
    Press(Key::Down);
    Run(0.5);
    EXPECT_TRUE(player->IsHanging());
    // The mirror image of standing: the floor is a line at height 0, so the capsule's centre hangs
    // about half its height below it.
    EXPECT_NEAR(place().y, -0.65f, 0.12f);
    Run(1);
    EXPECT_NEAR(place().y, -0.65f, 0.12f) << "it stays below";
    EXPECT_TRUE(player->m_lastCanUp);
    Press(Key::Space); // climbs, since it cannot jump from there
    Run(0.5);
    EXPECT_FALSE(player->IsHanging());
    EXPECT_NEAR(place().y, 0.65f, 0.12f);
    Press(Key::Space);
    Run(0.1);
    EXPECT_GT(place().y, 1) << "and jumps again";
}

TEST_F(PlayerTest, AThinFloorEndsForWhomeverItCarries)
{
    // Whether it hangs there, or has just climbed back: behind the floor it falls.
    for (const double climbsAfter : {99.0, 1.2, 1.45, 1.6})
    {
        // The first block spans x from -10 to 6. The second gets an empty floor text, so there is
        // nothing to stand on or hang from behind it.
        Open(Block("Start", -10, 16, {}, "TinyGame::TPlatformBlock", "{}", c_thinFloor) + "," +
             Block("Gap", 6, 100, {}, "TinyGame::TPlatformBlock", "{}", ""));
        Play();
        Run(0.2);
        Press(Key::Down);
        Run(std::min(climbsAfter, 1.0));
        ASSERT_TRUE(player->IsHanging());
        if (climbsAfter < 9)
        {
            Run(climbsAfter - 1);
            Press(Key::Space);
        }
        Run(2.5);
        EXPECT_FALSE(player->IsHanging()) << climbsAfter;
        EXPECT_FALSE(player->OnFloor()) << climbsAfter;
        EXPECT_LT(place().y, -2) << climbsAfter;
        // The next pass opens a level of its own, and Open takes the manager from a static
        // instance, so this one must be gone first.
        DestroyNow(level);
    }
}

TEST_F(PlayerTest, AWallStopsItAndALedgeLetsItGo)
{
    const std::string wall = R"({"name": "Wall", "layer": "Floor", "position": [13, 2, 0],
        "components": [{"type": "BoxCollider2D", "fields": {"size": [1, 5]}}]})";
    Open(Block("Start", -10, 30, wall));
    Play();
    Run(2);
    EXPECT_TRUE(player->IsObstructed());
    // The wall stands at 13 in a block that begins at -10, so its centre is at 3 and its near face
    // at 2.5. Less the capsule's half width of 0.3 that leaves 2.2.
    EXPECT_NEAR(place().x, 2.2f, 0.1f);
    // Sets the player down behind the wall, whose far face is at 3.5. The floor ends at 20, some
    // 5.3 seconds away, so the rest of the seven seconds is the fall, which must be told once and
    // not in each frame.
    Lua(R"(player.transform.position = native.Vector3(4, 0.7, 0)
        falls = 0
        player.onFallBegin = function() falls = falls + 1 end)");
    Run(7);
    EXPECT_LT(place().y, -1) << "over the ledge";
    EXPECT_EQ(Lua("return falls"), "1");
}

TEST_F(PlayerTest, FallsWhenItsFloorEnds)
{
    Open(Block("Start", -10, 400));
    Play();
    Run(0.5);
    ASSERT_TRUE(player->RealOnFloor());
    // An infinite speed for five frames must not leave a broken position behind: with a NaN height
    // the last comparison would fail.
    player->runningSpeedMagnitude = INFINITY;
    Run(0.1);
    player->runningSpeedMagnitude = 3;
    Lua("native.Object.Destroy(player:GetCurrentFloorCollider().sceneObject)");
    Run(0.5);
    EXPECT_FALSE(player->OnFloor());
    EXPECT_LT(place().y, -0.3f) << "it does not sink, it falls";
}

TEST_F(PlayerTest, TellsOnceWhenItHasLeftTheView)
{
    Open(Block("Start", -10, 12));
    Lua("seen = '' player.onOutOfSight = function(side) seen = seen .. side end");
    Play();
    Run(8);
    EXPECT_EQ(Lua("return seen"), "3") << "below";
    Lua(R"(native.TinyGame.TinyGameUtility.ResetPlayerPosition())");
    EXPECT_LT(place().x, 20);
}

TEST_F(PlayerTest, TimedActionsTellAllTheirMoments)
{
    Open(Block("Start", -10, 400));
    Play();
    // The listeners disturb on purpose. Each update of any action adds one of type 6 while the
    // actions are being stepped, and the Complete listener raises an error after noting its
    // letter. Only type 3 is noted, so the text stays readable.
    Lua(R"(heard = ''
        local actions = native.TinyGame.ExtraActionExtension
        for _, name in ipairs{"Begin", "Update", "Complete", "Remove"} do
            player["onActionControl" .. name] = function(action)
                if action.actionType == 3 then heard = heard .. name:sub(1, 1) end
                if name == "Complete" then error("broken listener") end
                if name == "Update" then actions.ExtraActionMapAdd(player, 6, 1) end -- changes the list in its step
            end
        end
        actions.ExtraActionMapAdd(player, 3, 0.03))");
    Run(0.2);
    // One begin, three updates, since 0.03 seconds are three fixed steps of 0.01, then complete
    // and remove. The R shows that the error in the listener before it stopped nothing.
    EXPECT_EQ(Lua("return heard"), "BUUUCR");
    EXPECT_FALSE(TakeLog("broken listener").empty());
}

TEST(ExtraControlTest, VelocitiesFadeShrinkOrHold)
{
    struct Case
    {
        float damp, after; ///< half of its time
    };
    // Halfway, a damp of -1 has faded 10 evenly to 5, and 0 has held it. A damp of 2 takes 2 *
    // 0.01 of the rest in each step: 10 * 0.98^50 is about 3.64.
    for (const Case& each : {Case{-1, 5}, Case{0, 10}, Case{2, 3.64f}})
    {
        ExtraVelocity velocity({0, 10}, 1, each.damp);
        for (int i = 0; i < 50; ++i)
            velocity.Update(0.01f);
        EXPECT_NEAR(velocity.velocity().y, each.after, 0.1f) << each.damp;
        // One step more than the half needs, so that rounding in the sum of the steps cannot leave
        // it just short of the end.
        for (int i = 0; i < 51; ++i)
            velocity.Update(0.01f);
        EXPECT_EQ(velocity.velocity().y, 0) << each.damp;
    }
    // A negative duration means no end, however much time passes.
    ExtraControl resident(-1);
    for (int i = 0; i < 500; ++i)
        resident.Update(1);
    EXPECT_TRUE(resident.IsValid());
}
} // namespace
