/*
 * Keeps one persistent root object and the transforms below it that group what fights show.
 * `instance` makes the root; `AwakeFight` and `AwakeEntity` then make new groups at each call, and
 * until then most group getters return null. Only `entityFllowPart` and `buffParent` make theirs
 * on demand.
 */
#include "client/fight/tick/MapFtingPro.h"

#include "client/assets/GopManager.h"
#include "client/core/EngineExtension.h"
#include "client/core/PersistentObject.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"

using namespace VIrad::Mapfting;
using VIrad::Fight::FightProgram;

State<Ref<MapFtingPro>> MapFtingPro::_instance;

REGISTER(MapFtingPro, Counted)
{
    using M = MapFtingPro;
    c.Property<&M::instance>("instance");
    c.Operation<&M::AwakeFight>("AwakeFight");
    c.Operation<&M::AwakeEntity>("AwakeEntity");
    c.Field<&M::fightProgram>("fightProgram");
    c.Property<&M::entityFllowPart>("entityFllowPart");
    c.Property<&M::entityParent>("entityParent");
    c.Property<&M::entityDead>("entityDead");
    c.Property<&M::effectParent>("effectParent");
    c.Property<&M::effectDead>("effectDead");
    c.Property<&M::buffParent>("buffParent");
    c.Property<&M::buffDead>("buffDead");
}

MapFtingPro* MapFtingPro::instance()
{
    // When the root object has ended, a whole new instance replaces the old one. Its groups are
    // empty again until scripts wake it.
    if (!_instance || !_instance->m_host) // scripts may have ended its object
    {
        _instance = New<MapFtingPro>();
        SceneObject* root = MakePersistentObject("MapFtingPro");
        _instance->m_root = root->transform();
        // The service for fights' assets belongs to a later room.
        _instance->m_host = root->AddComponent(*Class::Find("VIrad::Scene::MapftingAssets"));
    }
    return _instance;
}

Ref<Transform> MapFtingPro::Make(const char* name) const
{
    return SceneObject::Make(name, m_root)->transform();
}

void MapFtingPro::Place(SceneObject* object, Transform* parent)
{
    if (object)
        EngineExtension::SetParentOEx(*object->transform(), parent);
}

Transform* MapFtingPro::entityFllowPart()
{
    if (!mentityFlloPartParent)
        mentityFlloPartParent = Make("EntityFllows");
    return mentityFlloPartParent;
}

Transform* MapFtingPro::buffParent()
{
    // Serves buffs that come before `AwakeFight`. That call makes another parent, so do not keep
    // this pointer across it.
    if (!mBuffParent)
        mBuffParent = Make("buffes");
    return mBuffParent;
}

void MapFtingPro::AwakeFight()
{
    // Taken from `m_ticking`, since scripts can overwrite `fightProgram`. The reference keeps the
    // earlier program alive until the new one has taken over from it.
    const Ref<FightProgram> before = m_ticking;
    fightProgram = m_ticking = Ref(Make("FightProgram")->sceneObject()->AddComponent<FightProgram>());
    if (before)
        m_ticking->TakeOver(*before);
    mEffectParent = Make("Effects");
    mEffectDead = Make("DeadEfct");
    mBuffParent = Make("Buffes");
    mBuffDead = Make("DeadBff");
    fightProgram->AwakeUpdate();

    // "Entity" is in the list itself, so entities ignore one another too. `Find` gives a negative
    // number for an unknown name, and that pair is skipped.
    const int entity = Layers::Find("Entity");
    for (const char* other : {"Entity", "Default", "WaterSurface"})
        if (const int layer = Layers::Find(other); entity >= 0 && layer >= 0)
            Layers::SetIgnored(entity, layer, true);

    GopManager* pools = GopManager::Instance();
    // The first entry is written as `std::pair` because the type of the others is deduced from it.
    // Pools that do not exist are passed over.
    for (const auto& [name, seconds] : {std::pair(GopManager::RoleEffect, 300.0f),
                                        {GopManager::Effect, 20.0f},
                                        {GopManager::Avatar, 20.0f}})
        if (GameObjectPool* pool = pools ? pools->TryGet(name) : nullptr)
            pool->lifeTimeLength = seconds;
}

void MapFtingPro::AwakeEntity()
{
    mentityParent = Make("Entities");
    poolentityParent = Make("DeadEty");
}
