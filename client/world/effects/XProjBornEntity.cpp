/*
 * Gives an entity a plain model while its real body is still loading, and hides its head display
 * meanwhile. AddCast files an entry under the avatar's id, Update turns entries that have waited
 * long enough into models and keeps them on their targets, and RemoveCast takes the entry out and
 * fades the model. Models move between two parent nodes, one for those in use and one for faded
 * ones, and CreateBornEntity reuses a faded one before it copies the template. Entries, nodes and
 * template belong to the single component that scene() creates, and the static calls work through
 * it.
 */
#include "client/world/effects/XProjBornEntity.h"

#include "client/avatar/parts/XAvatar.h"
#include "client/core/PersistentObject.h"
#include "client/core/XLogger.h"
#include "client/world/displays/EntityHUDObject.h"
#include "client/world/entities/GMEntityManager.h"
#include "engine/objects/ActiveOverride.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"
#include "engine/rendering/renderers/SkinnedMeshRenderer.h"

REGISTER(XProjBornEntity, Component)
{
    using B = XProjBornEntity;
    c.Static<&B::isActive>("isActive");
    c.Static<&B::m_bronEntityAssetName>("m_bronEntityAssetName");
    c.Property<&B::scene>("scene");
    // The operations are static, so the lambdas accept an instance only to fit the registration
    // and leave it unused.
    c.Operation<[](B&, std::int32_t id, Transform* target, std::int32_t eid, float size)
                { B::AddCast(id, target, eid, size); }>("AddCast");
    c.Operation<[](B&, std::int32_t id) { B::RemoveCast(id); }>("RemoveCast");
    c.Operation<[](B&, std::int32_t id, float size) { B::ChangeEntityScale(id, size); }>("ChangeEntityScale");
}

// Avatars report when their body is loaded.
static const AtStart s_told = [] { RirUdero::XAvatar::s_placeholderEnds = &XProjBornEntity::RemoveCast; };

static SceneObject* HeadOf(std::int32_t eid)
{
    const RirUdero::EntityHUDObject* head = RirUdero::GMEntityManager::HUD_GetHeadHUDObject(0, eid);
    return head ? head->gameObject() : nullptr;
}

XProjBornEntity* XProjBornEntity::scene()
{
    if (m_scene)
        return m_scene;
    // Without an object of that name the root is made with no parent.
    const SceneObject* program = Scenes::FindObject("virad");
    SceneObject* root = MakePersistentObject("XProjBornEntity", program ? program->transform() : nullptr);
    if (!root)
        return nullptr;
    m_scene = SceneObject::Make("XProjBornModel-scene", root->transform())->AddComponent<XProjBornEntity>();
    m_scene->s_BornEntity_Active =
        SceneObject::Make("XProjBornEntity_Active", root->transform())->transform();
    m_scene->s_BornEntity_Cache = SceneObject::Make("XProjBornEntity_Cache", root->transform())->transform();
    return m_scene;
}

void XProjBornEntity::AddCast(std::int32_t id, Transform* target, std::int32_t eid, float size)
{
    // The switch is asked first, so no scene object is created while the feature is off.
    // try_emplace keeps an entry that exists, so a repeated call does not restart its delay. The
    // arguments follow the field order of BronEntityInfo; model and hidden head start as null.
    if (XProjBornEntity* service = isActive ? scene() : nullptr)
        service->m_CastBronEntityInfos.try_emplace(id, nullptr, target, nullptr, size, Clock::gameTime(),
                                                   eid);
}

void XProjBornEntity::RemoveCast(std::int32_t id)
{
    if (!m_scene)
        return;
    // The entry leaves the map before the fade starts, so Update can no longer move the model or
    // switch it on again. The extracted node owns the data until this method returns, which keeps
    // `info` valid.
    const auto registered = m_scene->m_CastBronEntityInfos.extract(id);
    if (!registered)
        return;
    const BronEntityInfo& info = registered.mapped();
    // Without a model no head display was hidden for this entry, so there is nothing to undo.
    if (!info.entity)
        return;
    m_scene->CacheBornEntity(*info.entity);
    // Counterpart of the Set in Update, with the same object and the same owner. It does not wait
    // for the fade to finish.
    if (info.hiddenHead)
        ActiveOverride::Release(*info.hiddenHead, *m_scene);
}

void XProjBornEntity::ChangeEntityScale(std::int32_t id, float size)
{
    if (!m_scene)
        return;
    const auto found = m_scene->m_CastBronEntityInfos.find(id);
    if (found == m_scene->m_CastBronEntityInfos.end())
        return;
    // Stored even when there is no model yet, since Update scales the model from this field. An
    // entry added with 1 and changed to 2 during the delay appears at 2.
    found->second.size = size;
    if (found->second.entity)
        found->second.entity->setLocalScale(Vector3(size));
}

void XProjBornEntity::OnDestroy()
{
    m_CastBronEntityInfos.clear();
}

void XProjBornEntity::Update()
{
    if (!isActive)
        return;
    std::vector<Ref<SceneObject>> replaced; // hidden later, since listeners may change the entries
    for (auto& [id, info] : m_CastBronEntityInfos)
    {
        // An entry made at game time 10 is still skipped at 13 and handled at 13.1. One without a
        // target stays in the map, untouched, until RemoveCast takes it out.
        if (!info.target || Clock::gameTime() - info.time <= CREATEDELEAYTIME)
            continue;
        const RirUdero::GMEntity* being = RirUdero::GMEntityManager::GetEntity(info.eid);
        // An entity that the manager does not find counts as not hidden.
        const bool isHidden = being && being->visibleTag() != 0;
        if (!info.entity)
        {
            // A hidden entity gets no model yet. Its delay has already passed, so it is tried
            // again in each Update until nothing hides it.
            if (isHidden)
                continue;
            info.entity = CreateBornEntity();
            if (!info.entity) // the head display stays until the model is loaded
                continue;
            info.entity->setLocalScale(Vector3(info.size));
            info.entity->sceneObject()->setName(info.target->name());
            // Remembered in the entry so that RemoveCast releases the very object that was hidden
            // here.
            info.hiddenHead = HeadOf(info.eid);
            replaced.push_back(info.hiddenHead);
        }
        // From here on the model follows the entity's visibility and its target's position;
        // rotation is not copied.
        info.entity->sceneObject()->SetActive(!isHidden);
        info.entity->setPosition(info.target->position());
    }
    for (const Ref<SceneObject>& head : replaced)
        if (head)
            ActiveOverride::Set(*head, *this, false);
}

// Models

Transform* XProjBornEntity::CreateBornEntity()
{
    if (s_BornEntity_Cache->childCount() > 0)
    {
        // A reused model still has the name and scale of its last entity. Update overwrites both
        // right after this call.
        Transform* cached = s_BornEntity_Cache->GetChild(0);
        cached->SetParent(s_BornEntity_Active, false);
        cached->sceneObject()->SetActive(true);
        return cached;
    }
    if (m_template)
        return Instantiate(m_template.get(), s_BornEntity_Active)->transform();
    // Update asks again for each waiting entry, so the flag is set before the routine starts and
    // one load serves them all. It is not reset, so a failed load is not repeated.
    if (!std::exchange(m_isLoadTried, true))
        StartRoutine(LoadBronEntityAsset());
    return nullptr;
}

Ref<Routine> XProjBornEntity::LoadBronEntityAsset()
{
    // Copied, because the static name may change while the load is awaited and the warning should
    // give the one that was loaded.
    const std::string name = m_bronEntityAssetName;
    if (name.empty())
    {
        XLogger::WARNING_Format("LoadBronModel m_AssetName IsNullOrEmpty name:{0} ", name);
        co_return;
    }
    std::string error;
    co_await m_template.Load(name, &error);
    if (!error.empty())
        XLogger::WARNING_Format("LoadBronModel load error name:{0}", name + " " + error);
}

void XProjBornEntity::CacheBornEntity(Transform& entity)
{
    StartRoutine(FadeOut(&entity));
}

// Holds its own reference, since the routine goes on after the entry that named the model is gone.
Ref<Routine> XProjBornEntity::FadeOut(Ref<Transform> entity)
{
    constexpr float c_seconds = 0.4f;
    // Start and end of the fade in real time: begun at 20, the shader parameter gets 20 and 20.4.
    // The wait below lasts as long.
    const auto now = static_cast<float>(Clock::realTime());
    PropertyBlock fading;
    fading.SetVector("_FadeParameter", {now, now + c_seconds, 0, 1});
    fading.SetFloat("_SrcBlend", 5);
    fading.SetFloat("_DstBlend", 10);
    BlendedMaterials blended;
    std::vector<Ref<SkinnedMeshRenderer>> renderers;
    entity->sceneObject()->ForEachInChildren<SkinnedMeshRenderer>(true,
                                                                  [&](SkinnedMeshRenderer& renderer)
                                                                  {
                                                                      renderer.SetPropertyBlock(&fading);
                                                                      if (Material* material =
                                                                              renderer.material())
                                                                          blended.Add(material);
                                                                      renderers.emplace_back(&renderer);
                                                                  });
    co_await Seconds(c_seconds);
    // Undone before the model is checked, so the materials are restored even if it has ended
    // meanwhile, and a cached model comes back without the fade.
    blended.Restore();
    for (const Ref<SkinnedMeshRenderer>& renderer : renderers)
        if (renderer)
            renderer->SetPropertyBlock(nullptr);
    if (!entity)
        co_return;
    // The model joins the cache only now. An entity that needs one during the fade gets another.
    entity->sceneObject()->SetActive(false);
    entity->SetParent(s_BornEntity_Cache, false);
}
