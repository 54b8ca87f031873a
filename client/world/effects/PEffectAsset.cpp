// Template of an effect: choice of the variant, and the parts that the quality allows.

#include "client/assets/AssetUtility.h"
#include "client/assets/GopManager.h"
#include "client/avatar/looks/MeshRendererOutline.h"
#include "client/avatar/parts/Bones.h"
#include "client/core/EngineExtension.h"
#include "client/scene/quality/GlobalQualitySetting.h"
#include "client/world/effects/PEffectManager.h"
#include "client/world/entities/GMEntityDefine.h"
#include "engine/animation/AnimationController.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"

using namespace RirUdero;
using AssetManagement::AssetUtility;
using AssetManagement::ObjectLoad;

EXTEND(PEffect)
{
    using E = PEffect;
    c.Operation<&E::Loader_IsComplete>("Loader_IsComplete");
    c.Operation<&E::Quality_OnChange>("Quality_OnChange");
    c.Operation<&E::ParticleAnimation_GetAnimator>("ParticleAnimation_GetAnimator");
    c.Operation<&E::ParticleAnimation_PlayAnimation>("ParticleAnimation_PlayAnimation");
    // The last argument is accepted but ignored; without an animator the call has no effect.
    c.Operation<[](E& e, const std::string& name, std::int32_t value, std::int32_t)
                {
                    if (AnimationController* controller = e.ParticleAnimation_GetAnimator())
                        controller->Set(name, value);
                }>("ParticleAnimation_SetInteger");
    c.Operation<&E::CheckComponentListVaild>("CheckComponentListVaild");
    c.Operation<&E::ParticleProperty_Play>("ParticleProperty_Play");
    c.Operation<&E::ParticleProperty_Stop>("ParticleProperty_Stop");
    c.Operation<&E::ParticleProperty_Pause>("ParticleProperty_Pause");
    c.Operation<&E::AnimationProperty_Play>("AnimationProperty_Play");
    c.Operation<&E::AnimationProperty_Stop>("AnimationProperty_Stop");
    c.Operation<&E::ParticleProperty_SetSimulationSpeed>("ParticleProperty_SetSimulationSpeed");
    c.Operation<&E::ParticleProperty_SetCilpAngel>("ParticleProperty_SetCilpAngel");
    c.Operation<&E::SetOutLine>("SetOutLine");
}

// Choice of the variant

std::int32_t PEffect::QualityValue() const
{
    // Starts from the effect's own quality or the program's and lowers it for a distant owner.
    // With quality 4 and a table value of 3, an owner at culling level 3 gives
    // `effectQualityCullingQuality`, 2 by default, while level 2 keeps 4. Quality 2 drops to 0
    // instead, which hides all parts under quality control. A value of -1, or one above the
    // quality, turns the lowering off.
    constexpr std::int32_t c_low = 2;
    const std::int32_t quality =
        effectQualityIdx == -1 ? static_cast<std::int32_t>(QualityManager::currentLevel()) : effectQualityIdx;
    const GMEntity* owner = GetGMEntity();
    if (!owner)
        return quality;
    const std::int32_t row =
        effectQualityCullingIndex == -1 ? owner->looks.effectCulling : effectQualityCullingIndex;
    const std::int32_t from = row == -1 ? -1 : GlobalQualitySetting::GetQuality(row);
    if (from == -1 || from > quality || owner->cullingLod() < from)
        return quality;
    return quality == c_low ? 0 : effectQualityCullingQuality;
}

// Returns the name of the template for the current quality and remembers that quality, so the
// variant is worked out again only after a change. "fire.prefab" becomes "fire_low.prefab" at 2
// and "fire_mid.prefab" at 3, and stays as it is at 4.
std::string PEffect::ChooseAsset()
{
    if (!useSplitPrefab)
        return m_assetName;
    const std::int32_t quality = QualityValue();
    if (quality == -1 || quality == m_chosenFor)
        return m_chosen;
    m_chosenFor = quality;
    // Qualities 0 and 1 have no variant of their own and keep the previous choice; if there is
    // none, the empty name leads to `m_assetName` at the end.
    std::string chosen = quality == 4 ? m_assetName : m_chosen;
    if (quality == 2 || quality == 3)
    {
        constexpr std::string_view c_ending = ".prefab";
        chosen = m_assetName;
        if (const std::size_t at = chosen.find(c_ending); at != chosen.npos)
            chosen.replace(at, c_ending.size(), quality == 2 ? "_low.prefab" : "_mid.prefab");
    }
    // Not every effect needs to have its variants: a name that the assets don't contain falls back
    // to the full template.
    return !chosen.empty() && AssetUtility::Contains(chosen) ? chosen : m_assetName;
}

// A copy from an earlier use is kept, even if the choice now names another variant; it only gets
// its parts and stream brought up to date. Otherwise a copy is requested, and if none comes, the
// effect stays without one.
void PEffect::Load()
{
    m_chosen = ChooseAsset();
    if (m_asset)
    {
        FindQualityObjects();
        ApplyStream();
    }
    else if (!m_chosen.empty())
        m_load.Start({.name = m_chosen, .pool = GopManager::Effect, .parent = transform(), .atOnce = true},
                     [this](SceneObject* instance)
                     {
                         if (instance)
                             OnLoaded(instance);
                     });
}

void PEffect::OnLoaded(SceneObject* instance)
{
    // The id is read before the calls below and reported last, when the copy is in place, its
    // parts match the quality and the stream has been applied.
    const std::int32_t id = m_effectId;
    m_asset = instance->transform();
    EngineExtension::SetParentOEx(*m_asset, transform());
    instance->SetActive(true);
    FindQualityObjects();
    // The new copy has not received the stream's speed yet, so it has to count as changed.
    stream.isChanged = true;
    ApplyStream();
    PEffectManager::CallCreateEvent(id);
}

void PEffect::Loader_Release()
{
    // The load goes first, so that no copy arrives after the current one has been given back.
    // Unlike Release, this keeps the ids, the lifetime and the placement.
    m_load.Drop();
    DropAsset();
    m_chosen.clear();
    m_chosenFor = -1;
}

// Whatever was looked up inside the copy must go along with it. The pool may hand the same object
// to another effect, and a reference kept here would then act on that effect's parts.
void PEffect::DropAsset()
{
    if (m_asset)
        ObjectLoad::GiveBack(m_asset->sceneObject());
    m_asset = nullptr;
    m_QualityCtrlObjects.clear();
    m_AnimatorParticle = nullptr;
    m_particles.clear();
    m_animations.clear();
    m_hasComponents = m_isSpeedChanged = m_hasBones = false;
    m_bones.clear();
    m_line.lines.clear();
}

// Parts by quality

void PEffect::FindQualityObjects()
{
    // The walk below overwrites layers, so a second one might no longer see the original values.
    // Once parts are recorded, only their visibility is updated.
    if (!m_QualityCtrlObjects.empty())
        return Quality_OnChange();
    // Takes itself as `self` because a lambda can't call itself by name. The interface mark passes
    // down: everything below an object with "_uiShow" in its name goes to the interface layer. The
    // root of the copy is not visited, so it keeps its layer and is not switched by quality.
    const auto visit = [this](auto&& self, Transform& parent, bool isShownInterface) -> void
    {
        for (int i = 0; i < parent.childCount(); ++i)
        {
            Transform& child = *parent.GetChild(i);
            SceneObject& object = *child.sceneObject();
            const std::int32_t own = object.layer();
            const bool isInterface = isShownInterface || object.name().find("_uiShow") != std::string::npos;
            if (isInterface)
                object.setLayer(Layers::c_ui);
            else if (layer == 0)
                object.setLayer(GMEntityDefine::FightParticleLayer);
            // Uses `own`, read before the layer was changed, because Quality_OnChange compares the
            // layer that the template was made with.
            if (own >= GMEntityDefine::ParticleHighLayer && own <= GMEntityDefine::ParticleLowLayer)
                m_QualityCtrlObjects.push_back({&object, own});
            self(self, child, isInterface);
        }
    };
    visit(visit, *m_asset, false);
    Quality_OnChange();
}

// Shows the recorded parts whose original layer is at least `from`. Quality 4 starts at the lowest
// layer of the range and shows them all, 3 leaves out those below the middle layer, 1 and 2 keep
// just the last layer, and 0 hides them all, as no layer reaches INT32_MAX. Other values change
// nothing. Parts outside the range are not recorded and are not touched.
void PEffect::Quality_OnChange()
{
    const std::int32_t quality = QualityValue();
    std::int32_t from = 0;
    switch (quality)
    {
    case 0:
        from = INT32_MAX;
        break;
    case 1:
    case 2:
        from = GMEntityDefine::ParticleLowLayer;
        break;
    case 3:
        from = GMEntityDefine::ParticleMidLayer;
        break;
    case 4:
        from = GMEntityDefine::ParticleHighLayer;
        break;
    default:
        return;
    }
    for (const PEffectObjectLayerInfo& info : m_QualityCtrlObjects)
        if (info.gameObject)
            info.gameObject->SetActive(info.layer >= from);
}

// Animation and particles

AnimationController* PEffect::ParticleAnimation_GetAnimator()
{
    // Looks at the root of the copy, not at its children. A find is kept until the copy goes; a
    // miss is tried again at the next call.
    if (!m_AnimatorParticle && m_asset)
        m_AnimatorParticle = m_asset->sceneObject()->GetComponent<AnimationController>();
    return m_AnimatorParticle;
}

void PEffect::ParticleAnimation_PlayAnimation(const std::string& animName, float delayDestroyTime)
{
    AnimationController* controller = ParticleAnimation_GetAnimator();
    if (!controller)
        return;
    controller->Play(animName);
    // The delay counts from now, since DelayDestroy restarts the clock. With 0 or less the
    // lifetime stays as it was, and without an animator the delay is not applied either.
    if (delayDestroyTime > 0)
        DelayDestroy(delayDestroyTime);
}

// Tells whether there is a copy, not whether it has particles or animations. The first call
// collects both lists, and they stay as they are, even empty, until DropAsset resets the mark.
bool PEffect::CheckComponentListVaild()
{
    if (!m_asset)
        return false;
    if (!std::exchange(m_hasComponents, true))
    {
        m_particles.clear();
        m_animations.clear();
        const SceneObject& object = *m_asset->sceneObject();
        ForEachShown<ParticleSystem>(object, [&](ParticleSystem& p) { m_particles.emplace_back(&p); });
        ForEachShown<ClipPlayer>(object, [&](ClipPlayer& p) { m_animations.emplace_back(&p); });
    }
    return true;
}

void PEffect::ParticleProperty_Play()
{
    if (CheckComponentListVaild())
        for (const Ref<ParticleSystem>& particles : m_particles)
            if (particles)
            {
                // ParticleProperty_Stop turns emission off, so playing alone would not bring new
                // particles.
                particles->setEmission(true);
                particles->Play();
            }
}

void PEffect::ParticleProperty_Stop(bool clear)
{
    if (CheckComponentListVaild())
        for (const Ref<ParticleSystem>& particles : m_particles)
            if (particles)
            {
                particles->setEmission(false);
                particles->Stop();
                // Without `clear`, the particles already in the air are not removed here.
                if (clear)
                    particles->Clear();
            }
}

void PEffect::ParticleProperty_Pause()
{
    if (CheckComponentListVaild())
        for (const Ref<ParticleSystem>& particles : m_particles)
            if (particles)
                particles->Pause();
}

void PEffect::AnimationProperty_Play()
{
    if (CheckComponentListVaild())
        for (const Ref<ClipPlayer>& player : m_animations)
            if (player)
            {
                // Enabled before playing, as AnimationProperty_Stop leaves the player disabled;
                // that method goes the opposite way, stopping first.
                player->setEnabled(true);
                player->Play();
            }
}

void PEffect::AnimationProperty_Stop()
{
    if (CheckComponentListVaild())
        for (const Ref<ClipPlayer>& player : m_animations)
            if (player)
            {
                player->Stop();
                player->setEnabled(false);
            }
}

// The path starts below the copy's root. An empty path gives null, so the root itself can't be
// reached with it.
template <class T>
T* PEffect::FindByPath(const std::string& relative) const
{
    const Transform* found = m_asset && !relative.empty() ? m_asset->Find(relative) : nullptr;
    return found ? found->sceneObject()->GetComponent<T>() : nullptr;
}

void PEffect::ParticleProperty_SetSimulationSpeed(const std::string& relative, float speed)
{
    ParticleSystem* particles = FindByPath<ParticleSystem>(relative);
    if (!particles || !std::isfinite(speed))
        return;
    particles->setSimulationSpeed(speed);
    // Makes ReleaseCache set the speed back to 1, so the next use of this copy does not inherit
    // it.
    m_isSpeedChanged = true;
}

void PEffect::ParticleProperty_SetCilpAngel(const std::string& relative, float angel)
{
    Renderer* renderer = FindByPath<Renderer>(relative);
    if (!renderer)
        return;
    // The block applies to this renderer alone, so others that share its material keep their own
    // angle.
    PropertyBlock block;
    block.SetFloat("_ClipAngel", angel);
    renderer->SetPropertyBlock(&block);
}

void PEffect::SetOutLine(bool enabled, float colorR, float colorG, float colorB)
{
    if (!m_gameObject || !m_asset)
        return;
    // The outline sits on the effect's object, not on the copy, but it is not set up until a copy
    // exists. ReleaseCache turns it off and forgets it, so the next use asks for it again.
    if (!m_outline)
        m_outline = EngineExtension::TryAddComponent<MeshRendererOutline>(*m_gameObject);
    m_outline->setOutlineColor({colorR, colorG, colorB, 1});
    m_outline->isOn = enabled;
}
