#pragma once

#include "client/assets/HeldAsset.h"
#include "client/avatar/looks/BlendedMaterials.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"

/// Stands in for entities whose bodies take long to load: a plain model at their place, in place of their head display.
/// Off unless somebody switches it on.
class XProjBornEntity : public Component
{
    REGISTERED(XProjBornEntity)

public:
    static constexpr float CREATEDELEAYTIME = 3; ///< seconds that a body may take

    static inline State<bool> isActive{false};
    static inline State<std::string> m_bronEntityAssetName{"ui_wep_ds_tpose.prefab"};
    /// Made at the first use; none once the program ends.
    static XProjBornEntity* scene();

    /// For the avatar of that id; `target` is the entity with the number `eid`. The first registration counts.
    static void AddCast(std::int32_t id, Transform* target, std::int32_t eid, float size);
    /// The body is there: the model fades out.
    static void RemoveCast(std::int32_t id);
    static void ChangeEntityScale(std::int32_t id, float size);

protected:
    void Update() override;
    void OnDestroy() override;

private:
    struct BronEntityInfo
    {
        Ref<Transform> entity; ///< the model once it is shown
        Ref<Transform> target;
        Ref<SceneObject> hiddenHead; ///< plate above its head, which is hidden until the model is shown
        float size = 1;
        double time = 0;
        std::int32_t eid = 0;
    };

    Transform* CreateBornEntity();
    void CacheBornEntity(Transform& entity);
    Ref<Routine> LoadBronEntityAsset();
    Ref<Routine> FadeOut(Ref<Transform> entity);

    static inline State<Ref<XProjBornEntity>> m_scene;
    std::unordered_map<std::int32_t, BronEntityInfo> m_CastBronEntityInfos;
    Ref<Transform> s_BornEntity_Active, s_BornEntity_Cache;
    AssetManagement::HeldAsset<SceneObject> m_template;
    bool m_isLoadTried = false;
};
