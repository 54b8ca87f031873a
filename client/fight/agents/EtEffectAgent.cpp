/*
 * Loads effect objects for an entity, hangs them on its bones and gives them back to the pool.
 * LoadEtfRes enters an effect in totaoEfts under the key it returns, and the load's callback
 * places and shows the object later; GetEffect, RePlay and RemoveEtfRes take that key. When a body
 * is exchanged, LeaveSkeleton has to run before the old skeleton goes and FindBones after the new
 * one is there. Loads hold plain pointers to their entries, so entries leave through GiveBack,
 * which drops the load first.
 */
#include "client/fight/agents/EtEffectAgent.h"

#include "client/assets/AssetUtility.h"
#include "client/assets/AssetWanted.h"
#include "client/assets/GopManager.h"
#include "client/avatar/parts/Bones.h"
#include "client/core/EngineExtension.h"
#include "client/core/OnStage.h"
#include "client/core/QualityManager.h"
#include "client/fight/effects/EffectLoader.h"
#include "client/fight/effects/ETQualityAgent.h"
#include "client/fight/tick/MapFtingPro.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace VIrad::Scene;
using AssetManagement::AssetUtility;
using AssetManagement::ObjectLoad;
using VIrad::Fight::EffectQuality;
using VIrad::Fight::ETQualityAgent;
using VIrad::Mapfting::MapFtingPro;

REGISTER(EtEffectAgent, Counted)
{
    using A = EtEffectAgent;
    c.Constructor<Transform*>();
    c.Field<&A::m_belongType>("m_belongType");
    // With the path alone, the effect hangs on the entity itself and is shared under its path.
    c.Operation<&A::LoadEtfRes>("LoadEtfRes", {nullptr, nullptr, false, false});
    c.Operation<&A::GetEffect>("GetEffect");
    c.Operation<&A::RemoveEtfRes>("RemoveEtfRes");
    c.Operation<&A::RePlay>("RePlay");
    c.Operation<[](A&) {}>("Update"); // loads go on by themselves
    c.Operation<&A::Reset>("Reset");
    c.Operation<&A::Clean>("Clean");
}

std::string EtEffectAgent::LoadEtfRes(const std::string& path, Transform* boneObje, Action<> compleFun,
                                      bool worldSpace, bool breapt)
{
    // The path comes back here too, but no entry exists under it and compleFun is not raised.
    if (path.empty() || !AssetManagement::FindsAsset(path))
    {
        Log::Info("[Entity Effect Loader] -> 资源不存在  " + path);
        return path;
    }
    // With breapt each call gets an entry of its own: if etCount is 4, the key is the path plus
    // "__5". Otherwise a second call for the same path finds the first one's effect.
    const std::string key = breapt ? path + "__" + std::to_string(++etCount) : path;
    if (const auto known = totaoEfts.find(key); known != totaoEfts.end())
    {
        const Ref<EtEffect> effect = known->second;
        if (effect->load.isLoading())
        {
            if (effect->parent.isGone()) // this one names the new body's
            {
                Hang(*effect, boneObje);
                effect->onShown.Add(compleFun);
            }
            return key;
        }
        // Already loaded: it is shown again where it hangs, and boneObje is not looked at.
        if (effect->object)
        {
            effect->object->SetActive(true);
            compleFun.Raise();
            return key;
        }
        totaoEfts.erase(key); // its object or its parent was destroyed
    }
    const Ref<EtEffect> effect = New<EtEffect>();
    effect->path = path;
    effect->onShown = compleFun;
    Hang(*effect, worldSpace ? MapFtingPro::instance()->effectParent() : boneObje);
    // Entered before the load starts, because the callback works on this entry and erases it when
    // the load fails.
    totaoEfts.emplace(key, effect);
    if (mtransform)
        OnStage::Hold(*mtransform->sceneObject(), *this);
    effect->load.Start({.name = path, .pool = GopManager::Effect, .parent = mtransform, .atOnce = true},
                       [this, effect = effect.get(), key, worldSpace](SceneObject* object)
                       {
                           if (!object)
                           {
                               totaoEfts.erase(key);
                               return;
                           }
                           // Stored before the parent is checked, so that RemoveEtfRes can give
                           // the object back to the pool.
                           effect->object = object;
                           Transform* place = PlaceOf(*effect);
                           if (!place && effect->parent.isGone())
                               return RemoveEtfRes(key);
                           MapFtingPro::Place(object, place);
                           // Read when the load ends, so an entity that has moved meanwhile gets
                           // the effect at its present position.
                           if (worldSpace && mtransform)
                               object->transform()->setPosition(mtransform->position());
                           object->SetActive(true);
                           EngineExtension::SetLayer(*object->transform(), "FightEffect", true);
                           ETQualityAgent::Show(
                               *object, m_belongType,
                               EffectQuality::GetShowLevel(m_belongType, QualityManager::currentLevelInt()));
                           // Emptied before the call, so the callbacks run once and may themselves
                           // remove this effect.
                           std::exchange(effect->onShown, nullptr).Raise();
                       });
    return key;
}

void EtEffectAgent::Hang(EtEffect& effect, Transform* parent) const
{
    effect.parent = parent ? parent : mtransform.get();
    // The name is kept only for bones below the entity; an empty one tells PlaceOf that there is
    // no bone to look up again.
    effect.bone = parent && mtransform && parent->IsChildOf(mtransform) ? parent->name() : "";
}

/// Parent of the effect. When the body was replaced meanwhile, the new bone of the same name, else the entity itself.
/// Null when another entity's bone was destroyed.
Transform* EtEffectAgent::PlaceOf(const EtEffect& effect) const
{
    if (effect.bone.empty() || (effect.parent && effect.parent->IsChildOf(mtransform)))
        return effect.parent;
    return BoneOf(*mtransform, effect.bone);
}

Transform* EtEffectAgent::BoneOf(Transform& entity, const std::string& name)
{
    // Collected anew on each call, as the skeleton may have changed since the last one.
    BoneMap bones;
    AddBones(bones, entity);
    Transform* bone = FindBone(bones, name);
    return bone ? bone : &entity;
}

void EtEffectAgent::LeaveSkeleton(Transform* skeleton)
{
    // Effects still loading have no object to move; PlaceOf finds their bone when they arrive.
    for (const auto& [key, effect] : totaoEfts)
        if (effect->object && skeleton && effect->object->transform()->IsChildOf(skeleton))
        {
            EngineExtension::SetParentEx(*effect->object->transform(), mtransform);
            effect->isHomeless = true;
        }
}

void EtEffectAgent::FindBones()
{
    for (const auto& [key, effect] : totaoEfts)
        if (effect->object && std::exchange(effect->isHomeless, false))
            if (Transform* bone = PlaceOf(*effect))
            {
                // Kept for the next exchange, when PlaceOf checks whether this bone is still below
                // the entity.
                effect->parent = bone;
                EngineExtension::SetParentEx(*effect->object->transform(), bone);
            }
}

// Null for an unknown key and also while the effect is loading.
SceneObject* EtEffectAgent::GetEffect(const std::string& path) const
{
    const auto found = totaoEfts.find(path);
    return found == totaoEfts.end() ? nullptr : found->second->object.get();
}

void EtEffectAgent::GiveBack(EtEffect& effect)
{
    effect.load.Drop();
    if (effect.object)
        ObjectLoad::GiveBack(effect.object, GopManager::Effect, effect.path);
    effect.object = nullptr;
}

void EtEffectAgent::RemoveEtfRes(const std::string& etKey)
{
    // Taken out of the map first; a key without an entry does nothing.
    if (const auto removed = totaoEfts.extract(etKey))
        GiveBack(*removed.mapped());
}

void EtEffectAgent::RePlay(const std::string& etKey)
{
    if (SceneObject* object = GetEffect(etKey))
    {
        object->SetActive(false);
        object->SetActive(true);
    }
}

void EtEffectAgent::Reset()
{
    // The map is emptied before the effects are given back, so none can be found by its key any
    // more.
    for (const auto& [key, effect] : std::exchange(totaoEfts, {}))
        GiveBack(*effect);
    m_belongType = -1;
    if (mtransform)
        OnStage::Release(*mtransform->sceneObject(), *this);
}

void EtEffectAgent::Clean()
{
    // Must come first: Reset needs mtransform to release the scene object, and PlaceOf relies on
    // it as long as there are entries.
    Reset();
    mtransform = nullptr;
}
