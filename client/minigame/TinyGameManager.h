#pragma once

#include "client/minigame/VirtualCameraSwitcher.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"
#include "engine/rendering/camera/Camera.h"

namespace TinyGame
{
class TBlock;
class TBlockRoot;
class TPlayerEntity;
enum class BlockGenerateMode : std::int32_t;
enum class BlockWrapMode : std::int32_t;

enum class GameState : std::int32_t
{
    Initialize = 0,
    Running = 1,
    Story = 2,
    Pause = 3,
    End = 4,
    Dead = 5
};

enum class GameEndMode : std::int32_t
{
    Immediately = 0,
    PlayerOutOSight = 1
};

/// The running game, on the root of its level: finds the level's parts by name, steps the rows of blocks, and notifies the
/// entities of a new state.
class TinyGameManager : public Component
{
    REGISTERED(TinyGameManager)

public:
    static inline State<Ref<TinyGameManager>> instance;
    static inline State<bool> debug{true}; ///< whether `TinyGameUtility::Log` writes
    static inline State<bool> playerControllable{true};
    static inline State<bool> checkPlayerOutOfSight{true};
    static inline State<Action<GameState /*state*/, GameState /*lastState*/>>
        onStateChange; ///< the new state and the old one

    GameState gameState = GameState::Initialize;
    GameEndMode gameEndMode = GameEndMode::Immediately; ///< for the scripts
    std::int32_t frameRate = 60;
    float fixedDeltaTime = 0.01f;
    bool checkFrameRate = true; ///< holds the program to both in each frame

    // Parts of the level; what depends on a missing one does nothing.
    Ref<SceneObject> gameRoot;
    Ref<Transform> blockRequire;
    Ref<Transform> cameraRoot;
    Ref<Transform> entityRoot;
    Ref<Transform> blockRoot;
    Ref<Transform> blockRootHeap;
    Ref<Transform> blockRootTail;   ///< where a row without blocks begins
    Ref<Transform> blockRootOrigin; ///< where the player starts
    Ref<Transform> backGroundBlockRoot;
    Ref<Transform> cameraSpot; ///< what the virtual cameras follow
    std::vector<Ref<TBlockRoot>> blockRoots;
    std::vector<Ref<TBlockRoot>> platformBlockRoots; ///< the first row that has platforms
    std::vector<Ref<VirtualCamera>> virtualCameras;
    Ref<CameraBrain> cameraBrain;
    // Stored for the level data.
    std::vector<Ref<SceneObject>> blocksPrefab;
    std::vector<Ref<SceneObject>> backGroundBlockPrefab;

    float blockSpeedScale = 1;
    float bgBlockSpeedScale = 0.45f;
    float hangingCameraSpotYFactor = 1.5f;
    std::string CameraInitializeToRunning = "ZoomOutRunningCamera"; ///< for the first start only

    ::Camera* Camera() const { return _camera; }
    bool cameraFollow() const { return cameraBrain && cameraBrain->enabled(); }
    void setCameraFollow(bool follow);
    TPlayerEntity* player() const;
    Vector3 GetPlayerPos() const;

    void SetState(GameState state);
    bool IsState(GameState state) const { return gameState == state; }
    bool isRunning() const { return IsState(GameState::Running); }
    bool isPause() const { return IsState(GameState::Pause); }
    bool isInStory() const { return IsState(GameState::Story); }
    bool isEnd() const { return IsState(GameState::End); }
    void CallEntitysOnStateChange(GameState state, GameState oldState);

    void SwitchCamera(std::int32_t index);
    void SwitchCamera(const std::string& gobjName);

    void SetPlatformBlockRootWrapMode(BlockWrapMode wrapMode);
    void SetPlatformBlockRootGenerateMode(BlockGenerateMode generateMode);
    /// A row is about to destroy the block.
    void OnDestroyBlock(Transform* block);
    /// The end of a finite row has come into view.
    void OnBlockRootEnd(TBlock* block);

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    void FixedUpdate() override;
    void OnDestroy() override;

private:
    /// Resets the flags with which a level may restrain the player.
    static void ReleasePlayer();
    void HoldFrameRate() const;
    void FindCameras();
    void FindBlockRoots();
    /// The last one tagged as player.
    TPlayerEntity* FindPlayer(bool atOrigin) const;
    void ChangeState(GameState state, GameState oldState);

    Ref<::Camera> _camera;
    mutable Ref<TPlayerEntity> m_player; ///< searched again once it is destroyed
};

} // namespace TinyGame

ENUMERATION(TinyGame::GameState)
ENUMERATION(TinyGame::GameEndMode)
