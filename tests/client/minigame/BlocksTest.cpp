/*
 * Plays small levels made of a few blocks and checks how the row of blocks grows, which camera is
 * shown and how game states change. Open builds a level from block descriptions and settings, Play
 * starts it, and Run lets game time pass while the player moves along. The numbers given to a
 * block are its start and its length, so positions can be worked out by hand. Opening another
 * level replaces the manager, so references into the old one must be fetched again.
 */
#include "client/minigame/TinyGameUtility.h"
#include "engine/objects/Random.h"
#include "tests/client/minigame/RunnerFixture.h"

using namespace TinyGame;
using testing::ElementsAre;

namespace
{
class BlocksTest : public RunnerTest
{
protected:
    TBlockRoot& row() { return *manager->blockRoots.at(0); }
    /// The names of the next templates.
    std::vector<std::string> Next(int count)
    {
        std::vector<std::string> names;
        while (count-- > 0)
        {
            const SceneObject* next = row().GetNextBlockPrefab();
            names.push_back(next ? next->name() : "-");
        }
        return names;
    }
};

TEST_F(BlocksTest, TheRowGrowsAheadAndEndsBehind)
{
    Open(Block("A", -5, 10) + "," + Block("B", 5, 10) + "," + Block("C", 15, 10),
         R"({"blockGenerateMode": "DefaultPrefabs"})");
    Play();
    ASSERT_EQ(row().ActiveBlocks.size(), 2u) << "the one below the player, and the next";
    EXPECT_EQ(row().ActiveBlocks[1]->GetHeapPostion().x, 5);
    Run(20);
    // The three templates end at x = 25, so the player can get this far only on blocks that the
    // row has added.
    EXPECT_GT(place().x, 55);
    EXPECT_TRUE(player->RealOnFloor()) << "without a gap";
    // Together with the next check this shows that passed blocks are removed, so a long run does
    // not pile them up.
    EXPECT_LE(row().ActiveBlocks.size(), 4u);
    EXPECT_GT(row().ActiveBlocks.front()->GetTailPostion().x, place().x - 10);
}

TEST_F(BlocksTest, ChoosesTemplatesByItsModes)
{
    Open(Block("A", -5, 10) + "," + Block("B", 5, 10) + "," + Block("C", 15, 10),
         R"({"blockGenerateMode": "DefaultPrefabs"})");
    Step(); // parks the blocks
    row().blockWrapMode = BlockWrapMode::Loop;
    EXPECT_THAT(Next(4), ElementsAre("B", "C", "B", "C"));
    row().blockWrapMode = BlockWrapMode::LoopOne;
    // An index of -1 starts the series again, and B is then the first to come. Loop goes back to B
    // after C, LoopOne repeats C, and Hold gives nothing more.
    row().DefaultBlockIndex = -1;
    EXPECT_THAT(Next(4), ElementsAre("B", "C", "C", "C"));
    row().blockWrapMode = BlockWrapMode::Hold;
    row().DefaultBlockIndex = -1;
    EXPECT_THAT(Next(3), ElementsAre("B", "C", "-"));
    EXPECT_TRUE(row().isBlockEnd());
    // A script can set the indices to anything. The results are not compared; the calls just have
    // to return for a negative and a huge value.
    for (const std::int32_t absurd : {-7, 1 << 30})
    {
        row().DefaultBlockIndex = row().BlockIndex = absurd;
        for (const auto mode : {BlockGenerateMode::DefaultPrefabs, BlockGenerateMode::MultipsPrefabs})
        {
            row().blockGenerateMode = mode;
            Next(2);
        }
    }
}

TEST_F(BlocksTest, AFiniteRowEndsTheGame)
{
    // The end of a short last block is in sight long before the player reaches it.
    for (const float length : {30.0f, 3.0f})
    {
        Open(Block("A", -5, 10) + "," + Block("B", 5, length),
             R"({"blockGenerateMode": "DefaultPrefabs", "blockWrapMode": "Hold"})");
        Lua(R"(states = ""
            native.TinyGame.TinyGameManager.onStateChange = function(new, old) states = states .. tostring(old) .. ">" .. tostring(new) .. " " end)");
        Play();
        Run(1);
        EXPECT_TRUE(manager->isRunning());
        Run(11);
        // The full text shows that each change was told once and in order.
        EXPECT_EQ(Lua("return states"), "Initialize>Running Running>End ");
        EXPECT_FALSE(manager->cameraFollow());
        DestroyNow(level);
    }
}

TEST_F(BlocksTest, TheCameraFollowsTheState)
{
    Open(Block("A", -5, 100));
    const auto active = [] { return VirtualCameraSwitcher::activationCamera->name(); };
    Play();
    EXPECT_EQ(active(), "ZoomOutRunningCamera");
    Run(1);
    // The camera looks 3 units ahead of the player and may lag a little.
    EXPECT_NEAR(manager->Camera()->transform()->position().x, place().x + 3, 0.3f);
    manager->SetState(GameState::Story);
    EXPECT_EQ(active(), "StoryCamera");
    manager->SetState(GameState::Running);
    EXPECT_EQ(active(), "RunningCamera");
    // Numbers out of range and unknown names leave the current camera as it is.
    Lua("game:SwitchCamera(-1) game:SwitchCamera(99) game:SwitchCamera('nobody')");
    EXPECT_EQ(active(), "RunningCamera");
}

TEST_F(BlocksTest, ABlockShowsItsCameraOnceThePlayerIsThere)
{
    const std::string own = R"({"name": "Own", "components": [{"type": "VirtualCamera"}]})",
                      next = R"({"name": "Next", "components": [{"type": "VirtualCamera"}]})";
    Open(Block("A", -5, 10) + "," + Block("B", 5, 100, own), R"({"blockGenerateMode": "DefaultPrefabs"})");
    const auto& brain = *manager->cameraBrain;
    Play();
    EXPECT_EQ(brain.activeCamera()->name(), "ZoomOutRunningCamera") << "the block is there, ahead";
    Run(2);
    EXPECT_EQ(brain.activeCamera()->name(), "Own");

    // Its end leads back to the camera that was shown before, not ahead to that of the next block.
    Open(Block("A", -5, 10, own) + "," + Block("B", 5, 10) + "," + Block("C", 15, 100, next),
         R"({"blockGenerateMode": "DefaultPrefabs"})");
    // The second level has its own manager, so the earlier reference to the camera brain no longer
    // fits.
    const auto& other = *manager->cameraBrain;
    Play();
    std::string shown;
    // The camera is sampled forty times, and a name is added when it differs from the last one.
    // Frames with the same camera thus give one entry.
    for (int i = 0; i < 40; ++i, Run(0.1))
        if (const std::string& name = other.activeCamera()->name(); !shown.ends_with(name))
            shown += " " + name;
    EXPECT_EQ(shown, " Own ZoomOutRunningCamera Next");
}

TEST_F(BlocksTest, WhoHearsOfAStateMaySetAnother)
{
    Open(Block("A", -5, 100));
    // The listener pauses the game from within the change to running. The inner change must win,
    // so the player stays put, while the camera is still that of the running state.
    Lua("native.TinyGame.TinyGameManager.onStateChange = function(new) if new.value == 1 then "
        "game:SetState(3) end end");
    manager->SetState(GameState::Running);
    const Vector3 held = place();
    Run(1);
    EXPECT_TRUE(manager->isPause());
    EXPECT_EQ(place(), held);
    EXPECT_EQ(VirtualCameraSwitcher::activationCamera->name(), "RunningCamera");
}

TEST_F(BlocksTest, TheSameKeysGiveTheSameRun)
{
    std::vector<Vector3> ends;
    for (int run = 0; run < 2; ++run)
    {
        // The seed is set before the level opens, so that everything random in the level starts
        // from the same point in both runs.
        Random::Seed(7);
        Open(Block("A", -5, 10) + "," + Block("B", 5, 10) + "," +
                 Block("C", 15, 10, {}, "TinyGame::TPlatformBlock", "{}", c_thinFloor),
             R"({"blockGenerateMode": "DefaultPrefabs"})");
        Play();
        for (const Key key : {Key::Space, Key::K, Key::Down, Key::Space, Key::Space, Key::K})
        {
            Press(key);
            Run(1);
        }
        ends.push_back(place());
        DestroyNow(level);
        Step();
    }
    // The places are compared exactly. Any dependence on real time or on leftovers of the first
    // run would show here.
    EXPECT_EQ(ends[0], ends[1]);
    // Guards against two equal runs that got nowhere: the player must have reached the third
    // block.
    EXPECT_GT(ends[0].x, 15);
}
} // namespace
