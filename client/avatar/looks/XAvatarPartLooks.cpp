/*
 * Keeps one property block per skin slot of an avatar part, writes these blocks to the slots'
 * renderers, and passes effects on to an XAvatarPartMaterialAnimation component. Blocks and
 * component are made on first demand. A value written into a block shows once the block is set on
 * its renderer, which the refresh and clear methods do. While an effect has replaced a renderer's
 * materials, keywords go to the ones it will get back. The cross-fade between an old and a new
 * skin works without the component, through a second renderer and a block of its own.
 */
#include "client/avatar/looks/XAvatarPartMaterialAnimation.h"
#include "client/core/EngineExtension.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

using Skin = XAvatarPart::BodyPartSkinType;

// A property getter gets nothing but the part, so the slot is a template argument and each slot
// has its own instance. Reading such a property creates the block if there is none yet.
template <Skin skin>
static PropertyBlock* BlockOf(XAvatarPart& part)
{
    return part.PartTypeToMaterialPropertyBlock(skin);
}

EXTEND(XAvatarPart)
{
    c.Property<&BlockOf<Skin::Body>>("bodyMaterialPropertyBlock");
    c.Property<&BlockOf<Skin::Hair>>("hairMaterialPropertyBlock");
    c.Property<&BlockOf<Skin::Face>>("faceMaterialPropertyBlock");
    c.Property<&BlockOf<Skin::Hand>>("handMaterialPropertyBlock");
    c.Property<&BlockOf<Skin::Leg>>("legMaterialPropertyBlock");
    c.Property<&BlockOf<Skin::Armor>>("armorMaterialPropertyBlock");
    c.Property<&XAvatarPart::materialAnimation>("materialAnimation");
    c.Operation<&XAvatarPart::PartTypeToMaterialPropertyBlock>("PartTypeToMaterialPropertyBlock");
    c.Operation<&XAvatarPart::Material_RefreshMaterialPropertyBlock>("Material_RefreshMaterialPropertyBlock");
    // A finished load needs just what a refresh does: the new renderer gets the values already
    // gathered in the blocks.
    c.Operation<&XAvatarPart::Material_RefreshMaterialPropertyBlock>("Material_OnLoadComplete");
    c.Operation<&XAvatarPart::Material_ClearMaterialPropertyBlock>("Material_ClearMaterialPropertyBlock");
    c.Operation<&XAvatarPart::Material_ClearMaterialPropertyBlock2>("Material_ClearMaterialPropertyBlock2");
    c.Operation<&XAvatarPart::Material_OnClear>("Material_OnClear");
    c.Operation<&XAvatarPart::Material_FadeAnimation>("Material_FadeAnimation");
    c.Operation<&XAvatarPart::Material_DissolveAnimation>("Material_DissolveAnimation");
    c.Operation<&XAvatarPart::Material_FrozenAnimation>("Material_FrozenAnimation");
    c.Operation<&XAvatarPart::Material_ParalysisAnimation>("Material_ParalysisAnimation");
    c.Operation<&XAvatarPart::Material_InvisibleAnimation>("Material_InvisibleAnimation");
    c.Operation<&XAvatarPart::MeshMaterial_InvisibleAnimation>("MeshMaterial_InvisibleAnimation");
    c.Operation<&XAvatarPart::Perspective_InvisibleAnimation>("Perspective_InvisibleAnimation");
    c.Operation<&XAvatarPart::Material_ShiningAnimation>("Material_ShiningAnimation");
    c.Operation<&XAvatarPart::Material_ModelFadeIn>("Material_ModelFadeIn");
    c.Operation<&XAvatarPart::Material_SetupModelFade>("Material_SetupModelFade");
}

static constexpr Skin c_slots[] = {Skin::Body, Skin::Hair, Skin::Face, Skin::Hand, Skin::Leg, Skin::Armor};
static const PropertyId c_multiColors("_MULTICOLOR");

// The block is made on first use and then stays the same object, since clearing empties it in
// place. A slot out of range gives null; a negative one turns into a huge number in the cast and
// fails the same test.
PropertyBlock* XAvatarPart::PartTypeToMaterialPropertyBlock(Skin slot)
{
    const auto at = static_cast<std::size_t>(slot);
    if (at >= c_skins)
        return nullptr;
    if (!m_Blocks[at])
        m_Blocks[at] = New<PropertyBlock>();
    return m_Blocks[at];
}

// An effect may have put its own materials on the renderer. Keywords set on those would be lost
// when the effect ends, so the component is asked for the materials it keeps.
const XAvatarPart::Materials& XAvatarPart::MaterialsOf(SkinnedMeshRenderer& renderer) const
{
    return Material_Animation ? Material_Animation->MaterialsOf(renderer) : renderer.materials();
}

void XAvatarPart::Material_RefreshMaterialPropertyBlock()
{
    // A slot without a block is skipped rather than given one, so its renderer keeps whatever
    // block it has.
    for (Skin skin : c_slots)
    {
        const PropertyBlock* block = m_Blocks[static_cast<std::size_t>(skin)];
        SkinnedMeshRenderer* renderer = RendererAt(skin);
        if (!block || !renderer)
            continue;
        // This only turns the keyword on. It goes off in ClearBlock, not by a refresh with the
        // value at 0.
        if (skin == Skin::Body && block->GetFloat("_MultiColorEnabled") > 0)
            for (const Ref<Material>& material : MaterialsOf(*renderer))
                if (material)
                    material->EnableKeyword(c_multiColors);
        renderer->SetPropertyBlock(block);
    }
}

void XAvatarPart::ClearBlock(Skin slot, bool keepsEffects)
{
    PropertyBlock* block = slot < Skin::End ? m_Blocks[static_cast<std::size_t>(slot)].get() : nullptr;
    if (!block)
        return;
    // Clear empties the block in place, so the values that a running effect still needs are taken
    // from this copy. Without them a fading skin would jump back to its full look in the middle of
    // the fade.
    const PropertyBlock before = *block;
    block->Clear();
    if (keepsEffects && Material_Animation)
        Material_Animation->CopyValues(before, *block);
    // The block is emptied even if its renderer is not there yet, so that a later refresh does not
    // bring old values back.
    SkinnedMeshRenderer* renderer = partTypeToSkinnedMeshRenderer(slot);
    if (!renderer)
        return;
    if (slot == Skin::Body)
        for (const Ref<Material>& material : MaterialsOf(*renderer))
            if (material)
                material->DisableKeyword(c_multiColors);
    renderer->SetPropertyBlock(block);
}

void XAvatarPart::Material_ClearMaterialPropertyBlock()
{
    for (Skin slot : c_slots)
        ClearBlock(slot);
}

// Hand, leg and armor keep their values here, unlike in Material_ClearMaterialPropertyBlock.
void XAvatarPart::Material_ClearMaterialPropertyBlock2()
{
    for (Skin slot : {Skin::Body, Skin::Hair, Skin::Face})
        ClearBlock(slot);
}

void XAvatarPart::Material_OnClear()
{
    // The component is let go before the blocks are cleared. Its Clear puts the original materials
    // back, and with the field at null ClearBlock keeps no effect values and reaches the
    // renderer's own materials.
    if (XAvatarPartMaterialAnimation* animation = std::exchange(Material_Animation, nullptr))
        animation->Clear();
    Material_ClearMaterialPropertyBlock2();
}

// Null as long as the part has no transform, so callers must test the result. After
// Material_OnClear the next call fetches the component again and binds it anew, which it needs
// because its Clear has unset the part.
XAvatarPartMaterialAnimation* XAvatarPart::materialAnimation()
{
    if (!Material_Animation && transform())
    {
        Material_Animation =
            EngineExtension::TryAddComponent<XAvatarPartMaterialAnimation>(*transform()->sceneObject());
        Material_Animation->Bind(this);
    }
    return Material_Animation;
}

void XAvatarPart::SuspendEffects()
{
    // The field is read directly, because materialAnimation() would add a component just to
    // suspend it.
    if (Material_Animation)
        Material_Animation->Suspend();
}

void XAvatarPart::ResumeEffects()
{
    if (Material_Animation)
        Material_Animation->Resume();
}

void XAvatarPart::ExpectNextModel()
{
    // Equal names mean that the model now shown is the wanted one, so no other will come to take
    // its place and the fade-out must be called off.
    if (Material_Animation && Material_Animation->ExpectNext() && m_AssetName == m_CurAssetName)
        StopLeaving(); // the one that fades is wanted again
}

void XAvatarPart::Material_FadeAnimation(float value, float time, float delay, bool removePart)
{
    if (XAvatarPartMaterialAnimation* animation = materialAnimation())
        animation->Fade(value, time, delay, removePart);
    else if (value > 0) // a model that is still to come
        SetVisible(true);
    else
        Leave(removePart);
}

// The last step of a disappearance, also called by the component when its time is up. The fade
// value is reset so that the next model in these slots does not start out faded.
void XAvatarPart::Leave(bool isRemoved)
{
    if (isRemoved)
        setAssetName({});
    else
        SetVisible(false);
    ForgetFade();
}

// The fade value is reset only if a disappearance was really stopped; otherwise the blocks may
// hold the value of another effect that still runs.
void XAvatarPart::StopLeaving()
{
    if (Material_Animation && Material_Animation->StopLeaving())
        ForgetFade();
}

void XAvatarPart::ForgetFade()
{
    // Just this one value is zeroed, so colours and other values in the blocks survive. The
    // refresh then carries it to the renderers.
    for (PropertyBlock* block : m_Blocks)
        if (block)
            block->SetVector("_FadeParameter", Vector4(0));
    Material_RefreshMaterialPropertyBlock();
}

// Unlike a fade, this effect and those below do nothing while the part has no transform.
void XAvatarPart::Material_DissolveAnimation(float value, float time, float delay)
{
    if (XAvatarPartMaterialAnimation* animation = materialAnimation())
        animation->Dissolve(value, time, delay);
}

void XAvatarPart::Material_FrozenAnimation(bool sign)
{
    if (XAvatarPartMaterialAnimation* animation = materialAnimation())
        animation->Frozen(sign);
}

void XAvatarPart::Material_ParalysisAnimation(bool sign)
{
    if (XAvatarPartMaterialAnimation* animation = materialAnimation())
        animation->Paralysis(sign);
}

void XAvatarPart::Material_InvisibleAnimation(bool sign)
{
    if (XAvatarPartMaterialAnimation* animation = materialAnimation())
        animation->Invisible(sign);
}

void XAvatarPart::MeshMaterial_InvisibleAnimation(bool sign)
{
    if (XAvatarPartMaterialAnimation* animation = materialAnimation())
        animation->MeshInvisible(sign);
}

void XAvatarPart::Perspective_InvisibleAnimation(bool sign)
{
    if (XAvatarPartMaterialAnimation* animation = materialAnimation())
        animation->Perspective_InvisibleAnimation(sign);
}

void XAvatarPart::Material_ShiningAnimation(bool sign, Color ShiningColor, float ShiningStrength,
                                            Color UpShiningColor, float ShiningUpIntensity)
{
    if (XAvatarPartMaterialAnimation* animation = materialAnimation())
        animation->Shining(sign, ShiningColor, ShiningStrength, UpShiningColor, ShiningUpIntensity);
}

// Works on UI avatars and on three named skins; anything else gives null. A call with copyOnly
// stores the present look in a hidden twin, for example "skin_body_forFadeOut" for "skin_body". A
// later call without it shows the twin and fades it out while the source fades in. The twin is
// found by its name, so later calls use it again.
SkinnedMeshRenderer* XAvatarPart::Material_ModelFadeIn(const std::string& rendererName, bool copyOnly,
                                                       bool clear)
{
    Transform* shown =
        transform() && xavatar() && xavatar()->isUI() ? transform()->Find(rendererName) : nullptr;
    if (!shown)
        return nullptr;
    const Skin skin = rendererName == "skin_body"   ? Skin::Body
                      : rendererName == "skin_hair" ? Skin::Hair
                      : rendererName == "skin_face" ? Skin::Face
                                                    : Skin::End;
    if (skin == Skin::End)
        return nullptr;
    SkinnedMeshRenderer* source = partTypeToSkinnedMeshRenderer(skin);
    if (!source)
        source = EngineExtension::TryAddComponent<SkinnedMeshRenderer>(*shown->sceneObject());

    const std::string copyName = rendererName + "_forFadeOut";
    Transform* old = transform()->Find(copyName);
    if (clear)
    {
        // With null here, the next fade finds any mesh of the source to be a different one and
        // runs.
        lastBodySharedMesh = nullptr;
        if (old)
            DestroyNow(old->sceneObject());
        return nullptr;
    }
    if (!old)
    {
        old = Instantiate(shown->sceneObject(), shown->parent())->transform();
        EngineExtension::SetParentOEx(*old, shown->parent());
        old->setName(copyName);
    }
    auto* copy = EngineExtension::TryAddComponent<SkinnedMeshRenderer>(*old->sceneObject());
    if (copyOnly)
    {
        // Mesh, bones and root bone belong together: a skinned mesh refers to its bones by their
        // index, so a mesh with another one's bones would be drawn distorted.
        copy->setSharedMesh(source->sharedMesh());
        copy->setSharedMaterials(source->sharedMaterials());
        copy->localBounds = source->localBounds;
        copy->rootBone = source->rootBone;
        copy->bones = source->bones;
        // Hidden until the fade starts, or the twin would be drawn over the skin it was taken
        // from.
        old->sceneObject()->SetActive(false);
    }
    else if (lastBodySharedMesh != source->sharedMesh())
    {
        old->sceneObject()->SetActive(true);
        Material_SetupModelFade(copy, false);
        Material_SetupModelFade(source, true);
    }
    return copy;
}

void XAvatarPart::Material_SetupModelFade(SkinnedMeshRenderer* targetRenderer, bool fadeIn)
{
    if (!targetRenderer)
        return;
    if (!m_OldSkinBlock)
        m_OldSkinBlock = New<PropertyBlock>();
    // Old and new skin need separate blocks, because both fades run at once with different values.
    PropertyBlock& block = fadeIn ? *PartTypeToMaterialPropertyBlock(Skin::Body) : *m_OldSkinBlock;
    // The renderer's present values are read first, since setting the block below replaces them as
    // a whole.
    targetRenderer->GetPropertyBlock(block);

    // A wave runs over the body: the new skin appears before it and the old one vanishes behind it, a little slower, so
    // that there is no gap.
    const double now = Clock::realTime();
    const float way = fadeIn ? 1 : -1;
    // At a time of 100 and a height of 0.2, the new skin gets (100, 100.54, 4, -0.8) and the old
    // one (100, 100.55, -4, -0.8).
    block.SetVector("_ModelFadeParam", {now, now + (fadeIn ? 0.54 : 0.55), 4 * way,
                                        targetRenderer->transform()->position().y - 1});
    block.SetVector("_ModelFadeWaveParam",
                    fadeIn ? Vector4(3.5f, 0.03f, 0, 0.3f) : Vector4(3.5f, 0.02f, 0, 0));
    for (const Ref<Material>& material : targetRenderer->materials())
    {
        if (!material)
            continue;
        material->EnableKeyword("_USE_CHARACTER_EFFECT");
        // Both skins lie in nearly the same place, so they get opposite depth offsets.
        material->SetFloat("_OffsetFactor", way);
        material->SetFloat("_OffsetUnit", way);
        material->SetFloat("_SrcBlend", 5);
        material->SetFloat("_DstBlend", 10);
        const int queue = material->renderQueue();
        // A queue of 2000 becomes 3000 for both skins. One of 3000 becomes 3002 for the new skin
        // and 3001 for the old one, which is then drawn first.
        material->setRenderQueue(queue < 3000 ? 3000 : queue + (fadeIn ? 2 : 1));
    }
    targetRenderer->SetPropertyBlock(&block);
}
