#pragma once

#include "client/assets/AnimationPack.h"
#include "client/assets/HeldAsset.h"
#include "client/core/LatestRequest.h"
#include "client/fight/agents/Loads.h"
#include "engine/animation/AnimationController.h"
#include "engine/animation/OverrideController.h"

namespace VIrad::Scene
{

/// Fills the slots of a body's controller with clips that are loaded by name.
class EtAnimAgentLoader : public Counted
{
    REGISTERED(EtAnimAgentLoader)

public:
    void InitAnimator(SceneObject* target);
    AnimationController* animator() const { return m_animator; }
    bool CanNotUse() const { return !m_animator || !overrideController; }

    void SetControllerAsync(const std::string& contrpath, Action<> completefun, Action<> failedfun);
    void InsteadController(ControllerAsset* newContrl, const std::string& contrlName);
    /// `animaPaths` is "clip;slot+clip;slot", out of a pack if there is one. Needs a controller.
    void PreLoadAnims(const std::string& anims, const std::string& animaPaths, Action<> completefun);
    /// Takes a list of clips and their slots.
    void PreLoadAnims(const std::vector<std::vector<std::string>>& paths, Action<> completefun);
    /// Knows that clip by its path from now on.
    void SetCacheAnim(AnimationClip* clip, const std::string& path);

    /// Cancels all loads.
    void StopLoads();
    /// Cancels all loads. Clips can only be filled in again after the next controller.
    void Reset();
    void Clean();

protected:
    using Clip = AssetManagement::HeldAsset<AnimationClip>;

    /// The clip that a slot was last to have, by the slot. What comes for another wish is too late.
    std::unordered_map<std::string, std::string> m_wanted;

    /// Null unless it is loaded already.
    AnimationClip* GetAnimClip(const std::string& path);

    Ref<AnimationController> m_animator;
    Ref<OverrideController> overrideController;
    std::unordered_map<std::string, Clip> animCache; ///< by path
    Loads m_loads;

private:
    using Pairs = std::vector<std::pair<std::string, std::string>>; ///< clips and their slots

    void Install(ControllerAsset& base, const std::string& name);
    Ref<Routine> LoadController(std::string path, Action<> completefun, Action<> failedfun);
    void PreLoad(const std::string& pack, Pairs pairs, Action<> completefun);
    Ref<Routine> LoadClips(std::string pack, Pairs pairs, Action<> completefun);

    AssetManagement::HeldAsset<ControllerAsset> m_base;
    std::vector<AssetManagement::HeldAsset<AnimationPack>> animPrepack; ///< hold the clips of the slots
    LatestRequest m_controllerLoad;
    bool m_isReady = false; ///< a controller came since the last reset
};

/// The one of an entity's body.
class EtAnimAgent : public EtAnimAgentLoader
{
    REGISTERED(EtAnimAgent)

public:
    void SetSpeed(float speed);
    void LuaSetController(ControllerAsset* controller);
    void LuaSetAnimtion(AnimationClip* clip, const std::string& emptyKey);
    bool NeedLodAnim(const std::string& animaPath) { return !GetAnimClip(animaPath); }
    /// Returns 0 when it is impossible, 1 when the slot has the clip, 2 when it has it now, 3 while the clip loads.
    std::int32_t AssembleAnimation(const std::string& animaPath, const std::string& emptyKey,
                                   Action<> loadFinish, Action<> loadFailed);
    bool HasController() const { return overrideController; }

private:
    Ref<Routine> LoadClip(std::string path, std::string slot, Action<> finish, Action<> failed);
};

/// Component that does the same for any object of the content.
class EtAnimAgentAtOnce : public Component
{
    REGISTERED(EtAnimAgentAtOnce)

public:
    EtAnimAgentLoader& loader() const { return *m_loader; }

protected:
    void OnDestroy() override { m_loader->Clean(); }

private:
    Ref<EtAnimAgentLoader> m_loader = New<EtAnimAgentLoader>();
};

} // namespace VIrad::Scene
