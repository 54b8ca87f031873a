#pragma once

#include "client/assets/AssetInternalLoader.h"
#include "engine/animation/AnimationController.h"
#include "engine/animation/Constraint.h"
#include "engine/objects/State.h"

namespace TinyGame
{

/// Scripts' entry to the mini-game: loads and clears levels.
struct TinyGameUtility
{
    REGISTERED_VALUE(TinyGameUtility)

    static inline State<Action<>> onLoadLevelDone; ///< of the latest `LoadLevel`
    static inline State<Ref<SceneObject>> currentLevel;
    static inline State<std::string> currentNameLevel;
    static inline State<Vector3> levelPositon{Vector3(2000, 2000, 0)};

    static AssetManagement::AssetInternalLoader* LoadLevel(const std::string& relativePath,
                                                           Action<> callback = {});
    /// Cancels a level that is still loading, too.
    static void ClearLevel();

    /// Logs only while `TinyGameManager::debug` is set.
    static void Log(const std::string& message, Object* context = nullptr);

    /// Loads a clip and plays it in place of the controller's clip of that name. The callback comes whatever happens.
    static void LoadAnimationClipAndAssignToOC(Component* coroutineTarget, AnimationController* animator,
                                               std::string clipName, std::string overrideClipName,
                                               Action<> callback = {});

    /// Puts the player on the floor near where it is, or to the camera's spot.
    static void ResetPlayerPosition(float floorCheckRange, Vector2 floorCheckOffset, Vector2 offset);
    static void ResetPlayerPosition(Vector2 floorCheckOffset, Vector2 offset)
    {
        ResetPlayerPosition(100, floorCheckOffset, offset);
    }
    static void ResetPlayerPosition(Vector2 offset) { ResetPlayerPosition({0, 0}, offset); }
    static void ResetPlayerPosition() { ResetPlayerPosition({-5, 0}); }

    static void SetTranslationOffsetEx(ParentConstraint* parentConstraint, std::int32_t index, Vector3 value);

private:
    static void OnLoadLevelDone(AssetManagement::AssetInternalLoader* loader);

    static inline State<Ref<AssetManagement::AssetInternalLoader>>
        s_loading; ///< the latest; older ones come too late
    static inline State<std::map<std::string, Ref<Routine>>> m_LoadingOverrideClip; ///< by animator and clip
};

} // namespace TinyGame
