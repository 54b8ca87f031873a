#pragma once

#include "client/avatar/parts/PartControllers.h"
#include "client/avatar/parts/XAvatarPart.h"
#include "client/avatar/viewers/XGUIAvatarAnimationQueue.h"
#include "client/scene/loaders/PrefabLoader.h"
#include "client/scene/stages/XTouchRotTarget.h"

namespace XGUI
{

/// How scripts describe one part of a character. `XGUI.XGUIAvatar.AvatarPartInfo` to them.
struct AvatarPartInfo
{
    std::int32_t partType = 0;
    std::int32_t attachPartType = 0; ///< the part that it hangs on
    std::string attachBoneName;
    std::string sklAssetName; ///< the model; of a body, its skeleton
    // The skins of a body.
    std::string meshAssetName, faceAssetName, hairAssetName, handAssetName, legAssetName, armorAssetName;
    float scale = 0;                ///< for scripts
    std::string animatorController; ///< empty leaves it as it is
    bool isStaticUI = false;        ///< stays where it is once it has loaded
};

/// A character that a view of the interface shows: what scripts do with it, whatever view that is.
class Figure
{
public:
    virtual ~Figure() = default;

    RirUdero::XAvatar* xAvatar() const { return m_XAvatar; }

    void SetAvatarInfo(const AvatarPartInfo& partInfo);
    // Colours are 0xAARRGGBB.
    void SetMulityColors(std::uint32_t colorNum1, std::uint32_t colorNum2, std::uint32_t colorNum3);
    void SetHairColor(std::uint32_t colorNum);
    void SetSaturation(std::int32_t saturation, std::int32_t part);
    void SetFresnel(bool isOn, std::uint32_t fresnelColor, float fresnelPower, float fresnelWidth);

    /// Shown where the character stands.
    const std::string& effectPrefab() const { return m_EffectPrefab; }
    void setEffectPrefab(const std::string& name);
    PrefabLoader* effectLoader() const { return m_EffectLoader; }

    // The character stands as this bone does in its body, the special one if it has that.
    const std::string& uiBoneName() const { return m_UIBoneName; }
    void setUiBoneName(const std::string& name) { m_UIBoneName = name; }
    const std::string& uiSpeciallyBoneName() const { return m_UISpeciallyBoneName; }
    void setUiSpeciallyBoneName(const std::string& name);
    bool iscombination = false; ///< keeps the size that it has

    /// Turns with drags over that object.
    void SetDragTarget(Transform* ts);
    XTouchRotTarget* xTouchRotTarget() const { return m_XTouchRotTarget; }

    // Animation. A tag picks the parts whose own has no bit outside it, -1 all that move.

    void Anim_PlayStand(std::int32_t tag) { Anim_SetInteger(RirUdero::PartControllers::c_move, 0, tag); }
    void Anim_PlayRun(std::int32_t tag);
    void Anim_PlayRunAdd(std::int32_t tag);
    void Anim_StandRunBlendIndex(float stand, float run);
    void Anim_SetTrigger(std::int32_t id, std::int32_t tag);
    void Anim_SetBool(std::int32_t id, bool value, std::int32_t tag);
    void Anim_SetFloat(std::int32_t id, float value, std::int32_t tag);
    void Anim_SetInteger(std::int32_t id, std::int32_t value, std::int32_t tag);
    void Anim_SetTriggerInteger(std::int32_t trigger, std::int32_t integer, std::int32_t integerValue,
                                std::int32_t tag);
    void Anim_SetTriggerFloat(std::int32_t trigger, std::int32_t integer, float floatValue, std::int32_t tag);
    void Anim_SetSpeed(float speed, std::int32_t tag);
    void Anim_SetUpdateMode(AnimationClock mode, std::int32_t tag);
    void Anim_PlayAnim(const std::string& name, std::int32_t tag);
    void Anim_SetAnimationController(const std::string& assetName, std::int32_t partType);
    void Anim_SetAnimationControllerEx(const std::string& exName, std::int32_t partType);
    /// The asset's name.
    std::string Anim_GetAnimationController(std::int32_t partType) const;
    AnimationController* Anim_GetAnimator(std::int32_t partType, bool isMainAvatar) const;
    float runAnimationSpeed() const { return m_RunAnimationSpeed; }
    void setRunAnimationSpeed(float speed);
    float standBlendTreeIdx() const { return m_StandBlendTreeIdx; }
    float runBlendTreeIdx() const { return m_RunBlendTreeIdx; }

    // For scripts.
    void PlayAnim(std::int32_t, std::int32_t) {}
    void SetAnimations(std::vector<std::string> anims) { m_ActionNames = std::move(anims); }
    std::vector<std::string> m_ActionNames;
    bool crossBool = false;

protected:
    using XAvatar = RirUdero::XAvatar;
    using XAvatarPart = RirUdero::XAvatarPart;

    /// A new one on the pivot, which tells this figure of its parts.
    void MakeAvatar(SceneObject& pivot, int layer);
    Transform* pivot() const { return m_XAvatar ? m_XAvatar->transform() : nullptr; }
    /// The tag of what ran last; views of one kind share it.
    virtual std::int32_t& runTag() = 0;
    virtual void OnPartComplete(XAvatarPart* part) = 0;
    virtual void OnPartUninstall(XAvatarPart* part);

    /// Has the part's controllers play from now on; all that are below it, or its own. False when it has none.
    bool AddAnimators(XAvatarPart& part, bool withChildren);
    /// The body no longer runs.
    void Stand();
    /// The part does what it was told before it had come.
    void CatchUp(const XAvatarPart& part);
    void PinIfStatic(XAvatarPart& part);
    /// One queue for each controller of the body; the first one reports.
    void MakeQueues(Action<std::int32_t> onStep);
    /// See `XGUIAvatarAnimationQueue`. Begins when the character is seen.
    void PlayQueue(const std::string& str, std::int32_t tag);
    /// That plays them on the controller; null for none.
    virtual XGUIAvatarAnimationQueue* QueueFor(AnimationController& animator);
    /// Has the bone say where the character stands, if scripts have named one.
    virtual void UpdatePivot();
    void PlacePivot(bool unitScale);
    void ClearFigure();
    /// As seen on the stage.
    void ScalePart(std::int32_t partType, Vector3 scale);
    void ClearEffect();

    Ref<XAvatar> m_XAvatar;
    RirUdero::PartControllers m_Animators;
    Ref<XTouchRotTarget> m_XTouchRotTarget;

private:
    template <class F>
    void Tell(std::int32_t tag, RirUdero::PartControllers::Matter matter, std::int32_t detail, F order);
    void SetValue(std::int32_t id, double value, std::int32_t tag);
    void RefreshRunSpeed() { m_Animators.SetRunSpeed(m_RunAnimationSpeed, runTag()); }

    std::string m_UIBoneName, m_UISpeciallyBoneName;
    std::string m_EffectPrefab;
    Ref<PrefabLoader> m_EffectLoader;
    float m_RunAnimationSpeed = 1;
    float m_StandBlendTreeIdx = 0, m_RunBlendTreeIdx = 0;
};

/// A figure that scripts place. Where they say (-999, -999, -999), it stands as it would without them.
class PlacedFigure : public Figure
{
public:
    Vector3 uiPosistion() const { return m_UIPosition; }
    void setUiPosistion(Vector3 position) { SetAvatarTransform(position, m_UIRotation, m_UIScale); }
    Vector3 uiRotation() const { return m_UIRotation; }
    void setUiRotation(Vector3 degrees) { SetAvatarTransform(m_UIPosition, degrees, m_UIScale); }
    Vector3 uiScale() const { return m_UIScale; }
    void setUiScale(Vector3 scale) { SetAvatarTransform(m_UIPosition, m_UIRotation, scale); }
    void SetAvatarTransform(Vector3 pos, Vector3 rot, Vector3 scale);
    virtual void UpdateAvatarTransform() = 0;

protected:
    static constexpr Vector3 c_unset{-999};
    static Vector3 Chosen(Vector3 wanted, Vector3 own) { return NearlyEqual(wanted, c_unset) ? own : wanted; }

    Vector3 m_UIPosition = c_unset, m_UIRotation = c_unset, m_UIScale = c_unset;
};

/// Of a light that falls on what the camera shows, by the angles that the authors see: in the camera's frame, whose z
/// points at the viewer, turned to the front.
Quaternion LightBefore(const Camera& camera, Vector3 degrees);

} // namespace XGUI

template <>
const Class& ClassOf<XGUI::AvatarPartInfo>();
