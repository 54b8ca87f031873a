#pragma once

#include "client/assets/GameObjectPool.h"
#include "engine/objects/State.h"

/// The pools of scene objects that all of the client shares, by name.
class GopManager : public Component
{
    REGISTERED(GopManager)

public:
    static constexpr const char* Empty = "Empty";
    static constexpr const char* FightText = "FightText";
    static constexpr const char* Effect = "EffectGmObj";
    static constexpr const char* RoleEffect = "RoleEffectGmObj";
    static constexpr const char* HPBar = "EntityHPPool";
    static constexpr const char* Avatar = "AvatarPartPool";
    static constexpr const char* AvatarEffect = "AvatarEffect";
    static constexpr const char* GUIAvatarScene = "GUIAvatarScene";
    static constexpr const char* GUIAvatarRoot = "GUIAvatarRoot";
    static constexpr const char* GUIPureAvatarRoot = "GUIPureAvatarRoot";
    static constexpr const char* SkinPreview = "SkinPreview";
    static constexpr const char* MirrorScence = "MirrorScence";
    static constexpr const char* NpcGameScence = "NpcGameScence";
    static constexpr const char* UIPrefabLoader = "PrefabLoader";

    /// Made on first use; null once the program ends.
    static GopManager* Instance();

    /// Null, with an error in the log, when the name is empty or taken.
    GameObjectPool* Create(const std::string& poolName);
    GameObjectPool* Get(const std::string& poolName) const;
    /// Makes the pool when it is missing. Null once the program ends.
    GameObjectPool* TryGet(const std::string& poolName);
    /// Empties all pools but these.
    void ClearAll(const std::vector<std::string>& ignores = {});

    const std::unordered_map<std::string, Ref<GameObjectPool>>& allPool() const { return m_AllPool; }

protected:
    void OnDestroy() override { s_IsOnDestroy = true; }

private:
    static inline State<Ref<GopManager>> m_Instance;
    static inline State<bool> s_IsOnDestroy = false;

    std::unordered_map<std::string, Ref<GameObjectPool>> m_AllPool;
};
