/*
 * Sets single effects to a quality level through up to three means: the layers of their particles,
 * the visible parts of `XEffectVisible`, and the agent component of the fights. Effects without an
 * owner use the global level, while those of a character use a level derived from its own look.
 * For both, the owner is set before the level is applied, since what is shown may depend on it.
 */
#include "client/scene/quality/QualityCtrlUtilty.h"

#include "client/scene/quality/ParticleQualityComponent.h"
#include "client/scene/quality/XEffectVisible.h"
#include "engine/objects/Register.h"

using QualityLevel = QualityManager::QualityLevel;

REGISTER(QualityCtrlUtilty)
{
    c.Operation<&QualityCtrlUtilty::EffectQualityHandle>("EffectQualityHandle");
    c.Operation<&QualityCtrlUtilty::CGEffectQualityCtrl>("CGEffectQualityCtrl");
    c.Operation<&QualityCtrlUtilty::AvatarEffectQualityCtrl>("AvatarEffectQualityCtrl");
    c.Operation<&QualityCtrlUtilty::MyEffectCtrl>("MyEffectCtrl");
}

namespace
{
/// None while there are no fights to bring the component.
EffectAgent* ObtainAgent(SceneObject& object)
{
    // A present agent is used again. Otherwise the class is looked up by name, so this code needs
    // no link to the fights; the cast gives null if the class is no agent.
    if (auto* agent = object.GetComponent<EffectAgent>())
        return agent;
    const Class* kind = Class::Find(EffectAgent::c_component);
    return kind ? dynamic_cast<EffectAgent*>(object.AddComponent(*kind)) : nullptr;
}

/// An effect that belongs to nobody in the fight.
void ShowOwnerless(SceneObject& effect, bool isStory)
{
    const std::int32_t level = QualityManager::currentLevelInt();
    if (auto* parts = effect.GetComponentInChildren<XEffectVisible>(isStory))
    {
        parts->entityType = 0;
        parts->UpdateQaulity(level);
    }
    EffectAgent* agent = ObtainAgent(effect);
    if (!agent)
        return;
    if (isStory)
        agent->MarkAsStory();
    agent->SetOwner(0);
    // A story forces the update even if the level is the same as before; other effects are updated
    // only on a change.
    agent->ShowByQuality(level, isStory);
}
} // namespace

void QualityCtrlUtilty::EffectQualityHandle(SceneObject* go, std::int32_t qualityLevel)
{
    const auto level = static_cast<QualityLevel>(qualityLevel);
    // `SLow` and values outside the range from `None` to `High` leave the object as it is.
    if (!go || level < QualityLevel::None || level == QualityLevel::SLow || level > QualityLevel::High)
        return;
    using Particles = ParticleQualityComponent;
    Particles::InitLayers();
    // The nodes are collected first, and switching one object may end another, so each is checked
    // again before use.
    for (const Ref<Component>& node : go->GetComponentsInChildren(ClassOf<Transform>()))
        if (node)
            if (SceneObject& object = *node->sceneObject(); object.layer() >= Particles::ParticleHighLayer &&
                                                            object.layer() <= Particles::ParticleLowLayer)
                Particles::SetObjectQuality(level, object);
}

void QualityCtrlUtilty::CGEffectQualityCtrl(SceneObject* cgObj)
{
    if (!cgObj)
        return;
    // The first name found wins; "effect" is tried only if there is no "eff".
    for (const char* name : {"eff", "effect"})
        if (const Transform* effect = cgObj->transform()->Find(name))
            return ShowOwnerless(*effect->sceneObject(), true);
}

void QualityCtrlUtilty::MyEffectCtrl(SceneObject* obj)
{
    if (obj)
        ShowOwnerless(*obj, false);
}

void QualityCtrlUtilty::AvatarEffectQualityCtrl(EffectOwner* xAvatar, SceneObject* targetobj,
                                                bool ctrlParticle)
{
    if (!xAvatar || !targetobj)
        return;
    const EffectOwner::Look look = xAvatar->effectLook();
    const std::int32_t ownerType = look.isUI ? -1 : look.entityType;
    // An unset quality of 0 counts as 1. Type 1 always gets level 1, and higher types get one
    // level less, but at least 1. With a quality of 3, type 2 gets 2, while type 0 and characters
    // in the interface keep 3.
    std::int32_t level = std::max(look.boneEffectQuality, 1);
    if (ownerType == 1)
        level = 1;
    else if (ownerType > 1 && level > 1)
        --level;

    if (ctrlParticle)
        targetobj->SetActive(true);
    if (auto* parts = targetobj->GetComponentInChildren<XEffectVisible>(true))
    {
        parts->entityType = ownerType;
        parts->UpdateAvatarQaulity(level);
    }
    else if (!ctrlParticle)
        return;
    // In the interface an agent is used if there is one, but none is added.
    EffectAgent* agent = look.isUI ? targetobj->GetComponent<EffectAgent>() : ObtainAgent(*targetobj);
    if (!agent)
        return;
    agent->SetOwner(ownerType);
    // The agent gets a number one higher than the visible parts do: a level of 2 arrives as 3.
    agent->ShowByQuality(level + 1, true);
}
