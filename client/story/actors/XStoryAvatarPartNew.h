#pragma once

#include "client/avatar/parts/Bones.h"
#include "client/story/actors/HeadLookController.h"
#include "engine/animation/Constraint.h"
#include "engine/animation/SpringManager.h"
#include "engine/rendering/materials/PropertyBlock.h"

class XStoryAvatarBoneEffect;
class XStoryAvatarNew;

/// Part of a dressed character: a model, which a constraint may tie to a bone of another part, and an effect on its bones.
class XStoryAvatarPartNew : public Counted
{
    REGISTERED(XStoryAvatarPartNew)

public:
    using Materials = std::vector<Ref<Material>>;
    static const PropertyId c_multiColorEnabled;

    explicit XStoryAvatarPartNew(XStoryAvatarNew* avatar = nullptr, std::int32_t type = 0)
        : partType(type)
        , m_xavatar(avatar)
    {
    }

    XStoryAvatarNew* xavatar() const { return m_xavatar; }
    const std::int32_t partType;
    Ref<SceneObject> assetPrefab;           ///< the model's instance
    Ref<SceneObject> boneEffectAssetPrefab; ///< the instance of its bone effect
    std::int32_t m_ParentPartType = -1;     ///< part that it is tied to; -1 for no part
    std::string m_ParentBoneName;

    // Used by the controllers.
    Ref<SpringManager> springManager;
    Ref<HeadLookController> headLookController;
    bool isStaticUI = false;

    /// Takes over the objects that it has been given.
    void SetDirty();
    virtual void LoadAsset() { LoadModel(); }
    void LoadModelEffect();
    virtual void Clear();

    void UpdateParentConstraint();
    void UpdateEffectConstraint();
    void UpdateScale();
    float scaleFactor() const { return m_ScaleFactor; }
    void setScaleFactor(float factor);
    bool visible() const { return m_visible; }
    void SetVisible(bool visible);
    /// Shows or hides the present model only.
    void ShowPart(bool shown);

    Transform* transform() const { return m_transform; }
    Transform* boneEffecTransform() const { return m_boneEffectTransform; }
    ParentConstraint* parentConstraint() const { return m_parentConstraint; }
    const BoneMap& allBone() const { return m_allBone; }
    Transform* GetBone(const std::string& name) const
    {
        return name.empty() ? nullptr : FindBone(m_allBone, name);
    }

    // Names of the assets, for code that loads the part.
    const std::string& assetName() const { return m_AssetName; }
    void setAssetName(const std::string& name) { Rename(m_AssetName, name); }
    const std::string& boneEffAssetName() const { return m_BoneEffAssetName; }
    void setBoneEffAssetName(const std::string& name) { Rename(m_BoneEffAssetName, name); }
    bool IsLoadComplete() const;

    SkinnedMeshRenderer* bodySkinnedMeshRenderer();
    SkinnedMeshRenderer* hairSkinnedMeshRenderer() const { return m_hairRenderer; }
    SkinnedMeshRenderer* faceSkinnedMeshRenderer() const { return m_faceRenderer; }
    // Values that the renderers put before those of the materials, from the next refresh on.
    PropertyBlock& bodyMaterialPropertyBlock() { return Block(m_bodyBlock); }
    PropertyBlock& hairMaterialPropertyBlock() { return Block(m_hairBlock); }
    PropertyBlock& faceMaterialPropertyBlock() { return Block(m_faceBlock); }
    void Material_RefreshMaterialPropertyBlock();
    /// Append the renderer's own materials.
    void GetBodyMaterials(Materials& list) { Append(bodySkinnedMeshRenderer(), list); }
    void GetHairMaterials(Materials& list) const { Append(m_hairRenderer, list); }
    void GetFaceMaterials(Materials& list) const { Append(m_faceRenderer, list); }

protected:
    void LoadModel();
    /// Another model took the place of the old one.
    virtual void ModelChanged();
    void OnVisible();

    Ref<SkinnedMeshRenderer> m_bodyRenderer, m_hairRenderer, m_faceRenderer;

private:
    void Rename(std::string& name, const std::string& to);
    static PropertyBlock& Block(Ref<PropertyBlock>& block);
    static void Append(SkinnedMeshRenderer* renderer, Materials& list);
    void FindBones();

    Weak<XStoryAvatarNew> m_xavatar;
    Ref<Transform> m_transform; ///< the model's root
    Ref<Transform> m_boneEffectTransform;
    Ref<ParentConstraint> m_parentConstraint;
    BoneMap m_allBone;
    std::string m_AssetName, curAssetName;
    std::string m_BoneEffAssetName, curBoneEffAssetName;
    float m_ScaleFactor = 1;
    bool m_visible = true;
    Ref<PropertyBlock> m_bodyBlock, m_hairBlock, m_faceBlock;
};
