#pragma once

#include "client/core/DictionaryExt.h"
#include "client/core/QualityManager.h"
#include "client/world/effects/PEffect.h"

namespace RirUdero
{

/// Plays the effects of the shared world, and caches those that have ended. Scripts call `Initialize` first.
class PEffectManager : public Component
{
    REGISTERED(PEffectManager)

public:
    static inline State<Action<std::int32_t /*id*/>> onEffectFinish; ///< raised after the effect was removed
    static inline State<Action<std::int32_t /*id*/>> onEffectCreate; ///< raised when the template is in place
    /// Asset names by configuration id.
    static inline State<std::unordered_map<std::int32_t, std::string>> effectId2AssetName;
    /// Largest number of entities with effects at once; -1 for no limit.
    static inline State<std::int32_t> maxEntityVisibleCount{-1};

    static void Initialize();

    /// Takes a configuration id. Logs an error and returns null for an unknown one.
    static Ref<PEffect> PlayEffect(std::int32_t effectId, std::int32_t entityId);
    static Ref<PEffect> PlayEffect(const std::string& assetName, std::int32_t entityId);
    /// Draws lines between bones of two entities.
    static Ref<PEffect> PlayLineEffect(const std::string& assetName, std::int32_t Enitiy1,
                                       std::int32_t Enitiy2, const std::string& BoneName1,
                                       const std::string& BoneName2, float originalL, bool alpha,
                                       std::int32_t entityId);
    static bool DeleteEffect(std::int32_t id);
    /// Whether a new effect of the entity would be shown.
    static bool IsCullingVisible(std::int32_t entityId);
    static void CallCreateEvent(std::int32_t effectId);
    static void ClearCache();
    static const std::vector<Ref<PEffect>>& cacheEffectList() { return m_CacheEffectList; }

protected:
    void LateUpdate() override;
    void OnDestroy() override;

private:
    static std::int32_t GetGUID() { return ++s_GUID.stored(); }
    static Ref<PEffect> GetCacheEffect(const std::string& assetName);
    static void Hang(PEffect& effect, Transform* holder);
    static void DisposeExpired();
    static void GlobalQualityOnChange(QualityManager::QualityLevel last, QualityManager::QualityLevel cur);

    static inline State<std::int32_t> s_GUID{0};
    static inline State<bool> s_IsInit{false};
    static inline State<Ref<Transform>> s_Actives;
    static inline State<DictionaryExt<std::int32_t, Ref<PEffect>>> m_EffectMap;
    static inline State<std::vector<Ref<PEffect>>> m_CacheEffectList;   ///< oldest first
    static inline State<std::vector<std::int32_t>> m_EntityEffectCount; ///< entities with effects, last frame
};

} // namespace RirUdero
