#pragma once

#include "client/avatar/parts/Entrance.h"
#include "client/core/DictionaryExt.h"
#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/objects/Math.h"
#include "engine/objects/State.h"

class XProjShadow;

namespace RirUdero
{

class XAvatarPart;
class XAvatarBodyPart;

/// A character put together from parts: a body with its skins, weapons, a mount, wings and so on. Whoever shows it says
/// what each part is to wear; the parts then load one after another, the body first. `looks/` has how it is drawn.
class XAvatar : public Component
{
    REGISTERED(XAvatar)

public:
    enum class AvatarType : std::int32_t
    {
        UI = 0,
        Scene = 1
    };
    enum class SkinQuality : std::int32_t
    {
        Normal = 0,
        Low = 1,
        High = 2
    };
    enum class MaterialQuality : std::int32_t
    {
        Low = 0,
        Normal = 1
    };
    enum class DecorateQuality : std::int32_t
    {
        Invalid = 0,
        Low = 1,
        Normal = 2
    };
    enum class EffectQuality : std::int32_t
    {
        None = 0,
        Low = 2,
        Mid = 3,
        High = 4
    };
    enum class ShadowQuality : std::int32_t
    {
        None = 0,
        Low = 1,
        Mid = 2,
        High = 3
    };
    /// A part that adorns the character. Some are hidden when there is too much to draw.
    struct DecorateQualityInfo
    {
        std::int32_t partType = 0;
        bool canHide = false;
        std::int32_t cullingGroupIndex = 0;

        REGISTERED_VALUE(DecorateQualityInfo)
    };

    /// Types of parts that have a meaning of their own: 0 the body, 3 the mount, 4 and 5 the weapons, 6 the wings. Any
    /// other number will do for a part as well.
    static inline State<std::int32_t> bodyType = 0, mountType = 3, rWeapon = 4, lWeapon = 5, wingsType = 6,
                                      ornamentType = 9, cloakType = 10, waistType = 11, braceletType = 12,
                                      horcruxType = 13, footprint = 14, soul = 15, body2Type = 16,
                                      scoopType = 17, FootFormation = 25, Tail = 27, DeityDivelWing = 28,
                                      SoulWeapon = 29;
    /// Parts that move by themselves, with the bit by which animation addresses them.
    static State<std::unordered_map<std::int32_t, std::int32_t>> typeToTag;
    /// Whether a call for the parts of `mask` means this one: it moves, and has no bit outside. -1 means all.
    static bool IsTagged(std::int32_t partType, std::int32_t mask);

    /// What stands in for a character that is still loading may go; by the avatar's id. The world sets it.
    static inline void (*s_placeholderEnds)(std::int32_t avatarId) = nullptr;

    XAvatar();

    /// The part of that type, made at the first call.
    XAvatarPart* AddPart(std::int32_t type);
    /// None when there is none.
    XAvatarPart* GetPart(std::int32_t type) const;
    XAvatarBodyPart* bodyPart() const;
    /// Has the part load what it lacks.
    void SetPartDirty(std::int32_t type);
    /// The parts stay, empty.
    void Clear();
    /// The order in which parts load, as for a sort.
    static std::int32_t SortLoadingPart(std::int32_t x, std::int32_t y)
    {
        return x == y ? 0 : x > y ? 1 : -1;
    }
    /// Gives the models back and loads them again once the avatar is shown.
    void FakeClear();

    // -1 means all parts.
    void SetPartVisible(std::int32_t partType, bool visible);
    /// All parts are hidden or fade out; so do models that arrive meanwhile.
    bool isHidden() const { return m_isHidden; }
    /// Hides all parts for a camera within the body, whatever scripts say meanwhile.
    void setTooNear(bool tooNear);
    bool isTooNear() const { return m_isTooNear; }
    /// By which the parts show and hide their objects.
    Entrance& entrance() { return m_entrance; }
    void SetPartEffectVisible(std::int32_t partType, bool visible);
    void SetPartBoneEffect(std::int32_t partType, const std::string& assetName);
    /// The new body skin appears while the old one disappears; in the interface only.
    void SetAvatarPartFadeIn(std::int32_t partType);
    void SetPartShadowVisible(XAvatarPart* part, bool hide);
    /// None once the program ends.
    XProjShadow* GetProjShadow() const;

    // The parts tell what happens to them.
    void OnFirstModel(); ///< the part that is about to get it had none
    void OnPartComplete(XAvatarPart* part);
    void OnPartUninstall(XAvatarPart* part);
    void OnPartParticle(XAvatarPart* part, bool value);

    using Parts = DictionaryExt<std::int32_t, Ref<XAvatarPart>>;
    const Parts& avatarParts() const { return m_AvatarParts; }
    /// In the order in which they load.
    const Parts& waitLoadParts() const { return m_WaitLoadParts; }
    Transform* cacheTransform() const { return transform(); }
    Routine* loadCoroutine() const { return m_LoadCoroutine; }
    std::int32_t instanceId() const { return id(); }
    /// The layer of what is drawn.
    int drawnLayer() const;
    bool isUI() const { return avatarType == AvatarType::UI; }

    Action<XAvatarPart*> onPartComplete;
    Action<XAvatarPart*> onPartUninstall;
    Action<XAvatarPart* /*part*/, bool /*isThere*/> onPartParticle; ///< its bone effect has come or gone

    std::int32_t layer = -1; ///< of the parts' renderers; -1 takes the object's own
    AvatarType avatarType = AvatarType::Scene;
    bool useLightCameraDir = false; ///< for the materials

    // looks/XAvatarQuality.cpp: which variant of an asset a part wears and how much of it is shown.

    using DecorateGroup = std::vector<DecorateQualityInfo>;
    std::vector<DecorateGroup> DecoratePartTypes;
    std::vector<DecorateQuality> skinDecorateQualitys{3, DecorateQuality::Normal};

    SkinQuality skinQuality() const { return m_SkinQuality; }
    void setSkinQuality(SkinQuality quality);
    MaterialQuality materialQuality() const { return m_MaterialQuality; }
    void setMaterialQuality(MaterialQuality quality);
    MaterialQuality mountMaterialQuality() const { return m_MountMaterialQuality; }
    void setMountMaterialQuality(MaterialQuality quality);
    MaterialQuality furMaterialQuality() const { return m_FurMaterialQuality; }
    void setFurMaterialQuality(MaterialQuality quality);
    MaterialQuality hairMaterialQuality() const { return m_HairMaterialQuality; }
    void setHairMaterialQuality(MaterialQuality quality);
    EffectQuality effectQuality() const { return m_EffectQuality; }
    void setEffectQuality(EffectQuality quality);
    ShadowQuality shadowQuality() const { return m_ShadowQuality; }
    void setShadowQuality(ShadowQuality quality);
    /// Multiplies the size below which parts are not drawn; -1 draws them always.
    float lodGroupFactor() const { return m_LodGroupFactor; }
    void setLodGroupFactor(float factor);

    // Each gives the variant that fits, and whether it is another name.
    bool Quality_GetAssetName(const std::string& assetName, std::string& result) const;
    bool Quality_GetDecorateAssetName(const std::string& assetName, std::string& result,
                                      DecorateQuality quality) const;
    bool Quality_GetDecorateAssetName(const std::string& assetName, std::int32_t partType,
                                      std::string& result);

    DecorateQuality GetSkinDecorateQuality(std::int32_t cullingGroupIndex) const;
    void SetSkinDecorateQuality(DecorateQuality quality, std::int32_t cullingGroupIndex);
    /// None, with a warning, when there is no such group.
    const DecorateGroup* GetDecoratePartType(std::int32_t cullingGroupIndex) const;
    /// False for a part that is no adornment.
    bool Quality_GetDecorateQuality(std::int32_t partType, DecorateQuality& quality);
    bool Quality_IsDecorate(std::int32_t partType);
    bool Quality_IsDecorateQualityHighThenSkin(std::int32_t partType);
    void Quality_OnDecorateQualityChange(std::int32_t cullingGroupIndex, std::int32_t partType);
    void Quality_OnDecorateQualityChangeFunc(const DecorateGroup& decoratePartTypes, DecorateQuality quality,
                                             std::int32_t partType);
    void Quality_DODecorateVisible(std::int32_t partType, bool enable);
    void Quality_DODecorateVisible(const DecorateQualityInfo& info, bool enable);

    // Each puts the present setting on what is worn.
    void Quality_OnSkinQualityChange();
    void Quality_OnMountQualityChange();
    void Quality_OnFurMaterialQualityChange();
    void Quality_OnHairMaterialQualityChange();
    void Quality_OnEffectQualityChange();
    /// As for the fur, without a change of shader.
    void Quality_SetFurQuality();

    // None means all parts.
    void Quality_OnMaterialQualityChange(XAvatarPart* part);
    void Quality_OnShadowQualityChange(XAvatarPart* part, bool isRemove);
    void Quality_OnPartShadowQuality(XAvatarPart* part, bool isRemove);
    void Quality_PartMaterialQualityChange(XAvatarPart* part);
    MaterialQuality Quality_GetMaterialQualityByPart(std::int32_t partType) const;
    void Quality_PartLodQualityChange(XAvatarPart* part, bool rebuild);
    /// What a part's coming and going changes, without a word to the callbacks.
    void Quality_OnPartComplete(XAvatarPart* part);
    void Quality_OnPartUninstall(XAvatarPart* part);

    /// The shaders of fur and hair, full and plain.
    std::string FurShaderName = "X_Shader/C_Charactar/Fur/FurUnlit";
    std::string FurShaderName_Low = "X_Shader/C_Charactar/Fur/LowFurUnlit";
    std::string HairName = "X_Shader/C_Charactar/Hair/CharactarNewHair";
    std::string HairName_Low = "X_Shader/C_Charactar/Hair/CharactarLowHair";
    // 0 is the plain form, any other number the full one.
    void Material_SetFurQuality(std::int32_t level);
    void Material_SetFurQualityIntenel(XAvatarPart* part, std::int32_t level);
    void Material_SetUseFur(std::int32_t level);
    void Material_SetHairQuality(std::int32_t level);

    // looks/XAvatarMaterials.cpp: what changes the look of all parts or of the body. Shared materials stay as they are.

    void Material_SetMulityColors(Color color1, Color color2, Color color3);
    void Material_ClearMulityColors();
    void Material_SetHitRim(Color color, float time);
    /// To `value` from the other end, or with `noAnime` at once.
    void Material_SetFade(float value, float time, float delay, std::int32_t partType, bool removePart,
                          bool noAnime);
    void Material_SetSaturation(std::int32_t saturation, std::int32_t partType);
    void Material_SetSaturation_BodyPart(std::int32_t saturation, std::int32_t bodyPartType);
    void Material_SetDissolve(float value, float time, float delay);
    void Material_SetFrozen(float baseHeight, float endHeight, float time, bool sign);
    void Material_SetFrozen2(Color scatteringColor, float Exponent, float Offset);
    void Material_ClearFrozen2();
    void Material_SetParalysis(bool sign);
    void Material_SetInvisible(bool sign);
    void MeshMaterial_SetInvisible(bool sign);
    void Perspective_SetInvisible(bool sign);
    void Material_SetShining(bool sign, Color ShiningColor, float ShiningStrength, Color UpShiningColor,
                             float ShiningUpIntensity);
    void Material_SetFresnel(bool isOn, Color fresnelColor, float fresnelPower, float fresnelWidth);
    void Material_SetHairColor(Color color);
    void Material_ClearHairColor();
    /// Degrees.
    void Material_SetLightDir(float x, float y, float z, bool enabled);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void StartLoading();
    void StopLoading();
    Ref<Routine> LoadParts();
    /// The part of that type, or all for -1. Meanwhile parts may join.
    template <class F>
    void ForParts(std::int32_t partType, F&& visit) const
    {
        for (std::size_t i = 0; i < m_AvatarParts.size(); ++i)
            if (partType == -1 || partType == m_AvatarParts.GetKey(static_cast<int>(i)))
                visit(*Ref<XAvatarPart>(m_AvatarParts.GetValue(static_cast<int>(i))));
    }
    const DecorateQualityInfo* DecorateInfo(std::int32_t partType);

    Parts m_AvatarParts;
    Parts m_WaitLoadParts;
    Ref<Routine> m_LoadCoroutine;
    Entrance m_entrance;

    SkinQuality m_SkinQuality = SkinQuality::Normal;
    MaterialQuality m_MaterialQuality = MaterialQuality::Normal;
    MaterialQuality m_MountMaterialQuality = MaterialQuality::Normal;
    MaterialQuality m_FurMaterialQuality = MaterialQuality::Normal;
    MaterialQuality m_HairMaterialQuality = MaterialQuality::Normal;
    EffectQuality m_EffectQuality = EffectQuality::High;
    ShadowQuality m_ShadowQuality = ShadowQuality::None;
    float m_LodGroupFactor = 1;
    /// Filled at the first question.
    std::unordered_map<std::int32_t, DecorateQualityInfo> partType2DQualityInfoMap;

    /// Effects on all parts that last until they are switched off. Models that arrive meanwhile get them, too.
    enum class Lasting : std::uint8_t
    {
        Transparent,
        Invisible,
        MeshInvisible,
        SeenThroughWalls,
        Shining,
        Frozen,
        Paralysed
    };
    void SetLasting(Lasting kind, bool sign, std::function<void(XAvatarPart&)> effect);
    std::map<Lasting, std::function<void(XAvatarPart&)>> m_lasting;
    /// Models that arrive follow all parts together, and a body that comes back.
    void NoteHidden(std::int32_t partType, bool hidden);
    bool m_isHidden = false;
    bool m_isTooNear = false;
};

} // namespace RirUdero

ENUMERATION(RirUdero::XAvatar::AvatarType)
ENUMERATION(RirUdero::XAvatar::SkinQuality)
ENUMERATION(RirUdero::XAvatar::MaterialQuality)
ENUMERATION(RirUdero::XAvatar::DecorateQuality)
ENUMERATION(RirUdero::XAvatar::EffectQuality)
ENUMERATION(RirUdero::XAvatar::ShadowQuality)
