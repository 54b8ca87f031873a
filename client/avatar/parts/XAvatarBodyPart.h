#pragma once

#include "client/avatar/parts/XAvatarPart.h"
#include "engine/animation/AnimationController.h"

namespace RirUdero
{

/// The body: a skeleton that wears up to six skins. A skin's template is never copied; it only lends its mesh and its
/// materials to a renderer of the skeleton, bound to the bones of the same names.
class XAvatarBodyPart : public XAvatarPart
{
    REGISTERED(XAvatarBodyPart)

public:
    /// A skin that is wanted, and the one in place.
    struct PartInfo : Counted
    {
        REGISTERED(PartInfo)

    public:
        std::string m_AssetName;
        std::string curAssetName;
        AssetManagement::HeldAsset<SceneObject> rawObject; ///< its template
        std::string renderName;                            ///< of the skeleton's child that draws it
        BodyPartSkinType stype = BodyPartSkinType::Body;
        bool isOwn = false;      ///< none is wanted, and the model came with one
        Ref<Transform> skeleton; ///< that it was last put on
    };
    /// The bone effect of a skin.
    struct BodyBoneEffectInfo : Counted, BoneEffect
    {
        REGISTERED(BodyBoneEffectInfo)

    public:
        const std::string& boneEffAssetName() const { return wanted; }
        void setBoneEffAssetName(const std::string& name);
        bool boneEffectActive() const { return active; }
        void setBoneEffectActive(bool value);

        Weak<XAvatarBodyPart> bodyPart;
        BodyPartSkinType stype = BodyPartSkinType::Body;
    };

    XAvatarBodyPart(XAvatar* xavatar, std::int32_t partType);

    bool IsLoadComplete() const override;
    void ClearModel() override;
    void ClearModelEffect(std::int32_t partType) override;
    void Clear() override;
    void OnVisible() override;
    void UpdateEffectConstraint(std::int32_t partType) override;

    void SetEffectQuality(XAvatar::EffectQuality quality) override;

    const std::string& SkinName(BodyPartSkinType stype) const { return SkinAt(stype).m_AssetName; }
    void SetSkinName(BodyPartSkinType stype, const std::string& name);
    void ClearSkinByType(BodyPartSkinType stype);
    /// Ends skins that have stayed for as long as the old model did.
    void ClearUnwantedSkins();
    /// Its skins load side by side.
    bool isGuiPart = false;

    /// Shows or hides the renderers of the skins, but for those that belong to the model.
    void SkinVisible(bool value);
    void ShowSkins();
    void SkinEffectVisible(bool value);

    DictionaryExt<BodyPartSkinType, Ref<PartInfo>> skinPartInofs;
    std::vector<std::string> renderName;
    std::unordered_map<BodyPartSkinType, Ref<BodyBoneEffectInfo>> bodyBoneEffects;

#ifdef __ANDROID__
    static constexpr bool c_isAndroid = true;
#else
    static constexpr bool c_isAndroid = false;
#endif
    static inline State<bool> isAndroid = c_isAndroid; ///< tests change it

protected:
    bool HasLoaded(AssetManagement::HeldAssets& held) override;
    void PutOnSkins(AssetManagement::HeldAssets& held) override;
    void OnSkeletonComplete() override;
    BoneEffect* EffectAt(std::int32_t slot) override;

private:
    PartInfo& SkinAt(BodyPartSkinType stype) const
    {
        return *skinPartInofs[stype];
    }
    /// Has the skeleton's renderer draw the skin, and tells when nothing is missing any more.
    void PutOn(PartInfo& skin);
    void InitSkinRendererInfo(const PartInfo& skin);

    bool m_SkinVisible = false; ///< a skin was put on since the body was cleared
};

} // namespace RirUdero
