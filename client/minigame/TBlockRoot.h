#pragma once

#include "client/minigame/TActionEvent.h"
#include "client/minigame/TBlock.h"

namespace TinyGame
{

/// A row of blocks: makes the next one when the player reaches the newest, ends the oldest once it is well behind, and
/// scrolls them all toward the player.
class TBlockRoot : public Component
{
    REGISTERED(TBlockRoot)

public:
    BlockWrapMode blockWrapMode = BlockWrapMode::Loop;
    BlockGenerateMode blockGenerateMode = BlockGenerateMode::MultipsPrefabs;
    bool Moveable = true;
    Vector3 MoveDirection{-1, 0, 0};
    Vector3 MoveSpeed{3, 0, 0}; ///< for the level data
    float MoveSpeedScale = 1;   ///< 1 keeps the blocks still, 0 scrolls them at the player's speed
    float ExtendTailScale = 1;
    Ref<SceneObject> BlockPrefab;
    std::vector<Ref<SceneObject>> BlockPrefabs;
    std::int32_t BlockIndex = -1;                      ///< of the last one taken
    std::vector<Ref<SceneObject>> DefaultBlockPrefabs; ///< with those that stood in the level
    std::int32_t DefaultBlockIndex = -1;
    Ref<Transform> BlockRoot;
    std::vector<Ref<TBlock>> ActiveBlocks;  ///< from left to right; empty before the game runs
    std::int32_t extendGenRequireCount = 0; ///< still to be made, wherever the player is

    static inline State<Vector3> defaultBlockLocalPosition{Vector3(0, -500, 0)};

    /// Parent of the parked blocks that stood in the level.
    Transform* defaultBlockRoot();
    /// A finite sequence was asked for more than it has.
    bool isBlockEnd() const;
    bool IsVaild() const;
    float GetMoveSpeedScale() const;
    /// Whether a block below the row, or a template, is a platform.
    bool HasPlatforms() const;

    void CheckActiveBlocksValid();
    void UpdateActiveBlocks();
    void FixedUpdateActiveBlocks();
    void CheckBlockGeneration();
    void MoveActiveBlocks();
    SceneObject* GetNextBlockPrefab();

    /// Once in each fixed step of the game.
    void Step();

protected:
    void OnCreate() override;
    void Start() override;
    void Update() override;

private:
    TBlock* Generate(TBlock* after);
    void DestroyOldest();

    Ref<Transform> _defaultBlockRoot;
    Ref<SceneObject> m_refused; ///< a template that is no block
    bool m_hasAdopted = false;  ///< its own children
};

} // namespace TinyGame
