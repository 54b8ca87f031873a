/*
 * Plays, updates, ends and caches the effects of the world, with all state static so that callers
 * need no instance. PlayEffect takes a new id, reuses a cached effect of the same asset name or
 * makes a new one, and enters it in m_EffectMap. LateUpdate then updates each entry and passes
 * those that have ended to DeleteEffect, which puts a successor into the cache. The cache gives
 * that successor to a later PlayEffect or disposes of it once its time is over. Initialize has to
 * run first, because it makes the component that receives LateUpdate and the parent of the playing
 * effects.
 */
#include "client/world/effects/PEffectManager.h"

#include "client/core/EngineExtension.h"
#include "client/core/PersistentObject.h"
#include "client/core/XLogger.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

REGISTER(PEffectManager, Component)
{
    using M = PEffectManager;
    using S = const std::string&;
    c.Static<&M::onEffectFinish>("onEffectFinish");
    c.Static<&M::onEffectCreate>("onEffectCreate");
    c.Static<&M::effectId2AssetName>("effectId2AssetName");
    c.Static<&M::maxEntityVisibleCount>("maxEntityVisibleCount");
    c.Property<[]() { return 0; }>("currentEntityVisibleCount");
    c.Property<&M::cacheEffectList>("cacheEffectList");
    c.Operation<&M::Initialize>("Initialize");
    // The two overloads differ by their first argument: a number is looked up in
    // effectId2AssetName, a string is used as the asset name itself.
    c.Operation<Overload<std::int32_t, std::int32_t>(&M::PlayEffect)>("PlayEffect");
    c.Operation<Overload<S, std::int32_t>(&M::PlayEffect)>("PlayEffect");
    c.Operation<&M::PlayLineEffect>("PlayLineEffect");
    c.Operation<&M::DeleteEffect>("DeleteEffect");
    c.Operation<&M::IsCullingVisible>("IsCullingVisible");
    c.Operation<&M::CallCreateEvent>("CallCreateEvent");
    c.Operation<&M::ClearCache>("ClearCache");
}

void PEffectManager::Initialize()
{
    // The flag is read and set in one step, so a second call returns here. Otherwise a second
    // component would update every effect twice in a frame.
    if (std::exchange(s_IsInit.stored(), true))
        return;
    SceneObject* root = MakePersistentObject("PEffectManager");
    root->AddComponent<PEffectManager>();
    s_Actives = Ref(SceneObject::Make("PEffect_Actives", root->transform())->transform());
    QualityManager::onChange.Add(&PEffectManager::GlobalQualityOnChange);
}

void PEffectManager::OnDestroy()
{
    onEffectFinish = nullptr;
    onEffectCreate = nullptr;
    QualityManager::onChange.Remove(&PEffectManager::GlobalQualityOnChange);
}

// Playback

static bool Contains(const std::vector<std::int32_t>& ids, std::int32_t id)
{
    return std::ranges::find(ids, id) != ids.end();
}

void PEffectManager::Hang(PEffect& effect, Transform* holder)
{
    if (effect.transform())
        EngineExtension::SetParentOEx(*effect.transform(), holder);
}

// Searches from the front, so the effect that has waited longest is taken first. It leaves the
// list, so it can neither be given out twice nor expire while it plays. Returns null if no cached
// effect has this asset name.
Ref<PEffect> PEffectManager::GetCacheEffect(const std::string& assetName)
{
    const auto found = std::ranges::find_if(m_CacheEffectList.stored(), [&](const Ref<PEffect>& effect)
                                            { return effect->assetName() == assetName; });
    if (found == m_CacheEffectList.end())
        return nullptr;
    // The reference is copied before the erase, which invalidates the iterator.
    const Ref<PEffect> taken = *found;
    m_CacheEffectList.erase(found);
    if (taken->destroyTime != -1) // permanently cached effects stay permanent
        taken->destroyTime = 0;
    return taken;
}

Ref<PEffect> PEffectManager::PlayEffect(std::int32_t effectId, std::int32_t entityId)
{
    if (const auto found = effectId2AssetName.find(effectId); found != effectId2AssetName.end())
        return PlayEffect(found->second, entityId);
    XLogger::ERROR_Format(
        "PEffectManager.PlayEffect 无此特效资源请将此id增加到转换表 effectId = {0}  entityId = {1}", effectId,
        entityId);
    return nullptr;
}

Ref<PEffect> PEffectManager::PlayEffect(const std::string& assetName, std::int32_t entityId)
{
    // The id is new for each playback, even if the effect object comes from the cache, so an old
    // id never reaches a reused effect.
    const std::int32_t id = GetGUID();
    Ref<PEffect> effect = GetCacheEffect(assetName);
    if (!effect)
        effect = New<PEffect>();
    effect->isCullingVisible = IsCullingVisible(entityId);
    effect->SetBaseData(id, entityId, assetName, SceneObject::Make(assetName));
    Hang(*effect, s_Actives);
    // The effect is entered before Init, so that a listener called during Init can already find or
    // delete it by its id.
    m_EffectMap.Add(id, effect);
    // An exception from Init is logged and goes no further. The effect stays in the map and is
    // still returned to the caller.
    try
    {
        effect->Init();
    }
    catch (const std::exception& error)
    {
        XLogger::ERROR_Format("PEffectManager.PlayEffect  {0}", error.what());
    }
    return effect; // may have ended already, in a listener
}

Ref<PEffect> PEffectManager::PlayLineEffect(const std::string& assetName, std::int32_t Enitiy1,
                                            std::int32_t Enitiy2, const std::string& BoneName1,
                                            const std::string& BoneName2, float originalL, bool alpha,
                                            std::int32_t entityId)
{
    // If s_GUID is 7, this call uses up 8 and the effect below gets 9.
    GetGUID(); // scripts count on two ids for each line effect
    const Ref<PEffect> effect = PlayEffect(assetName, entityId);
    effect->SetLineRenderData(Enitiy1, Enitiy2, BoneName1, BoneName2, originalL, alpha);
    return effect;
}

bool PEffectManager::IsCullingVisible(std::int32_t entityId)
{
    // Ids up to 1 and a limit of -1 always pass. Otherwise there must be room, or the entity must
    // be counted already: with a limit of 2 and entities 5 and 9 in the list, a further effect of
    // 5 is visible, but one of 12 is not.
    return entityId <= 1 || maxEntityVisibleCount == -1 ||
           std::ssize(m_EntityEffectCount.stored()) < maxEntityVisibleCount ||
           Contains(m_EntityEffectCount, entityId);
}

void PEffectManager::CallCreateEvent(std::int32_t effectId)
{
    onEffectCreate.Raise(effectId);
}

// End and cache

bool PEffectManager::DeleteEffect(std::int32_t id)
{
    constexpr std::int32_t c_keptSeconds = 10;
    const Ref<PEffect>* found = m_EffectMap.TryGet(id);
    if (!found)
        return false;
    // Copied before the removal, since the pointer from TryGet refers to the entry that Remove
    // takes out.
    const Ref<PEffect> effect = *found;
    m_EffectMap.Remove(id);
    // The ended effect is disposed of with all changes made to it; a new one waits in the cache for the next user.
    const Ref<PEffect> next = effect->Successor();
    // The time is cut to whole seconds: an effect that ends at 42.7 may be disposed of from 52 on.
    // A permanent effect hands its -1 to its successor.
    next->destroyTime =
        effect->destroyTime == -1 ? -1 : static_cast<std::int32_t>(Clock::gameTime()) + c_keptSeconds;
    m_CacheEffectList.push_back(next);
    effect->Dispose();
    // No onEffectFinish is raised here; LateUpdate raises it for the effects that it finds ended.
    return true;
}

void PEffectManager::ClearCache()
{
    // Going backwards, an erase moves only entries that were already visited. The test before the
    // decrement also keeps the unsigned index from wrapping on an empty list.
    for (std::size_t i = m_CacheEffectList.size(); i-- > 0;)
        if (const Ref<PEffect> effect = m_CacheEffectList[i]; effect->destroyTime != -1)
        {
            m_CacheEffectList.erase(m_CacheEffectList.begin() + std::ptrdiff_t(i));
            effect->Dispose();
        }
}

// Disposes of one effect at most per call. LateUpdate calls it on every fifth frame, so ten
// expired effects take about fifty frames to go. The test for -1 is needed because -1 would
// otherwise count as long past.
void PEffectManager::DisposeExpired()
{
    const auto expired = std::ranges::find_if(
        m_CacheEffectList.stored(), [](const Ref<PEffect>& effect)
        { return effect->destroyTime != -1 && effect->destroyTime <= Clock::gameTime(); });
    if (expired == m_CacheEffectList.end())
        return;
    const Ref<PEffect> effect = *expired;
    m_CacheEffectList.erase(expired);
    effect->Dispose();
}

void PEffectManager::LateUpdate()
{
    static std::vector<std::int32_t> s_ids, s_ended; // static, so that a frame allocates nothing
    m_EntityEffectCount.clear();
    if (Clock::frameCount() % 5 == 0)
        DisposeExpired();
    const auto deltaTime = static_cast<float>(Clock::deltaTime());
    // The loop runs over a copy of the ids, because listeners may play or delete effects during
    // Update. Effects added meanwhile get their first update in the next frame.
    s_ids = m_EffectMap.mList;
    s_ended.clear();
    for (const std::int32_t id : s_ids)
    {
        const Ref<PEffect>* found = m_EffectMap.TryGet(id);
        if (!found)
            continue; // a listener has ended it
        // This reference keeps the effect alive until the end of the pass, even if a listener
        // deletes it during its own Update.
        const Ref<PEffect> effect = *found;
        effect->Update(deltaTime);
        if (effect->isEnd())
            s_ended.push_back(id);
        else if (const std::int32_t entity = effect->entityId();
                 entity > 1 && effect->isCullingVisible && !Contains(m_EntityEffectCount, entity))
            m_EntityEffectCount.push_back(entity);
    }
    // Effects are removed only after all have been updated. If a listener has deleted one of them
    // meanwhile, DeleteEffect returns false and no event follows, so an id is not reported twice.
    for (const std::int32_t id : s_ended)
        if (DeleteEffect(id))
            onEffectFinish.Raise(id);
}

void PEffectManager::GlobalQualityOnChange(QualityManager::QualityLevel, QualityManager::QualityLevel)
{
    // The references are collected first, so the calls below do not depend on the map staying
    // unchanged.
    std::vector<Ref<PEffect>> all;
    for (const std::int32_t id : m_EffectMap.mList)
        all.push_back(m_EffectMap[id]);
    for (const Ref<PEffect>& effect : all)
    {
        effect->Quality_OnChange();
        if (effect->useSplitPrefab)
            effect->Loader_Release();
    }
}
