#pragma once

#include "client/avatar/viewers/Figure.h"
#include "client/gui/views/XView.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/PointerEvent.h"

namespace XGUI
{

/// Shows a character among the widgets of a canvas, without a stage or a picture of its own.
class XGUINodeAvatar : public XView, public Figure
{
    REGISTERED(XGUINodeAvatar)

public:
    /// The one on the object, ready for use; none when it has none.
    static XGUINodeAvatar* Get(SceneObject* obj);

    bool isCustomRotation = false; ///< keeps its own instead of facing the player
    std::int32_t sortingOrder = 0; ///< above the canvas's own
    Vector3 avatarLightDir{0};     ///< degrees, as the interface's camera sees it
    bool isUseSpring = true;       ///< for the next body that loads
    std::string uiCfgName;         ///< for scripts
    bool isShadows() const { return m_IsShadows; }
    void setIsShadows(bool shadows) { m_IsShadows = shadows; }
    Canvas* canvas();
    void setXAvatar(RirUdero::XAvatar* avatar) { m_XAvatar = avatar; }

    void SetAvatarInfo(const AvatarPartInfo& partInfo, const std::string& fileName);
    void SetOtherAvatarInfo(const AvatarPartInfo&) {}
    void SetPartScale(std::int32_t partType, float scale);
    /// Scales the part's model itself.
    void SetPartPositionOffset(std::int32_t partType, float scale);
    void SetSaturation(std::int32_t saturation) { Figure::SetSaturation(saturation, -1); }
    void ClearAvatar();

    void SetAvatarTransform(Vector3 pos, Vector3 rot, Vector3 scale);
    void SetAvatarPosition(Vector3 pos); ///< in the world
    void SetAvatarRotation(Vector3 rot);
    void SetAvatarScale(Vector3 scale);
    void setUiBoneName(const std::string& name);
    void setEffectPrefab(const std::string& name);
    void UpdatePartsOrder();

    std::string GetAnimations(std::int32_t index) const; ///< from 1
    void Anim_PlayQueue(const std::string& str) { PlayQueue(str, 1); }
    void PlayActionAnim(std::int32_t trigger, std::int32_t integer, std::int32_t integerValue);
    void Anim_SetFloat(std::int32_t id, float value, std::int32_t partType);
    void Anim_SetTrigger(std::int32_t id);
    /// The part's controller has a clip of its own in that slot.
    bool Anim_IsAnimationClipExist(std::int32_t partType, const std::string& overrideClipName) const;

    /// Tells the name of what was hit under a click on the graphic.
    void SetClickAvatar(Action<std::string> callback, Transform* raycastGraphic);

    Action<> onBodyLoadDone;
    Action<std::int32_t /*partType*/> onPartLoadDone;
    Action<> onSpringBoneLoadDone;
    Action<> onPosChange;
    Action<std::int32_t /*step*/> onAnimQueuePlayDone;
    void SetSpringBoneLoadDone(Action<> callback) { onSpringBoneLoadDone = std::move(callback); }
    void SpringBoneLoadDone() { onSpringBoneLoadDone(); }
    void DisableAvatarSpringBone() { isUseSpring = false; }

    void OnDestroy() override;

protected:
    std::int32_t& runTag() override { return m_RunTag; }
    void OnPartComplete(XAvatarPart* part) override;
    void OnPartUninstall(XAvatarPart* part) override { m_Animators.Remove(part->partType()); }
    void UpdatePivot() override;

private:
    void SetUp();
    /// In the controller on the part's model, also one that is still to come.
    void SetValue(std::int32_t partType, RirUdero::PartControllers::Matter matter, std::int32_t id,
                  double value);
    void UpdateLight();
    void UpdateOrder(Transform* ts);
    void OnPartEffectLoadComplete(XAvatarPart* part, bool there);
    void OnQueueStep(std::int32_t step) { onAnimQueuePlayDone(step); }
    void OnClick(Ref<PointerEvent> event);

    Ref<Transform> m_XAvatarTs;
    Ref<Canvas> m_Canvas;
    Action<std::string /*name*/> m_OnClickAvatar;
    std::int32_t m_RunTag = 1;
    bool m_IsShadows = false;
    bool m_IsSetUp = false;
};

} // namespace XGUI
