/*
 * Lends pooled objects such as health bars and arenas to scripts, loads others ahead of a fight
 * and answers questions about the jump links of the scene. A borrowed object goes back with the
 * path it was loaded from. Requests under way are kept in members until they are answered, which
 * also filters out repeated ones for health bars and preloads. Jump links are collected at the
 * first question, and `UnLoadAllPool` lets go of pools, held map assets and links together.
 */
#include "client/fight/entities/MapftingAssets.h"

#include "client/assets/GopManager.h"
#include "client/core/Coordinates.h"
#include "client/fight/texts/TextTemplates.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"

using namespace VIrad::Scene;
using AssetManagement::HeldAsset;
using AssetManagement::ObjectLoad;

REGISTER(MapftingAssets, Component)
{
    using A = MapftingAssets;
    using S = const std::string&;
    c.Static<&A::instance>("instance");
    c.Operation<&A::UnLoadAllPool>("UnLoadAllPool", {false});
    c.Operation<&A::GetEntityHPBar>("GetEntityHPBar");
    c.Operation<&A::CancelHPLoad>("CancelHPLoad");
    c.Operation<&A::PushHP>("PushHP");
    c.Operation<[](A&, S path) { TextTemplates::Load(path); }>("PreLoadFightText");
    c.Operation<[](A&, S path) { return TextTemplates::Copy(path); }>("GetFtTextObj");
    c.Operation<[](A&) { TextTemplates::Release(); }>("DisposeFtText");
    c.Operation<&A::PreLoadGameObject>("PreLoadGameObject");
    c.Operation<&A::PreLoadMapAssets>("PreLoadMapAssets");
    c.Operation<&A::GetMirrorScence>("GetMirrorScence");
    c.Operation<&A::PushMirrorScence>("PushMirrorScence");
    c.Operation<&A::BezierTime>("BezierTime");
    // Scripts get a shared list of the link's points, or null if no link has the key.
    c.Operation<[](A& a, std::int32_t solekey) -> Ref<Shared<std::vector<Vector3>>>
                {
                    AutoJumpLinks* link = a.GetJumpLink(solekey);
                    return link ? New<Shared<std::vector<Vector3>>>(link->GetPosList()) : nullptr;
                }>("GetJumpPosList");
    c.Operation<&A::GetTargetPos>("GetTargetPos");
    c.Operation<&A::GetJumpLink>("GetJumpLink");
    c.Operation<&A::RelaseJumplinks>("RelaseJumplinks");
}

// Health bars

void MapftingAssets::GetEntityHPBar(const std::string& entityKey, const std::string& path, Deliver complete)
{
    // A second request for the same entity is dropped while the first is under way, and its
    // `complete` is not called.
    if (entityHPLoad.contains(entityKey))
        return;
    const Ref<Load> load = New<Load>();
    // Entered before the start, because the answer removes the entry. In the reverse order an
    // early answer would find nothing to remove, and the entry would block this key from then on.
    entityHPLoad.emplace(entityKey, load);
    load->load.Start({.name = path, .pool = GopManager::HPBar, .atOnce = true},
                     [this, entityKey, complete = std::move(complete)](SceneObject* bar)
                     {
                         // The load stays alive in `kept` until its own callback is through, yet
                         // is out of the map already, so `complete` may ask for the same key
                         // again. A failed load is answered with null.
                         const auto kept = entityHPLoad.extract(entityKey);
                         if (bar)
                             bar->SetActive(true);
                         complete.Raise(bar ? bar->transform() : nullptr);
                     });
}

void MapftingAssets::PushHP(const std::string& path, Transform* bar)
{
    if (bar)
        ObjectLoad::GiveBack(bar->sceneObject(), GopManager::HPBar, path);
}

// Preloading

void MapftingAssets::PreLoadGameObject(std::int32_t stype, const std::string& preName)
{
    // The order is the numbering that scripts use: `stype` 2 takes index 1, the effects. Numbers
    // outside 1 to 3 are ignored.
    constexpr const char* c_pools[] = {GopManager::RoleEffect, GopManager::Effect, GopManager::Avatar};
    GopManager* pools = GopManager::Instance();
    if (stype < 1 || stype > std::ssize(c_pools) || !pools)
        return;
    const char* name = c_pools[stype - 1];
    const GameObjectPool* pool = pools->TryGet(name);
    const std::pair key(stype, preName);
    // Skipped if the pool does not exist, has the object already or is about to get it. The type
    // is part of the key, so one name may load for two pools at once.
    if (!pool || pool->ContainsKey(preName) || m_preloads.contains(key))
        return;
    const Ref<Load> load = New<Load>();
    m_preloads.emplace(key, load);
    load->load.Start({.name = preName},
                     [this, name, key, preName](SceneObject* object)
                     {
                         const auto kept = m_preloads.extract(key);
                         // The object was loaded without naming a pool; giving it back is what
                         // puts it into the right one.
                         if (object)
                             ObjectLoad::GiveBack(object, name, preName);
                     });
}

void MapftingAssets::PreLoadMapAssets(std::vector<std::string>& assets, Action<> onCompleteFun)
{
    if (assets.empty())
        return onCompleteFun.Raise();
    // The list is moved out, so the caller's vector is empty afterwards.
    StartRoutine(LoadAll(std::exchange(assets, {}), std::move(onCompleteFun)));
}

// Takes its arguments by value, because the routine runs on after the caller has returned and
// references would dangle.
Ref<Routine> MapftingAssets::LoadAll(std::vector<std::string> assets, Action<> onCompleteFun)
{
    // Side by side: each begins before the first is waited for.
    std::vector<Ref<AssetManagement::AssetInternalLoader>> loaders;
    for (const std::string& name : assets)
        loaders.emplace_back(AssetManagement::AssetInternalLoader::Get(name, ClassOf<Object>()));
    for (std::size_t i = 0; i < assets.size(); ++i)
    {
        if (loaders[i] && !loaders[i]->IsDone())
            co_await loaders[i];
        const std::string error =
            loaders[i] ? loaders[i]->Error() : AssetManagement::AssetInternalLoader::NonExist;
        // A failure is logged and the rest goes on, so `onCompleteFun` means that everything was
        // tried, not that everything is there. What was loaded is held in `m_mapAssets` until
        // `UnLoadAllPool`.
        if (error.empty())
            m_mapAssets.push_back(HeldAsset<Object>::Of(*loaders[i]));
        else
            Log::Info(Format("预加载资源失败 {0} {1}", assets[i], error));
    }
    Log::Info("scene preload assets done!");
    onCompleteFun.Raise();
}

// Arena scene

void MapftingAssets::GetMirrorScence(const std::string& path, Action<SceneObject*> complete)
{
    load_1v1mirror = New<Load>(); // the request before is not answered any more
    load_1v1mirror->load.Start({.name = path, .pool = GopManager::MirrorScence, .atOnce = true},
                               [complete = std::move(complete)](SceneObject* arena)
                               {
                                   // A failed load is not reported: `complete` is not called,
                                   // unlike for a health bar.
                                   if (!arena)
                                       return;
                                   arena->SetActive(true);
                                   Scenes::Persist(arena);
                                   complete.Raise(arena);
                               });
}

void MapftingAssets::PushMirrorScence(const std::string& path, SceneObject* mirrorScene)
{
    // Drops a request that may still be under way, so no arena is delivered after this one was
    // returned.
    load_1v1mirror = nullptr;
    ObjectLoad::GiveBack(mirrorScene, GopManager::MirrorScence, path);
}

// Links for jumps

AutoJumpLinks* MapftingAssets::GetJumpLink(std::int32_t solekey)
{
    // The scene is searched once and the result kept, so links that appear later are not found
    // while this map exists.
    if (!totalJumpLinks)
    {
        totalJumpLinks.emplace();
        for (const Ref<Component>& component : Scenes::FindComponents(ClassOf<AutoJumpLinks>()))
        {
            auto* link = static_cast<AutoJumpLinks*>(component.get());
            // The first link with a code finds an empty entry. If two share code 7, the error is
            // logged and the one found later wins.
            Ref<AutoJumpLinks>& known = (*totalJumpLinks)[link->configCode];
            if (known)
                Log::Error(Format("跳跃点configCode重复 {0}  {1} and {2}", link->configCode, link->name(),
                                  known->name()));
            known = link;
        }
    }
    const auto found = totalJumpLinks->find(solekey);
    return found == totalJumpLinks->end() ? nullptr : found->second.get();
}

// An unknown key gives the zero point, which callers cannot tell from a link that ends at the
// origin.
Vector3 MapftingAssets::GetTargetPos(std::int32_t solekey)
{
    const AutoJumpLinks* link = GetJumpLink(solekey);
    return link && link->end ? link->end->position() : c_zero;
}

// Hands the point to scripts as three numbers: x as the result, y and z through the references.
// All are zero without a link.
float MapftingAssets::BezierTime(std::int32_t solekey, float curTime, float totalTime, float& y, float& z)
{
    AutoJumpLinks* link = GetJumpLink(solekey);
    return Coordinates(link ? link->BezierTime(curTime, totalTime) : c_zero, y, z);
}

// Role effects stay unless `cleanRole` is set. The names are compared as pointers, which works
// because both sides are the same constant. Map assets and links are released even when there is
// no pool manager.
void MapftingAssets::UnLoadAllPool(bool cleanRole)
{
    GopManager* pools = GopManager::Instance();
    for (const char* name : {GopManager::Empty, GopManager::Effect, GopManager::Avatar,
                             GopManager::AvatarEffect, GopManager::HPBar, GopManager::RoleEffect})
        if (GameObjectPool* pool =
                pools && (cleanRole || name != GopManager::RoleEffect) ? pools->Get(name) : nullptr)
            pool->UnloadAll();
    m_mapAssets.clear();
    RelaseJumplinks();
}
