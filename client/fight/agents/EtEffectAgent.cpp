#include "client/fight/agents/EtEffectAgent.h"

#include "client/assets/AssetUtility.h"
#include "client/assets/AssetWanted.h"
#include "client/assets/GopManager.h"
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
    if (path.empty() || !AssetManagement::FindsAsset(path))
    {
        Log::Info("[Entity Effect Loader] -> 资源不存在  " + path);
        return path;
    }
    const std::string key = breapt ? path + "__" + std::to_string(++etCount) : path;
    if (const auto known = totaoEfts.find(key); known != totaoEfts.end())
    {
        const Ref<EtEffect> effect = known->second;
        if (effect->load.isLoading() && !effect->parent.isGone()) // else it will never come
            return key;
        if (effect->object)
        {
            effect->object->SetActive(true);
            compleFun.Raise();
            return key;
        }
        totaoEfts.erase(key); // somebody has ended it, or what it was to hang on
    }
    Transform* parent = worldSpace ? MapFtingPro::instance()->effectParent()
                        : boneObje ? boneObje
                                   : mtransform.get();
    const Ref<EtEffect> effect = New<EtEffect>();
    effect->path = path;
    effect->parent = parent;
    totaoEfts.emplace(key, effect);
    if (mtransform)
        OnStage::Hold(*mtransform->sceneObject(), *this);
    effect->load.Start({.name = path, .pool = GopManager::Effect, .parent = parent, .atOnce = true},
                       [this, effect = effect.get(), key, parent, worldSpace, compleFun](SceneObject* object)
                       {
                           if (!object)
                           {
                               totaoEfts.erase(key);
                               return;
                           }
                           effect->object = object;
                           MapFtingPro::Place(object, parent);
                           if (worldSpace && mtransform)
                               object->transform()->setPosition(mtransform->position());
                           object->SetActive(true);
                           EngineExtension::SetLayer(*object->transform(), "FightEffect", true);
                           ETQualityAgent::Show(
                               *object, m_belongType,
                               EffectQuality::GetShowLevel(m_belongType, QualityManager::currentLevelInt()));
                           compleFun.Raise();
                       });
    return key;
}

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
    for (const auto& [key, effect] : std::exchange(totaoEfts, {}))
        GiveBack(*effect);
    m_belongType = -1;
    if (mtransform)
        OnStage::Release(*mtransform->sceneObject(), *this);
}

void EtEffectAgent::Clean()
{
    Reset();
    mtransform = nullptr;
}
