/*
 * Holds one part of a story character: its model, the bones it can offer, an effect on those bones
 * and property blocks for its materials. It loads nothing; others put instances in the prefab
 * fields and ask for them to be taken on. Taking on a model lists the bones before it sets
 * constraints, because the parts that hang on this one look their bones up there. The names wanted
 * and present tell whether loading is complete.
 */
#include "client/story/actors/XStoryAvatarPartNew.h"

#include "client/core/EngineExtension.h"
#include "client/story/actors/XStoryAvatarBoneEffect.h"
#include "client/story/actors/XStoryAvatarNew.h"
#include "engine/objects/Register.h"
#include "engine/physics/CapsuleCollider.h"

REGISTER(XStoryAvatarPartNew, Counted)
{
    using P = XStoryAvatarPartNew;
    c.Property<&P::xavatar>("xavatar");
    c.Property<[](P& part) { return part.partType; }>("partType");
    c.Field<&P::assetPrefab>("assetPrefab", Marks::ReadWrite);
    c.Field<&P::boneEffectAssetPrefab>("boneEffectAssetPrefab", Marks::ReadWrite);
    c.Field<&P::m_ParentPartType>("m_ParentPartType", Marks::ReadWrite);
    c.Field<&P::m_ParentBoneName>("m_ParentBoneName", Marks::ReadWrite);
    c.Field<&P::springManager>("springManager", Marks::ReadWrite);
    c.Field<&P::headLookController>("headLookController", Marks::ReadWrite);
    c.Field<&P::isStaticUI>("isStaticUI", Marks::ReadWrite);
    c.Property<&P::scaleFactor, &P::setScaleFactor>("scaleFactor");
    c.Property<&P::visible, &P::SetVisible>("visible");
    c.Property<&P::transform>("transform");
    c.Property<&P::boneEffecTransform>("boneEffecTransform");
    c.Property<&P::parentConstraint>("parentConstraint");
    c.Property<&P::allBone>("allBone");
    c.Property<&P::assetName, &P::setAssetName>("assetName");
    c.Property<&P::boneEffAssetName, &P::setBoneEffAssetName>("boneEffAssetName");
    c.Property<&P::bodySkinnedMeshRenderer>("bodySkinnedMeshRenderer");
    c.Property<&P::hairSkinnedMeshRenderer>("hairSkinnedMeshRenderer");
    c.Property<&P::faceSkinnedMeshRenderer>("faceSkinnedMeshRenderer");
    c.Property<&P::bodyMaterialPropertyBlock>("bodyMaterialPropertyBlock");
    c.Property<&P::hairMaterialPropertyBlock>("hairMaterialPropertyBlock");
    c.Property<&P::faceMaterialPropertyBlock>("faceMaterialPropertyBlock");
    c.Operation<&P::SetDirty>("SetDirty");
    c.Operation<&P::LoadAsset>("LoadAsset");
    c.Operation<&P::LoadModelEffect>("LoadModelEffect");
    c.Operation<&P::Clear>("Clear");
    c.Operation<&P::UpdateParentConstraint>("UpdateParentConstraint");
    c.Operation<&P::UpdateEffectConstraint>("UpdateEffectConstraint");
    c.Operation<&P::UpdateScale>("UpdateScale");
    c.Operation<&P::SetVisible>("SetVisible");
    c.Operation<&P::ShowPart>("ShowPart");
    c.Operation<&P::GetBone>("GetBone");
    c.Operation<&P::IsLoadComplete>("IsLoadComplete");
    c.Operation<&P::Material_RefreshMaterialPropertyBlock>("Material_RefreshMaterialPropertyBlock");
    c.Operation<[](P& part, InOut<Materials> list) { part.GetBodyMaterials(list); }>("GetBodyMaterials");
    c.Operation<[](P& part, InOut<Materials> list) { part.GetHairMaterials(list); }>("GetHairMaterials");
    c.Operation<[](P& part, InOut<Materials> list) { part.GetFaceMaterials(list); }>("GetFaceMaterials");
    c.Operation<[](P&, Transform& t, std::int32_t layer, bool allChild)
                { EngineExtension::SetLayer(t, layer, allChild); }>("SetLayer", {false});
}

const PropertyId XStoryAvatarPartNew::c_multiColorEnabled("_MultiColorEnabled");

// Goes by way of the character, which finds the part by type and calls its LoadAsset; a part
// without a character does nothing.
void XStoryAvatarPartNew::SetDirty()
{
    if (m_xavatar)
        m_xavatar->SetPartDirty(partType);
}

void XStoryAvatarPartNew::Rename(std::string& name, const std::string& to)
{
    if (name == to)
        return;
    name = to;
    // An empty name is stored without a reload, since it asks for nothing.
    if (!to.empty())
        SetDirty();
}

bool XStoryAvatarPartNew::IsLoadComplete() const
{
    // An empty name counts as done. With model a wanted and b present this is false; with a
    // present and no effect name it is true.
    return (m_AssetName.empty() || m_AssetName == curAssetName) &&
           (m_BoneEffAssetName.empty() || m_BoneEffAssetName == curBoneEffAssetName);
}

void XStoryAvatarPartNew::LoadModel()
{
    if (!assetPrefab || !m_xavatar)
        return;
    // The same instance can come again, and then the renderers and the constraint found on it stay
    // valid.
    if (m_transform != assetPrefab->transform())
    {
        m_transform = assetPrefab->transform();
        ModelChanged();
    }
    FindBones();
    // Resets the scale to one; UpdateParentConstraint applies the scale factor again, so it has to
    // come later.
    m_transform->SetLocal(c_zero, c_identity, c_one);
    SceneObject& model = *m_transform->sceneObject();
    model.SetActive(m_visible);
    if (auto* capsule = model.GetComponent<CapsuleCollider>())
        capsule->setEnabled(false);
    UpdateParentConstraint();
    // Parts that hang on this one may still aim at bones of the former model. When type 0 loads,
    // each part with parent type 0 looks up its target again.
    for (const auto& [type, part] : m_xavatar->avatarParts)
        if (part->m_ParentPartType != -1 && part->m_ParentPartType == partType)
            part->UpdateParentConstraint();
    model.SetLayer(m_xavatar->CurrentLayer(), true);
}

void XStoryAvatarPartNew::ModelChanged()
{
    // These belong to the former model. The body renderer is searched for again when it is asked
    // for.
    m_bodyRenderer = m_hairRenderer = m_faceRenderer = nullptr;
    m_parentConstraint = nullptr;
    springManager = nullptr;
    headLookController = nullptr;
}

/// Lists the present model's bones first, since the old one may still be there, hidden.
void XStoryAvatarPartNew::FindBones()
{
    BoneMap bones;
    AddBones(bones, *m_transform, true);
    // Adds only names that are not there yet. If the old model had head and tail and the new one
    // has head, head is the new one and tail stays the old one; once that object is gone, the next
    // line drops it in a later call.
    bones.merge(m_allBone);
    std::erase_if(bones, [](const auto& bone) { return !bone.second; });
    m_allBone = std::move(bones);
}

void XStoryAvatarPartNew::UpdateScale()
{
    if (m_transform)
        m_transform->setLocalScale(Vector3(m_ScaleFactor));
}

void XStoryAvatarPartNew::setScaleFactor(float factor)
{
    if (std::exchange(m_ScaleFactor, factor) != factor)
        UpdateScale();
}

void XStoryAvatarPartNew::UpdateParentConstraint()
{
    if (!m_transform)
        return;
    // Done before the parent is looked for, so that a part without one is scaled as well.
    UpdateScale();
    XStoryAvatarPartNew* parent =
        m_xavatar && m_ParentPartType != -1 ? m_xavatar->GetPart(m_ParentPartType) : nullptr;
    if (!parent)
        return;
    Transform* target = parent->GetBone(m_ParentBoneName);
    m_parentConstraint = EngineExtension::TryAddComponent<ParentConstraint>(*m_transform->sceneObject());
    m_parentConstraint->SetTarget(target);
    // Without the bone the part returns to its local origin; the scale just set is passed back in,
    // since SetLocal writes all three values.
    if (!target)
        m_transform->SetLocal(c_zero, c_identity, m_transform->localScale());
}

void XStoryAvatarPartNew::LoadModelEffect()
{
    if (!boneEffectAssetPrefab)
        return;
    if (m_boneEffectTransform && m_boneEffectTransform != boneEffectAssetPrefab->transform())
        m_boneEffectTransform->sceneObject()->SetActive(false);
    m_boneEffectTransform = boneEffectAssetPrefab->transform();
    boneEffectAssetPrefab->SetActive(m_visible); // it may have been put away
    UpdateEffectConstraint();
}

void XStoryAvatarPartNew::UpdateEffectConstraint()
{
    // An effect that comes before any bones are known stays unhung until this is called again.
    if (!m_boneEffectTransform || !m_xavatar || m_allBone.empty())
        return;
    EngineExtension::TryAddComponent<XStoryAvatarBoneEffect>(*m_boneEffectTransform->sceneObject())
        ->AttachBone(m_allBone, m_xavatar->CurrentLayer());
}

void XStoryAvatarPartNew::SetVisible(bool visible)
{
    if (std::exchange(m_visible, visible) != visible)
        OnVisible();
}

void XStoryAvatarPartNew::OnVisible()
{
    ShowPart(m_visible);
    if (m_boneEffectTransform)
        m_boneEffectTransform->sceneObject()->SetActive(m_visible);
}

// Switches the model alone: the effect and the stored visibility stay as they are, so the next
// OnVisible overrides it.
void XStoryAvatarPartNew::ShowPart(bool shown)
{
    if (m_transform)
        m_transform->sceneObject()->SetActive(shown);
}

// Sets the fields directly and not through Rename, so nothing reloads; the model and effect
// objects are left as they are.
void XStoryAvatarPartNew::Clear()
{
    m_visible = true;
    m_AssetName.clear();
    curAssetName.clear();
    m_BoneEffAssetName.clear();
    curBoneEffAssetName.clear();
    m_ParentBoneName.clear();
    m_ParentPartType = -1;
}

SkinnedMeshRenderer* XStoryAvatarPartNew::bodySkinnedMeshRenderer()
{
    if (!m_bodyRenderer && m_transform)
        m_bodyRenderer = m_transform->sceneObject()->GetComponentInChildren<SkinnedMeshRenderer>(true);
    return m_bodyRenderer;
}

PropertyBlock& XStoryAvatarPartNew::Block(Ref<PropertyBlock>& block)
{
    // Made on first use, so a null block tells the refresh that nothing was set for that renderer.
    if (!block)
        block = New<PropertyBlock>();
    return *block;
}

void XStoryAvatarPartNew::Append(SkinnedMeshRenderer* renderer, Materials& list)
{
    if (renderer)
        list.insert(list.end(), renderer->materials().begin(), renderer->materials().end());
}

/// Takes a copy of the materials only if a keyword has to change.
static void SetKeyword(Renderer& renderer, PropertyId keyword, bool enabled)
{
    const auto differs = [&](const Ref<Material>& material)
    { return material && material->IsKeywordEnabled(keyword) != enabled; };
    // Looks at the shared materials, because materials() is what makes the copies.
    if (std::ranges::none_of(renderer.sharedMaterials(), differs))
        return;
    for (const Ref<Material>& material : renderer.materials())
        if (material && enabled)
            material->EnableKeyword(keyword);
        else if (material)
            material->DisableKeyword(keyword);
}

void XStoryAvatarPartNew::Material_RefreshMaterialPropertyBlock()
{
    static const PropertyId c_multiColor("_MULTICOLOR");
    SkinnedMeshRenderer* body = m_bodyBlock ? bodySkinnedMeshRenderer() : nullptr;
    if (body)
    {
        if (m_bodyBlock->Has(c_multiColorEnabled)) // else others may have dyed the material
            SetKeyword(*body, c_multiColor, m_bodyBlock->GetFloat(c_multiColorEnabled) > 0);
        body->SetPropertyBlock(m_bodyBlock);
    }
    // A colour set before the skin is worn waits in its block until a refresh finds a renderer.
    if (m_hairBlock && m_hairRenderer)
        m_hairRenderer->SetPropertyBlock(m_hairBlock);
    if (m_faceBlock && m_faceRenderer)
        m_faceRenderer->SetPropertyBlock(m_faceBlock);
}
