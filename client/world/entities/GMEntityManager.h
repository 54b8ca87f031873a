#pragma once

#include "client/core/DictionaryExt.h"
#include "client/core/QualityManager.h"
#include "client/world/entities/GMEntity.h"
#include "engine/rendering/camera/Camera.h"

namespace RirUdero
{
class GMEntityVisibleComponet;
class GMEntityVisibleHUDComponet;
class GMEntityHotRadiusComponet;
class GMEntityZoneComponet;
class GMEntityNGridComponent;
class EntityHUDObject;
class SceneHUDObject;

/// Creates, caches, finds and updates all entities of the shared world. Entities that become visible get their body one
/// after another, one in every second frame.
class GMEntityManager : public Component
{
    REGISTERED(GMEntityManager)

public:
    using Entities = DictionaryExt<std::int32_t, Ref<GMEntity>>;

    static inline State<Action<>> onUpdateEvent; ///< raised before the entities' update in each frame
    static inline State<Ref<XCullingGroup>> entityCullingGroup;
    static State<Ref<GMEntityVisibleComponet>> entityVisibleComponet;
    static State<Ref<GMEntityVisibleHUDComponet>> entityHUDVisibleComponet;
    static State<Ref<GMEntityHotRadiusComponet>> entityHotRadiusComponet;
    static State<Ref<GMEntityZoneComponet>> entityZoneComponet;
    static State<Ref<GMEntityNGridComponent>> entityNGridComponet;
    static inline State<bool> hudCapsChanged{false}; ///< head displays are counted again in the next frame

    static void Initialize();
    static GMEntityManager* instance() { return m_Instance; }

    static Ref<GMEntity> CreateEntity(std::int32_t etype);
    /// Returns the entity that was cached under the id, or else a new one with a new id.
    static Ref<GMEntity> CreateCacheEntity(std::int32_t etype, std::int32_t id);
    static bool DeleteEntity(std::int32_t id);
    static bool CacheEntity(std::int32_t id);
    /// Null when no entity in use has the id.
    static GMEntity* GetEntity(std::int32_t id);
    static bool IsWaitCreate(std::int32_t id) { return m_WaitCreateMap.ContainsKey(id); }
    static const Entities& entityMap() { return m_EntityMap; }
    static std::int32_t currFrameCreateCount() { return s_created; }

    static GMEntity* localEntity() { return s_LocalEntity; }
    static void setLocalEntity(GMEntity* entity);
    static bool pauseCreate() { return m_Instance && m_Instance->m_PauseCreate; }
    static void setPauseCreate(bool pause);

    /// Smallest and largest height difference of a walkable slope, measured `GroundNormalUnit` ahead and behind.
    static Vector2 GroundNormalAngle()
    {
        return m_Instance ? m_Instance->m_GroundNormalAngle : Vector2(-1.5f, 1.25f);
    }
    static float GroundNormalUnit() { return m_Instance ? m_Instance->groundNormalUnit : 1; }
    Vector2 m_GroundNormalAngle{-1.5f, 1.25f};
    float groundNormalUnit = 1;

    // Displays over entities and places, in displays/. Their kinds are numbers of the scripts; 1 is a speech bubble.

    static inline State<Ref<Transform>> headHudContainer, headHudContainer_2D, headBubbleHudContainer_2D;
    static inline State<std::string> defaultHUDBoneName{"xinxidian"};
    /// Height over an entity that is hidden because there are too many; 0 for the usual height.
    static inline State<float> headHud2d_onCull_posY{2.4f}, headHud_onCull_posY{2.4f * 3};
    // Size on the screen: scale when near, distance up to which that holds, and rate at which it shrinks beyond
    static inline State<float> headHud2d_Multipler{1.5f}, headHud2d_DistanceOffset{12.0f},
        headHud2d_sizeThresholdMultipler{0.3f};
    static inline State<Action<std::int32_t /*id*/>> onHUDCompleteEvent,
        onSceneHUDCompleteEvent;              ///< passes the display's id
    static inline State<bool> sortAll{false}; ///< sorts all head displays, not only the player's
    static inline State<bool> currFrameHUDAddRemove{false}; ///< displays were added or removed
    /// Cameras of the displays, by slot; an empty slot means the main camera.
    static inline State<std::vector<Ref<Camera>>> camerasHUD{std::vector<Ref<Camera>>(5)};
    static void HUD_SetCamera(Camera* camera, std::int32_t idx);
    static void HUD_DelCamera(std::int32_t idx);

    static EntityHUDObject* HUD_CreateHeadHUDObject(std::int32_t type, std::int32_t eid,
                                                    const std::string& templateAsset, std::int32_t cacheId,
                                                    std::int32_t cameraIdx, bool is2DHUD);
    static void HUD_RemoveHeadHUDObject(std::int32_t type, std::int32_t eid);
    static EntityHUDObject* HUD_GetHeadHUDObject(std::int32_t type, std::int32_t eid);
    /// Caches the entity; its id brings it back.
    static bool HUD_CacheHeadHUDObject(std::int32_t type, std::int32_t eid);
    static void HUD_RemoveCacheHeadHUDObject(std::int32_t hudId);
    static const std::vector<Ref<EntityHUDObject>>& allHUDObject();

    static SceneHUDObject* HUD_CreateSceneHUDObject(std::int32_t type, std::int32_t uid,
                                                    const std::string& templateAsset, std::int32_t cacheId,
                                                    std::int32_t cameraIdx);
    static void HUD_RemoveSceneHUDObject(std::int32_t type, std::int32_t uid);
    static SceneHUDObject* HUD_GetSceneHUDObject(std::int32_t type, std::int32_t uid);
    static bool HUD_CacheSceneHUDObject(std::int32_t type, std::int32_t uid);
    static void HUD_RemoveCacheSceneHUDObject(std::int32_t hudId);
    static const std::vector<Ref<SceneHUDObject>>& allSceneHUDObject();
    static void HUDScene_SetTarget(std::int32_t uid, std::int32_t type, Transform* target);

    static void HUD_OnLoadCompleteHUDObject(const EntityHUDObject& hud);
    static void HUD_OnLoadCompleteHUDObject(const SceneHUDObject& hud);
    /// Shows as many head displays of each type as the limits allow.
    static void CapHeads();
    /// Moves an entity's displays to bones that have only come with the last part.
    static void FindBonesOfHeads(std::int32_t eid);

    /// Texts that rise from entities.
    static inline State<std::string> defaultHUDFloatBoneName{"ftTextPos"},
        fallbackHUDFloatBoneName{"xinxidian"};
    static void HUDFloat_Initialize(Transform* parent, const std::string& assetName);
    static void HUDFloat_Create(std::int32_t idx, const std::string& text, std::int32_t entityId,
                                float fontRatio, std::int32_t dirction, std::int32_t cameraIdx);
    static void HUDFloat_ChangeLayer(Transform* parent, std::int32_t layer);

    void HUD_Update();
    void HUDFloat_Update();
    void HUDScene_Update();

protected:
    void Update() override;
    void LateUpdate() override;
    void OnDestroy() override;

private:
    static void AddPresence(SceneObject& root); ///< presence/GMEntityManagerPresence.cpp
    static void PausePresence(bool pause);
    static void PointPresenceAt(Transform* local);
    static void AdmitEntity(GMEntity& entity, bool visible);
    static void JoinCulling(GMEntity& entity);
    static void ShareCullingPlaces();
    static void GiveUpCullingPlace(GMEntity& entity);
    static void InitDisplays();
    static void EndDisplays();
    static void OnStageCamera(Camera* camera);
    static void PutAway(SceneObject* display);
    static void SortHeads();

    template <class F>
    static void ForEach(F&& act);
    static Ref<GMEntity> TakeOut(std::int32_t id);
    /// Finds entities whose object was destroyed, too.
    static GMEntity* Registered(std::int32_t id);
    static void DeleteThoseWithoutObject();
    static void Place(GMEntity& entity, Transform* holder);
    static void OnCullingGroupVisibleChange(Counted* object, bool visible);
    static void GlobalQualityOnChange(QualityManager::QualityLevel before, QualityManager::QualityLevel now);

    static inline State<bool> s_IsInit{false};
    static inline State<std::int32_t> s_GUID{0};
    static inline State<std::int32_t> s_created{0};
    static inline State<Ref<GMEntityManager>> m_Instance;
    static inline State<Ref<Transform>> s_Actives, s_Cache, s_PoolHUD;
    static inline State<Entities> m_EntityMap, m_WaitCreateMap, m_CacheMap;
    static inline State<Entities> s_placeless; ///< entities in use that found the culling group full
    static inline State<Ref<GMEntity>> s_LocalEntity;
    static inline State<Ref<GMEntity>> s_leaving;

    bool m_PauseCreate = false;
};

} // namespace RirUdero
