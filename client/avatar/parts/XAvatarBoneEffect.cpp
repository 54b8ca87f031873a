#include "client/avatar/parts/XAvatarBoneEffect.h"

#include "client/core/EngineExtension.h"
#include "client/scene/quality/ParticleQualityComponent.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/objects/Register.h"
#include "engine/rendering/renderers/ParticleSystem.h"

using namespace RirUdero;

REGISTER(XAvatarBoneEffect, Component)
{
    c.Property<&XAvatarBoneEffect::Visible, &XAvatarBoneEffect::setVisible>("Visible");
    c.Operation<&XAvatarBoneEffect::setVisible>("SetVisible");
    c.Operation<&XAvatarBoneEffect::AttachBone>("AttachBone");
    c.Operation<&XAvatarBoneEffect::UnAttachBone>("UnAttachBone");
    c.Property<&XAvatarBoneEffect::quality, &XAvatarBoneEffect::setQuality>("quality");
    c.Property<&XAvatarBoneEffect::BoneEffects>("BoneEffects");
    c.Field<&XAvatarBoneEffect::isUI>("isUI", Marks::ReadWrite);
    c.Field<&XAvatarBoneEffect::sourceName>("sourceName", Marks::ReadWrite);
}

REGISTER(XAvatarBoneEffectUtilities)
{
    using Utilities = XAvatarBoneEffectUtilities;
    c.Operation<&Utilities::GetBoneEff>("GetBoneEff");
    c.Operation<&Utilities::AnimationProperty_Active>("AnimationProperty_Active");
    c.Operation<&Utilities::AnimationProperty_Play>("AnimationProperty_Play");
    c.Operation<&Utilities::ParticleProperty_Play>("ParticleProperty_Play");
    c.Operation<&Utilities::ParticleProperty_Loop>("ParticleProperty_Loop");
}

using ParticleLayers = ParticleQualityComponent;

void XAvatarBoneEffect::InitBones()
{
    if (std::exchange(m_IsInitialised, true))
        return;
    ParticleLayers::InitLayers();
    for (Transform* child : transform()->children())
    {
        m_BoneEffects.try_emplace(BoneOfEffect(child->name()), child);
        EngineExtension::IteratorChild(
            *child,
            [&](Transform& node)
            {
                if (const int layer = node.sceneObject()->layer();
                    layer >= ParticleLayers::ParticleHighLayer && layer <= ParticleLayers::ParticleSHideLayer)
                    m_QualityCtrls.push_back({layer, node.sceneObject()});
            },
            true);
    }
}

void XAvatarBoneEffect::AttachBone(const BoneMap& bones, std::int32_t layer)
{
    InitBones();
    HangOnBones(m_BoneEffects, bones, *transform(), layer, m_Visible);
    OnQualityChange();
}

void XAvatarBoneEffect::UnAttachBone()
{
    sourceName.clear();
    isUI = false;
    for (const auto& [name, effect] : m_BoneEffects)
        if (effect)
            EngineExtension::SetParentEx(*effect, transform());
}

void XAvatarBoneEffect::setVisible(bool visible)
{
    if (std::exchange(m_Visible, visible) == visible)
        return;
    for (const auto& [name, effect] : m_BoneEffects)
        if (effect && effect->parent() != transform())
            effect->sceneObject()->SetActive(visible);
    OnQualityChange();
}

void XAvatarBoneEffect::setQuality(EffectQuality quality)
{
    if (std::exchange(m_Quality, quality) != quality)
        OnQualityChange();
}

void XAvatarBoneEffect::OnQualityChange()
{
    if (!m_Visible)
        return;
    const int hiddenInScenes = ParticleLayers::ParticleSHideLayer;
    std::optional<int> lowest; // none for a number that is no quality: they stay as they are
    switch (m_Quality)
    {
    case EffectQuality::None:
        lowest = hiddenInScenes;
        break;
    case EffectQuality::Low:
        lowest = ParticleLayers::ParticleLowLayer;
        break;
    case EffectQuality::Mid:
        lowest = ParticleLayers::ParticleMidLayer;
        break;
    case EffectQuality::High:
        lowest = ParticleLayers::ParticleHighLayer;
        break;
    }
    for (const EffectInfo& info : m_QualityCtrls)
        if (info.go && info.layer == hiddenInScenes)
            info.go->SetActive(isUI);
        else if (info.go && lowest)
            info.go->SetActive(info.layer >= *lowest);
}

// Calls for each component of the kind below the bone's effect.
template <class T, class F>
static void ForEachOf(XAvatarBoneEffect* effects, const std::string& boneName, F&& visit)
{
    if (const Transform* effect = XAvatarBoneEffectUtilities::GetBoneEff(effects, boneName))
        for (const Ref<Component>& found : effect->sceneObject()->GetComponentsInChildren(ClassOf<T>(), true))
            if (found)
                visit(static_cast<T&>(*found));
}

Transform* XAvatarBoneEffectUtilities::GetBoneEff(XAvatarBoneEffect* effectComp, const std::string& boneName)
{
    return effectComp ? FindBone(effectComp->BoneEffects(), boneName) : nullptr;
}

void XAvatarBoneEffectUtilities::AnimationProperty_Active(XAvatarBoneEffect* effectComp,
                                                          const std::string& boneName, bool enable)
{
    ForEachOf<ClipPlayer>(effectComp, boneName,
                          [&](ClipPlayer& player) { player.sceneObject()->SetActive(enable); });
}

void XAvatarBoneEffectUtilities::AnimationProperty_Play(XAvatarBoneEffect* effectComp,
                                                        const std::string& boneName, bool ViaActive, bool)
{
    ForEachOf<ClipPlayer>(effectComp, boneName,
                          [&](ClipPlayer& player)
                          {
                              const Ref<AnimationClip> clip = player.clip;
                              if (!clip)
                                  return;
                              clip->legacy = true;
                              if (ViaActive)
                                  player.sceneObject()->SetActive(false);
                              if (ViaActive)
                                  player.sceneObject()->SetActive(true);
                              player.Play(clip->name());
                          });
}

void XAvatarBoneEffectUtilities::ParticleProperty_Play(XAvatarBoneEffect* effectComp,
                                                       const std::string& boneName)
{
    ForEachOf<ParticleSystem>(effectComp, boneName,
                              [](ParticleSystem& particles)
                              {
                                  particles.setEmission(true);
                                  particles.Play();
                              });
}

void XAvatarBoneEffectUtilities::ParticleProperty_Loop(XAvatarBoneEffect* effectComp,
                                                       const std::string& boneName, bool enable)
{
    ForEachOf<ParticleSystem>(effectComp, boneName,
                              [&](ParticleSystem& particles) { particles.looping = enable; });
}
