#pragma once

#include "client/core/DictionaryExt.h"
#include "client/core/QualityManager.h"
#include "client/world/entities/GMEntity.h"

namespace RirUdero
{
class GMEntityVisibleComponet;
class GMEntityVisibleHUDComponet;
class GMEntityHotRadiusComponet;
class GMEntityZoneComponet;
class GMEntityNGridComponent;

/// Makes, keeps, finds and drives all entities of the shared world. What comes into view gets its body in turn, one
/// every second frame.
class GMEntityManager : public Component
{
    REGISTERED(GMEntityManager)

public:
    using Entities = DictionaryExt<std::int32_t, Ref<GMEntity>>;

    static inline State<Action<>> onUpdateEvent; ///< at the start of each frame's step
    static inline State<Ref<XCullingGroup>> entityCullingGroup;
    static State<Ref<GMEntityVisibleComponet>> entityVisibleComponet;
    static State<Ref<GMEntityVisibleHUDComponet>> entityHUDVisibleComponet;
    static State<Ref<GMEntityHotRadiusComponet>> entityHotRadiusComponet;
    static State<Ref<GMEntityZoneComponet>> entityZoneComponet;
    static State<Ref<GMEntityNGridComponent>> entityNGridComponet;
    static inline State<bool> hudCapsChanged{false}; ///< head displays are counted anew in the next frame

    static void Initialize();

    static GMEntity* CreateEntity(std::int32_t etype);
    /// The one that was put away under that id, or else a new one with an id of its own.
    static GMEntity* CreateCacheEntity(std::int32_t etype, std::int32_t id);
    static bool DeleteEntity(std::int32_t id);
    static bool CacheEntity(std::int32_t id);
    /// None for one that is not in use.
    static GMEntity* GetEntity(std::int32_t id);
    static bool IsWaitCreate(std::int32_t id) { return m_WaitCreateMap.ContainsKey(id); }
    static const Entities& entityMap() { return m_EntityMap; }
    static std::int32_t currFrameCreateCount() { return s_created; }

    static GMEntity* localEntity() { return s_LocalEntity; }
    static void setLocalEntity(GMEntity* entity);
    static bool pauseCreate() { return m_Instance && m_Instance->m_PauseCreate; }
    static void setPauseCreate(bool pause);

    /// Between these height differences a slope can be walked, measured so far ahead and behind.
    static Vector2 GroundNormalAngle()
    {
        return m_Instance ? m_Instance->m_GroundNormalAngle : Vector2(-1.5f, 1.25f);
    }
    static float GroundNormalUnit() { return m_Instance ? m_Instance->groundNormalUnit : 1; }
    Vector2 m_GroundNormalAngle{-1.5f, 1.25f};
    float groundNormalUnit = 1;

protected:
    void Update() override;
    void LateUpdate() override;
    void OnDestroy() override;

private:
    static void AddPresence(SceneObject& root); ///< presence/GMEntityManagerPresence.cpp
    static void PausePresence(bool pause);
    static void PointPresenceAt(Transform* local);
    static void AdmitEntity(GMEntity& entity, bool visible);
    static void UpdateDisplays(); ///< displays/GMEntityManagerDisplays.cpp
    static void ClearDisplayCallbacks();

    template <class F>
    static void ForEach(F&& act);
    static Ref<GMEntity> TakeOut(std::int32_t id);
    static void Place(GMEntity& entity, Transform* holder);
    static void OnCullingGroupVisibleChange(XCullingGroup::ICulling* object, bool visible);
    static void GlobalQualityOnChange(QualityManager::QualityLevel before, QualityManager::QualityLevel now);

    static inline State<bool> s_IsInit{false};
    static inline State<std::int32_t> s_GUID{0};
    static inline State<std::int32_t> s_created{0};
    static inline State<Ref<GMEntityManager>> m_Instance;
    static inline State<Ref<Transform>> s_Actives, s_Cache, s_Pool;
    static inline State<Entities> m_EntityMap, m_WaitCreateMap, m_CacheMap;
    static inline State<Ref<GMEntity>> s_LocalEntity;
    static inline State<Ref<GMEntity>> s_leaving;

    bool m_PauseCreate = false;
};

} // namespace RirUdero
