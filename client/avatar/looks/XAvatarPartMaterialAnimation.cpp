/*
 * Runs the effects of an avatar part on the materials of its renderers. Fade, dissolve and
 * invisible exclude one another: Begin undoes the running one, notes the type and applies the new
 * one. Frozen, paralysis and shining are features kept in a list, and several can be on together.
 * A fade or dissolve with an end starts the EndFade routine, which waits, restores the materials
 * and then acts on m_Outcome. The mesh effects at the end change plain mesh materials and stay
 * outside this state.
 */
#include "client/avatar/looks/XAvatarPartMaterialAnimation.h"

#include "client/assets/XShader.h"
#include "engine/objects/Register.h"
#include "engine/rendering/renderers/MeshRenderer.h"

using namespace RirUdero;

REGISTER(XAvatarPartMaterialAnimation, Component)
{
    using Animation = XAvatarPartMaterialAnimation;
    c.Operation<&Animation::Fade>("Fade");
    c.Operation<&Animation::Dissolve>("Dissolve");
    c.Operation<&Animation::Frozen>("Frozen");
    c.Operation<&Animation::Paralysis>("Paralysis");
    c.Operation<&Animation::Shining>("Shining");
    c.Operation<&Animation::Invisible>("Invisible");
    c.Operation<&Animation::MeshInvisible>("MeshInvisible");
    c.Operation<&Animation::Perspective_InvisibleAnimation>("Perspective_InvisibleAnimation");
    c.Operation<&Animation::ResetMaterial>("ResetMaterial");
    c.Operation<&Animation::Clear>("Clear");
}

template <class F>
void XAvatarPartMaterialAnimation::ForEachRenderer(F&& visit)
{
    using Skin = XAvatarPart::BodyPartSkinType;
    // Clear unsets the part, and from then on nothing is visited.
    if (!m_Part)
        return;
    SkinnedMeshRenderer* main = m_Part->skinnedMeshRenderer();
    if (main)
        visit(*main);
    for (Skin skin : {Skin::Hand, Skin::Leg, Skin::Armor, Skin::Hair, Skin::Face})
        if (SkinnedMeshRenderer* renderer = m_Part->partTypeToSkinnedMeshRenderer(skin);
            renderer && renderer != main) // without a body skin, another one is the main one
            visit(*renderer);
    // A body's other renderers are none of its skins.
    if (m_Part->partType() != 0)
        ForEachShown<SkinnedMeshRenderer>(*sceneObject(),
                                          [&](SkinnedMeshRenderer& renderer)
                                          {
                                              // The main renderer has had its visit at the top.
                                              if (&renderer != main)
                                                  visit(renderer);
                                          });
}

// Goes through MaterialsOf, so while an effect has replaced the materials, changes land on the
// kept ones and show once those are back.
template <class F>
void XAvatarPartMaterialAnimation::ForEachMaterial(F&& visit)
{
    ForEachRenderer(
        [&](SkinnedMeshRenderer& renderer)
        {
            for (const Ref<Material>& material : MaterialsOf(renderer))
                if (material)
                    visit(*material);
        });
}

// The reference may point into m_Replaced, so it must not be held across a call that changes that
// list, such as Undo.
const XAvatarPart::Materials& XAvatarPartMaterialAnimation::MaterialsOf(SkinnedMeshRenderer& renderer) const
{
    const auto replaced = std::ranges::find(m_Replaced, Ref(&renderer), &RenderInfo::renderer);
    return replaced == m_Replaced.end() ? renderer.materials() : replaced->materials;
}

void XAvatarPartMaterialAnimation::Begin(AnimType type)
{
    // The old routine is dropped first, or it would end the new effect at the old one's time. The
    // reset must come before Apply, which would otherwise store effect materials as the originals.
    m_End.Drop();
    ResetMaterial();
    m_AnimType = type;
    Apply();
}

void XAvatarPartMaterialAnimation::Apply()
{
    // A fade keeps the renderer's own materials and changes them in place; m_Blended is what Undo
    // restores them from.
    if (m_AnimType == AnimType::Fade)
        return ForEachMaterial([&](Material& material) { m_Blended.Add(&material); });
    if (m_AnimType == AnimType::None)
        return;

    const bool dissolves = m_AnimType == AnimType::Dissolve;
    const Ref<Material> effect = XShader::GetMaterial(dissolves ? "DissolveEffect" : "InvisibleEffect");
    // The type stays set even if nothing was applied. Dissolve and Invisible therefore look for
    // their material before they call Begin.
    if (!effect)
        return;
    static const PropertyId c_dyed("_MULTICOLOR"), c_mask("_MultiColorMask");
    ForEachRenderer(
        [&](SkinnedMeshRenderer& renderer)
        {
            // The originals are stored before anything is set. For invisible, one shared material
            // then stands in for the whole list, whereas a dissolve needs a copy per renderer,
            // because texture and dye mask differ between them.
            m_Replaced.push_back({&renderer, renderer.materials()});
            if (!dissolves)
                return renderer.setSharedMaterials({effect});
            // It dissolves in its own colours.
            const Ref<Material> own = effect->Copy();
            const Material* shown = renderer.sharedMaterial();
            if (shown)
                own->setMainTexture(shown->mainTexture());
            if (shown && shown->IsKeywordEnabled(c_dyed))
            {
                own->EnableKeyword(c_dyed);
                own->SetTexture(c_mask, shown->GetTexture(c_mask));
            }
            renderer.setSharedMaterial(own);
        });
}

// Leaves m_AnimType as it is, so that Apply can put the same effect on again; ResetMaterial is the
// one that also ends it. The list is emptied as it is taken over, so a second call restores
// nothing twice.
void XAvatarPartMaterialAnimation::Undo()
{
    m_Blended.Restore();
    for (RenderInfo& info : std::exchange(m_Replaced, {}))
        if (info.renderer)
            info.renderer->setSharedMaterials(std::move(info.materials));
}

void XAvatarPartMaterialAnimation::ResetMaterial()
{
    Undo();
    m_AnimType = AnimType::None;
}

void XAvatarPartMaterialAnimation::Clear()
{
    // Dropped first, so that no pending end can still hide or remove the part.
    m_End.Drop();
    ResetMaterial();
    m_Part = nullptr;
}

void XAvatarPartMaterialAnimation::OnDisable()
{
    // Unseen it need not take its time. What disappears stays as good as gone.
    if (m_Outcome == Outcome::Shown && (m_AnimType == AnimType::Fade || m_AnimType == AnimType::Dissolve))
        ResetMaterial();
}

void XAvatarPartMaterialAnimation::Fade(float value, float time, float delay, bool removePart)
{
    const Ref<XAvatarPart> part = m_Part.Lock();
    if (!part)
        return;
    // Begin comes before the new outcome, so the former routine is gone before it could act on it.
    Begin(AnimType::Fade);
    // 1 gives Shown and 0.5 Transparent; 0 gives Removed with removePart and Hidden without it.
    m_Outcome = value >= 1   ? Outcome::Shown
                : value > 0  ? Outcome::Transparent
                : removePart ? Outcome::Removed
                             : Outcome::Hidden;
    // A part that appears must be visible from the start. One that disappears stays visible until
    // EndFade calls Leave.
    if (value > 0)
    {
        part->SetVisible(true);
        part->setBoneEffectActive(true);
    }
    // A half-transparent look has no end of its own and lasts until another effect or a reset.
    if (m_Outcome != Outcome::Transparent)
        m_End.Run(EndFade(time + delay));
}

// Yields to a running effect and tells by its result whether it took hold. No end routine is
// started.
bool XAvatarPartMaterialAnimation::StayTransparent()
{
    if (m_AnimType != AnimType::None)
        return false;
    Begin(AnimType::Fade);
    m_Outcome = Outcome::Transparent;
    return true;
}

// The value runs opposite to that of Fade: 1 ends hidden and 0 ends shown. Without the effect
// material nothing changes, and a running effect goes on.
void XAvatarPartMaterialAnimation::Dissolve(float value, float time, float delay)
{
    const Ref<XAvatarPart> part = m_Part.Lock();
    if (!part || !XShader::GetMaterial("DissolveEffect"))
        return;
    Begin(AnimType::Dissolve);
    m_Outcome = value > 0 ? Outcome::Hidden : Outcome::Shown;
    if (value <= 0)
        part->SetVisible(true); // it may have dissolved before
    m_End.Run(EndFade(time + delay));
}

Ref<Routine> XAvatarPartMaterialAnimation::EndFade(float seconds)
{
    // An infinite or undefined time counts as 0, so the effect ends instead of waiting forever.
    co_await Seconds(std::isfinite(seconds) ? seconds : 0);
    // The names differ as long as the wanted model has not become the current one. The part is
    // tested again in each round, since it may vanish during the wait.
    while (m_Outcome == Outcome::Replaced && m_Part && m_Part->assetName() != m_Part->curAssetName())
        co_await NextFrame(); // unseen until the next model has come
    ResetMaterial();
    // Locked only after the waiting, so the routine does not keep the part alive meanwhile. The
    // outcome too is read now, so a change made during the wait counts.
    const Ref<XAvatarPart> part = m_Part.Lock();
    if (!part || m_Outcome == Outcome::Shown)
        co_return;
    if (m_Outcome == Outcome::Replaced) // by a model that could not be loaded
        part->ForgetFade();
    else
        part->Leave(m_Outcome == Outcome::Removed);
}

// True only if a pending disappearance was called off. A transparent fade has no running end and
// so gives false as well. The caller then has to reset the fade value in the blocks.
bool XAvatarPartMaterialAnimation::StopLeaving()
{
    if (m_Outcome == Outcome::Shown || !m_End.isRunning())
        return false;
    m_End.Drop();
    ResetMaterial();
    return true;
}

void XAvatarPartMaterialAnimation::Switch(PropertyId feature, bool on, Look look)
{
    const bool isGhost = m_AnimType == AnimType::Fade && m_Outcome == Outcome::Transparent;
    if (m_AnimType != AnimType::Invisible && !isGhost) // these last until they are switched off
        ResetMaterial();
    // An entry for the same feature goes first, so switching it on again replaces its look instead
    // of listing it twice.
    std::erase_if(m_Features, [&](const Feature& known) { return known.id == feature; });
    // Off must be written to the material, which keeps its last value. With frozen and shining
    // both on, switching frozen off sets "_Frozen" to 0 and leaves "_Shining" at 1.
    if (on)
        m_Features.push_back({feature, std::move(look)});
    else
        ForEachMaterial([&](Material& material) { material.SetFloat(feature, 0); });
    ShowFeatures();
}

void XAvatarPartMaterialAnimation::ShowFeatures()
{
    static const PropertyId c_effects("_USE_CHARACTER_EFFECT");
    for (const Feature& feature : m_Features)
        ForEachMaterial(
            [&](Material& material)
            {
                material.EnableKeyword(c_effects);
                material.SetFloat(feature.id, 1);
                if (feature.look)
                    feature.look(material);
            });
}

void XAvatarPartMaterialAnimation::Frozen(bool sign)
{
    Switch("_Frozen", sign);
}

void XAvatarPartMaterialAnimation::Paralysis(bool sign)
{
    Switch("_ElectricFlow", sign);
}

// Tells which block values a running effect depends on. During a fade these are "_FadeParameter"
// and names such as "_SrcBlend" that end in "Blend". Shining has no entry: its look writes to the
// material itself, which clearing a block does not touch.
bool XAvatarPartMaterialAnimation::Reads(const std::string& value) const
{
    const auto isOn = [&](PropertyId feature)
    { return std::ranges::find(m_Features, feature, &Feature::id) != m_Features.end(); };
    return (m_AnimType == AnimType::Fade && (value == "_FadeParameter" || value.ends_with("Blend"))) ||
           (m_AnimType == AnimType::Dissolve && value == "_DissolveParameter") ||
           (isOn("_Frozen") && (value.starts_with("_Frozen") || value.starts_with("_Frezz"))) ||
           (isOn("_ElectricFlow") && value.starts_with("_ElectricFlow"));
}

// Used when a block is cleared: values that Reads accepts are carried over, and the rest stay
// gone. A number is stored in the x of its vector.
void XAvatarPartMaterialAnimation::CopyValues(const PropertyValues& from, PropertyValues& to) const
{
    using Place = PropertyValues::Place;
    for (const auto& [id, place, value, texture] : from.entries())
        if (!Reads(id.name()))
            continue;
        else if (place == Place::Texture)
            to.SetTexture(id, texture);
        else if (place == Place::Vector)
            to.SetVector(id, value);
        else
            to.SetFloat(id, value.x);
}

void XAvatarPartMaterialAnimation::Shining(bool sign, Color ShiningColor, float ShiningStrength,
                                           Color UpShiningColor, float ShiningUpIntensity)
{
    // The look is stored and called again later, so it captures its values by copy; references to
    // the parameters would dangle by then.
    Switch("_Shining", sign,
           [=](Material& material)
           {
               material.SetColor("_ShiningRimColor", ShiningColor);
               material.SetColor("_ShiningUpColor", UpShiningColor);
               material.SetFloat("_ShiningStrength", ShiningStrength);
               material.SetFloat("_ShiningUpIntensity", ShiningUpIntensity);
           });
}

// Switching off does nothing unless invisible is what runs, so it cannot cut short a fade or
// dissolve.
void XAvatarPartMaterialAnimation::Invisible(bool sign)
{
    if (sign && XShader::GetMaterial("InvisibleEffect"))
        Begin(AnimType::Invisible);
    else if (!sign && m_AnimType == AnimType::Invisible)
        ResetMaterial();
}

template <class F>
void XAvatarPartMaterialAnimation::ForEachMesh(F&& visit)
{
    ForEachShown<MeshRenderer>(*sceneObject(),
                               [&](MeshRenderer& renderer)
                               {
                                   // Those with a tint are particles.
                                   Material* material = renderer.material();
                                   if (material && !material->HasProperty("_TintColor"))
                                       visit(*material);
                               });
}

/// Drawn as a transparent or as a solid thing.
static void SetTransparent(Material& material, bool transparent)
{
    material.SetOverrideTag("RenderType", transparent ? "Transparent" : "");
    material.SetInt("_SrcBlend", transparent ? 5 : 1);
    material.SetInt("_DstBlend", transparent ? 10 : 0);
    // Depth is written in the transparent state too, so surfaces drawn later behind the mesh stay
    // hidden.
    material.SetInt("_ZWrite", 1);
    material.DisableKeyword("_ALPHATEST_ON");
    if (material.HasProperty("_AlphaTexOn"))
        material.SetFloat("_AlphaTexOn", transparent);
    material.setRenderQueue(transparent ? 3000 : -1);
}

void XAvatarPartMaterialAnimation::MeshInvisible(bool sign)
{
    ForEachMesh(
        [&](Material& material)
        {
            const float light = sign ? 1 : 0.5f;
            material.SetColor("_Color", {light, light, light, 1});
            SetTransparent(material, sign);
        });
}

void XAvatarPartMaterialAnimation::Perspective_InvisibleAnimation(bool sign)
{
    // The values are saved before SetTransparent overwrites them, and only if none are held,
    // because a second switch-on would save the overwritten ones.
    if (sign && m_CutOut.empty())
        ForEachMesh([&](Material& material)
                    { m_CutOut.emplace_back(&material, material.GetFloat("_AlphaTexOn")); });
    ForEachMesh(
        [&](Material& material)
        {
            SetTransparent(material, sign);
            material.SetInt("_ZTest", sign ? 8 : 4); // always, or where nothing is before it
        });
    // Must follow the loop above, where SetTransparent sets "_AlphaTexOn" to 0: a material that
    // had 1 gets its 1 back here. Taking the list empties it for the next switch-on.
    if (!sign)
        for (const auto& [material, alphaTexOn] : std::exchange(m_CutOut, {}))
            material->SetFloat("_AlphaTexOn", alphaTexOn);
}
