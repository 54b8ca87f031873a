/*
 * Watches how near LocalPlayer::focusTarget is to entities and raises script callbacks when that
 * changes. ETBoundAgent can also ask the main camera whether the entity is in view, and its agents
 * share FightProgram::istriggered, so that the entering of one holds back the others that are not
 * fierce. EtTriggerAgent compares distance alone, and LocalEtTriggerAgent adds what the player's
 * collider touches. The distance checks remember their last answer and stay silent while it is the
 * same.
 */
#include "client/fight/agents/ETBoundAgent.h"

#include "client/core/XCamera.h"
#include "client/fight/tick/FightProgram.h"
#include "client/fight/tick/SceneUtil.h"
#include "client/scene/triggers/PlayEffectTrigger.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace VIrad::Scene;
using VIrad::Fight::FightProgram;

REGISTER(ETBoundAgent, Counted)
{
    using A = ETBoundAgent;
    c.Constructor<Transform*, std::int32_t>();
    c.Static<&LocalPlayer::focusTarget>("focusTarget");
    c.Static<&A::distance>("distance");
    c.Static<&FightProgram::istriggered>("istriggered");
    c.Static<&A::pauseBound>("pauseBound");
    c.Callback<&A::LuaScreenChange>("LuaScreenChange");
    c.Field<&A::offDistance>("offDistance");
    c.Field<&A::m_inScreen>("m_inScreen");
    c.Field<&A::callTime>("callTime");
    c.Field<&A::entityType>("entityType");
    c.Field<&A::fierce>("fierce");
    c.Field<&A::b_cameraView>("b_cameraView");
    c.Operation<[](Transform* trans) { LocalPlayer::focusTarget = Ref(trans); }>("SetFouceTarget");
    c.Operation<&A::SetLimit>("SetLimit");
    c.Operation<&A::Update>("Update");
    c.Operation<&A::Reset>("Reset");
    c.Operation<&A::Clean>("Clean");
}

// Since the last answer is forgotten, an entity still in view when the limit is lifted counts as
// entering again.
void ETBoundAgent::SetLimit(bool bol)
{
    blimit = bol;
    if (bol)
        m_inScreen = false;
}

void ETBoundAgent::Update()
{
    const Transform* focus = LocalPlayer::focusTarget;
    // While istriggered or pauseBound is set, an agent that is not fierce reports neither entering
    // nor leaving, and m_inScreen keeps its value.
    if ((!fierce && (FightProgram::istriggered || pauseBound)) || blimit || entityType == 0 || !mtransform ||
        !focus || !LuaScreenChange)
        return;
    const Vector3 place = mtransform->position();
    // With the default distance of 20 and an offDistance of 5, an entity at exactly 25 is still
    // near.
    const bool isNear = glm::distance(focus->position(), place) <= distance + offDistance;
    const bool isIn = isNear && (!b_cameraView || SceneUtil::IsAPointInACamera(XCamera::mainCamera(), place));
    if (std::exchange(m_inScreen, isIn) == isIn)
        return;
    // Set before the callback, so that agents updated from now on already find it taken. Leaving
    // does not clear it here.
    if (isIn)
        FightProgram::istriggered = true;
    LuaScreenChange.Raise(isIn);
}

void ETBoundAgent::Reset()
{
    LuaScreenChange = nullptr;
    blimit = m_inScreen = fierce = false;
    b_cameraView = true;
    offDistance = 0;
    callTime = 1;
}

// After Reset a new LuaScreenChange is enough to go on; without the transform Update stays idle.
void ETBoundAgent::Clean()
{
    Reset();
    mtransform = nullptr;
}

// Events when the player comes near

REGISTER(EtTriggerAgent, Component)
{
    using A = EtTriggerAgent;
    c.Interface<FightEntity>();
    c.Field<&A::combineID>("combineID");
    c.Field<&A::entityType>("entityType");
    c.Field<&A::live>("live");
    c.Field<&A::visible>("visible");
    c.Field<&A::inScnece>("inScnece");
    c.Field<&A::trigger>("trigger");
    c.Field<&A::triggerDis>("triggerDis");
    c.Field<&A::stateName>("stateName");
    c.Callback<&A::GetTriggerEnter>("GetTriggerEnter");
    c.Operation<[](A& a, Action<> onEnter, float distance)
                { a.SetTriigerLocal(std::move(onEnter), {}, distance); }>("SetTriigerLocal", {1.0});
    c.Operation<&A::SetTriigerLocal>("SetTriigerLocal", {1.0});
    c.Operation<&A::UpdateEx>("UpdateEx");
    c.Operation<&A::Resetx>("Resetx");
    c.Operation<&A::Resetx>("Clean");
}

// beenTrigger is left alone, so if the player already counts as near, the new onEnter waits until
// the player has left and come back.
void EtTriggerAgent::SetTriigerLocal(Action<> onEnter, Action<> onExit, float distance)
{
    OnLuaTrigger = std::move(onEnter);
    OnLuaTriggerExit = std::move(onExit);
    triggerDis = distance;
    trigger = true;
}

void EtTriggerAgent::UpdateEx()
{
    const Transform* focus = LocalPlayer::focusTarget;
    // The test runs on even frames only. While it is skipped, beenTrigger stays as it was.
    if (Clock::frameCount() % 2 != 0 || !trigger || !focus || !visible || !transform())
        return;
    const bool isNear = glm::distance(focus->position(), transform()->position()) < triggerDis;
    if (std::exchange(beenTrigger, isNear) == isNear)
        return;
    (isNear ? OnLuaTrigger : OnLuaTriggerExit).Raise();
}

// Scripts reach it as Resetx and as Clean. It is virtual, so both names also clear the callbacks
// of the subclass.
void EtTriggerAgent::Resetx()
{
    trigger = beenTrigger = false;
    triggerDis = 1;
    OnLuaTrigger = nullptr;
    OnLuaTriggerExit = nullptr;
    GetTriggerEnter = nullptr;
}

REGISTER(LocalEtTriggerAgent, EtTriggerAgent)
{
    c.Callback<&LocalEtTriggerAgent::triggerEnter>("triggerEnter");
    c.Callback<&LocalEtTriggerAgent::triggerExit>("triggerExit");
    c.Operation<&LocalEtTriggerAgent::OnTriggerEnter>("OnTriggerEnter");
    c.Operation<[](LocalEtTriggerAgent&, Collider*) {}>("OnTriggerExit");
}

// A gate is handed on as its collider. A scene trigger is told by kind and effect name, and only
// if its kind is PlayEffect.
void LocalEtTriggerAgent::OnTriggerEnter(Collider& other)
{
    const SceneObject* object = other.sceneObject();
    if (object->tag == "SkipGate")
        return GetTriggerEnter.Raise(&other);
    const auto* effect = object->tag == "SceneTrigger" ? object->GetComponent<PlayEffectTrigger>() : nullptr;
    if (effect && effect->curTriggerType == Trigger::TriggerType::PlayEffect)
        triggerEnter.Raise(static_cast<std::int32_t>(effect->curTriggerType), effect->assetName);
}

void LocalEtTriggerAgent::Resetx()
{
    EtTriggerAgent::Resetx();
    triggerEnter = nullptr;
    triggerExit = nullptr;
}
