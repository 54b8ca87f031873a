#pragma once

#include "client/avatar/viewers/AvatarStage.h"
#include "client/avatar/viewers/XGUIPureAvatar.h"
#include "client/core/DictionaryExt.h"
#include "engine/rendering/effects/PostProcessLayer.h"
#include "engine/rendering/effects/PostProcessVolume.h"
#include "engine/rendering/renderers/ReflectiveWater.h"

namespace XGUI
{

/// Shows any number of characters on one stage. Scripts address them by indices of their own.
class XGUIMultiAvatar : public AvatarStage
{
    REGISTERED(XGUIMultiAvatar)

public:
    enum class ECameraType : std::int32_t
    {
        Perspective = 0,
        Orthographic = 1
    };

    static XGUIMultiAvatar* Get();
    static void Release(XGUIMultiAvatar* viewer);
    static State<std::vector<Ref<AvatarStage>>> s_XGUIAvatars; ///< in use
    static void ReCalcAvatarBounds();

    // The camera.
    bool isTransparentBg = false; ///< the interface shows through behind the characters
    PostProcessLayer* postProcessLayer() const { return m_PostProcessLayer; }
    PostProcessVolume* postProcessVolume() const { return m_PostProcessVolume; }
    std::int32_t activeBloomPlusState() const { return m_ActiveBloomPlusState; }
    void setActiveBloomPlusState(std::int32_t state);
    void SetCameraType(std::int32_t value);
    /// Steps back on narrow screens, so that all characters stay in view.
    void UpdateAdaptPos(bool isFirst);
    void SetCameraLocalOffset(Vector3) {}
    /// Hides the particles below the scenery that are drawn with that shader.
    void HideRenderByShaderName(const std::string& ShaderName);
    ReflectiveWater* water() const { return m_Water; }
    void setWater(ReflectiveWater* water) { m_Water = water; }
    /// The light on the characters, in degrees.
    Vector3 lightDirAngles() const { return m_LightDirAngles; }
    void setLightDirAngles(Vector3 degrees);
    // For scripts.
    bool isAdaptCamera = true;
    Vector3 cameraOffect{0}, cameraOldPosition{0};

    // One character. The first group makes it when there is none.
    XGUIPureAvatar* GetPureAvatar(std::int32_t index);
    void SetPureAvatarInfo(const AvatarPartInfo& partInfo, std::int32_t index);
    void SetAvatarCombination(std::int32_t index, bool iscombination);
    void SetAvatarTransform(std::int32_t index, Vector3 pos, Vector3 rot, Vector3 scale);
    void SetAvatarUiBoneName(std::int32_t index, const std::string& boneName);
    void SetAvatarSpeciallyUiBoneName(std::int32_t index, const std::string& boneName);
    void SetAvatarDragTarget(Transform* ts, std::int32_t index);

    bool GetAvatarCombination(std::int32_t index) const;
    void SetAvatarPartEffectVisible(std::int32_t index, std::int32_t partType, bool visible);
    void SetAvatarMulityColors(std::int32_t index, std::uint32_t colorNum1, std::uint32_t colorNum2,
                               std::uint32_t colorNum3);
    void SetAvatarHairColors(std::int32_t index, std::uint32_t colorNum);
    void SetAvatarSaturation(std::int32_t index, std::int32_t saturation, std::int32_t part);
    void SetAvatarSaturationBodyPart(std::int32_t index, std::int32_t saturation, std::int32_t bodyPart);
    void SetAvatarPlayQueue(std::int32_t index, const std::string& str);
    /// Waits for the next part that moves.
    void SetAvatarPlayAnimMixture(std::int32_t index, std::int32_t type, std::int32_t trigger,
                                  std::int32_t integer, std::int32_t value);
    void SetAvatarAnimTrigger(std::int32_t index, std::int32_t id, std::int32_t tag);
    void SetAvatarAnimFloat(std::int32_t index, std::int32_t id, float value, std::int32_t tag);
    void SetAvatarAnimInteger(std::int32_t index, std::int32_t id, std::int32_t value, std::int32_t tag);
    void SetAvatarAnimTriggerInteger(std::int32_t index, std::int32_t trigger, std::int32_t integer,
                                     std::int32_t integerValue, std::int32_t tag);
    void SetAvatarAnimTriggerFloat(std::int32_t index, std::int32_t trigger, std::int32_t integer,
                                   float floatValue, std::int32_t tag);
    void SetAvatarPartScale(std::int32_t index, std::int32_t partType, float scaleX, float scaleY,
                            float scaleZ);
    void SetAvatarPartFadeIn(std::int32_t index, std::int32_t partType);
    void SetFresnel(std::int32_t index, bool isOn, std::uint32_t fresnelColor, float fresnelPower,
                    float fresnelWidth);
    void SetAvatarNodeEffect(std::int32_t index, const std::string& assetName, Vector3 position,
                             Vector3 rotation, Vector3 scale);
    void ClearAvatarNodeEffect(std::int32_t index);
    void ClearAvatar(std::int32_t index);

    // All of them.
    void SetAllAvatarPartEffectVisible(std::int32_t partType, bool visible);
    void SetAllAvatarLightDirAngles();
    void DisableAvatarSpringBone();
    void ClearAllAvatar();
    void ReleaseAllAvatar();
    /// Of the character at that place, from 0, whatever index it has.
    void SetAvatarIdxByIndex(std::int32_t index, std::int32_t value);

    /// With the character's index and the part's type.
    Action<std::int32_t /*index*/, std::int32_t /*partType*/> onAvatarPartLoadDone;
    Action<std::int32_t /*index*/, std::int32_t /*step*/> onAnimQueuePlayDone;
    Action<> onSpringBoneLoadDone;
    void SetSpringBoneLoadDone(Action<> callback) { onSpringBoneLoadDone = std::move(callback); }
    void PureAvatarLoadDone(std::int32_t index, std::int32_t partType)
    {
        onAvatarPartLoadDone(index, partType);
    }
    void SpringBoneLoadDone() { onSpringBoneLoadDone(); }

protected:
    const Kind& kind() const override { return c_kind; }
    float firstPlace() const override;
    Viewers& viewers() const override { return s_XGUIAvatars; }
    void ClearFigures() override { ReleaseAllAvatar(); }
    void DescribePicture(RenderDescription& description) override;
    void OnCameraBound() override;
    void OnCameraReleased() override;
    void OnSceneryLeaves() override { StepBack(false); }
    void OnSceneryBound() override { UpdateAdaptPos(true); }
    void OnCameraSwitched(bool on) override;
    void OnWater(ReflectiveWater& water) override;
    void OnLight(Vector3 degrees) override;
    void OnBloom(BloomQuality& quality) override;
    void OnDestroy() override;

private:
    void StepBack(bool back);

    static constexpr Kind c_kind{"XGUIMultiAvatar", c_right, 100};

    /// Calls for the character of that index, if there is one.
    template <class F>
    void With(std::int32_t index, F&& call) const
    {
        const Ref<XGUIPureAvatar>* slot = m_Slots.TryGet(index);
        if (slot && *slot)
            call(**slot);
    }
    template <class F>
    void WithAll(F&& call) const
    {
        for (const std::int32_t index : std::vector(m_Slots.mList))
            With(index, call);
    }

    DictionaryExt<std::int32_t, Ref<XGUIPureAvatar>> m_Slots;
    Ref<PostProcessLayer> m_PostProcessLayer;
    Ref<PostProcessVolume> m_PostProcessVolume;
    Ref<ReflectiveWater> m_Water;
    Vector3 m_LightDirAngles{0};
    std::int32_t m_ActiveBloomPlusState = -1;
    float m_FieldOfView = 0;  ///< of the scenery's camera; 0 for none
    bool m_IsAdapted = false; ///< the camera stands back for a narrow screen
};

} // namespace XGUI

ENUMERATION(XGUI::XGUIMultiAvatar::ECameraType)
