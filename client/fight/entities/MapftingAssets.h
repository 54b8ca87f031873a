#pragma once

#include "client/assets/HeldAsset.h"
#include "client/assets/ObjectLoad.h"
#include "client/scene/jumps/AutoJumpLinks.h"
#include "engine/objects/State.h"

namespace VIrad::Scene
{

/// The assets of fights that scripts ask for themselves: health bars, texts, things to load ahead, the arena of duels,
/// and the jumps of the open scenes.
class MapftingAssets : public Component
{
    REGISTERED(MapftingAssets)

public:
    static inline State<Ref<MapftingAssets>> instance;

    using Deliver = Action<Transform*>;

    /// Calls with null when there is no such bar. Each entity has one load at a time.
    void GetEntityHPBar(const std::string& entityKey, const std::string& path, Deliver complete);
    void CancelHPLoad(const std::string& entityKey) { entityHPLoad.erase(entityKey); }
    void PushHP(const std::string& path, Transform* bar);

    /// Puts one into a pool: 1 for the player's effects, 2 for others, 3 for parts of characters.
    void PreLoadGameObject(std::int32_t stype, const std::string& preName);
    /// Takes the names out of the list.
    void PreLoadMapAssets(std::vector<std::string>& assets, Action<> onCompleteFun);

    void GetMirrorScence(const std::string& path, Action<SceneObject*> complete);
    void PushMirrorScence(const std::string& path, SceneObject* mirrorScene);

    // The jumps, by their code.
    AutoJumpLinks* GetJumpLink(std::int32_t solekey);
    Vector3 GetTargetPos(std::int32_t solekey);
    float BezierTime(std::int32_t solekey, float curTime, float totalTime, float& y, float& z);
    void RelaseJumplinks() { totalJumpLinks.reset(); }

    void UnLoadAllPool(bool cleanRole);

protected:
    void OnCreate() override { instance = Ref(this); }

private:
    struct Load : Counted
    {
        AssetManagement::ObjectLoad load{this};
    };

    Ref<Routine> LoadAll(std::vector<std::string> assets, Action<> onCompleteFun);

    std::unordered_map<std::string, Ref<Load>> entityHPLoad;
    std::map<std::pair<std::int32_t, std::string>, Ref<Load>> m_preloads; ///< by pool and name
    Ref<Load> load_1v1mirror;
    std::vector<AssetManagement::HeldAsset<Object>> m_mapAssets;
    std::optional<std::unordered_map<std::int32_t, Ref<AutoJumpLinks>>>
        totalJumpLinks; ///< filled at the first use
};

} // namespace VIrad::Scene
