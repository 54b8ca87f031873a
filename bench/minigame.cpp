// uses client/minigame
// 10,000 fixed steps of a level with 3 rows of 6 blocks and 20 entities each, beside the time that they last.

#include "bench/Measure.h"
#include "client/minigame/TBlockRoot.h"
#include "client/minigame/TPlayerEntity.h"
#include "client/minigame/TTriggerEntity.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Scene.h"
#include "engine/physics/EdgeCollider2D.h"

#include <cstdio>

using namespace TinyGame;

namespace
{
// Builds a level of three rows out of plain scene objects, lets the player run in it, and times
// 5,000 frames of that run. Everything is put together while the level is switched off, and the
// manager is then set running. A first stretch of frames goes untimed, so that the start does not
// count. At the end the player's place shows whether there was a run to measure at all.
SceneObject* Child(const char* name, SceneObject* parent, Vector3 place = c_zero)
{
    SceneObject* object = SceneObject::Make(name, parent->transform());
    object->transform()->setLocalPosition(place);
    return object;
}

constexpr float c_length = 12;

void MakeBlock(SceneObject* row, int index)
{
    // Block 0 begins at -6, block 1 at 6 and block 5 at 54. The tail, 12 further on, lies just
    // where the next block begins, so the ground has no gaps.
    SceneObject* block = Child("Block", row, {c_length * index - 6, 0, 0});
    Child("Heap", block);
    Child("Tail", block, {c_length, 0, 0});
    SceneObject* ground = Child("Ground", block);
    ground->setLayer(Layers::Find("Floor"));
    ground->AddComponent<EdgeCollider2D>()->setPoints({{0, 0}, {c_length, 0}});
    for (int i = 0; i < 20; ++i)
    {
        SceneObject* bonus = Child("Bonus", block, {0.5f * i, 3, 0}); // out of the player's way
        bonus->AddComponent<BoxCollider2D>()->setSize(Vector2(0.4f));
        bonus->AddComponent<TBonusEntity>()->attractable = true;
    }
    block->AddComponent<TPlatformBlock>();
}
} // namespace

int main()
{
    SceneObject* level = SceneObject::Make("Level");
    // Stays off until all parts are in place, so that the level starts as a whole.
    level->SetActive(false);
    SceneObject* cameras = Child("Cameras", level);
    Child("CameraSpot", cameras);
    SceneObject* eye = Child("Camera", cameras);
    eye->AddComponent<Camera>()->orthographic = true;
    eye->AddComponent<CameraBrain>();
    Child("RunningCamera", cameras)->AddComponent<VirtualCamera>()->offset = {3, 1, -10};
    Child("Origin", Child("BlockRequire", level), {0, 0.7f, 0});
    SceneObject* runner = Child("Player", Child("Entitys", level));
    runner->tag = "Player";
    auto* body = runner->AddComponent<RigidBody2D>();
    body->gravityScale = 0;
    body->freezeRotation = true;
    runner->AddComponent<CapsuleCollider2D>();
    runner->AddComponent<TPlayerEntity>();
    for (int row = 0; row < 3; ++row)
    {
        // The rows lie at heights 0, -20 and -40, far enough apart that the bonuses of one, 3
        // above its ground, do not reach another.
        SceneObject* blocks = Child("Row", Child("Blocks", level), {0, row * -20.0f, 0});
        blocks->AddComponent<TBlockRoot>()->blockGenerateMode = BlockGenerateMode::DefaultPrefabs;
        for (int i = 0; i < 6; ++i)
            MakeBlock(blocks, i);
    }
    auto* manager = level->AddComponent<TinyGameManager>();
    level->SetActive(true);
    for (const Ref<TBlockRoot>& row : manager->blockRoots)
        row->ExtendTailScale = 8; // holds six at a time
    manager->SetState(GameState::Running);
    // 20 seconds of the game pass before anything is timed.
    for (int i = 0; i < 1000; ++i)
        Frame::Run(0.02);

    constexpr int c_frames = 5000;
    constexpr double c_frame = 0.02; // two steps
    std::size_t blocks = 0;
    for (const Ref<TBlockRoot>& row : manager->blockRoots)
        blocks += row->ActiveBlocks.size();
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < c_frames; ++i)
        Frame::Run(c_frame);
    const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
    // Each frame holds two steps, so 0.5 seconds for all 10,000 of them print as 50 us.
    std::printf("  %zu blocks, the player at %.0f, %.1f us a step\n", blocks, manager->GetPlayerPos().x,
                taken.count() * 1e6 / (2 * c_frames));
    // The row as built ends at 66, so 300 is far beyond it. Without this check a player who stands
    // still would give a good but worthless time.
    if (manager->GetPlayerPos().x < 300)
        return std::puts("  the player did not run"), 1;
    // The frames last 100 seconds of the game, so 10 seconds taken give 1 and half a second gives
    // 0.05.
    Report("a step, against a tenth of its length", taken.count() / (c_frames * c_frame) * 10, 1);
    return Verdict();
}
