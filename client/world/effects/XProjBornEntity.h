#pragma once

#include "client/assets/HeldAsset.h"
#include "client/avatar/looks/BlendedMaterials.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"

/// Placeholder for entities whose bodies take long to load: a plain model that replaces their head display. Off by
/// default.
class XProjBornEntity : public Component
{
    REGISTERED(XProjBornEntity)

public:
    static constexpr float CREATEDELEAYTIME = 3; ///< seconds before the placeholder appears

    static inline State<bool> isActive{false};
    static inline State<std::string> m_bronEntityAssetName{"ui_wep_ds_tpose.prefab"};
    /// Creates the object on first use. Null once the program ends.
    static XProjBornEntity* scene();

    /// Registers the avatar `id` of the entity `eid`, whose transform is `target`. Later calls for the same avatar are
    /// ignored.
    static void AddCast(std::int32_t id, Transform* target, std::int32_t eid, float size);
    /// Fades the model out, since the body is loaded.
    static void RemoveCast(std::int32_t id);
    static void ChangeEntityScale(std::int32_t id, float size);

protected:
    void Update() override;
    void OnDestroy() override;

private:
    struct BronEntityInfo
    {
        Ref<Transform> entity; ///< placeholder model, once it is shown
        Ref<Transform> target;
        Ref<SceneObject> hiddenHead; ///< head display that is hidden while the model is shown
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
