#pragma once

#include "client/avatar/viewers/Figure.h"
#include "engine/objects/State.h"

namespace XGUI
{

class XGUIMultiAvatar;

/// One of several characters on the stage of a viewer.
class XGUIPureAvatar : public Component, public PlacedFigure
{
    REGISTERED(XGUIPureAvatar)

public:
    enum class AnimParamType : std::int32_t
    {
        Trigger = 0,
        Float = 1,
        Integer = 2,
        TriggerInteger = 3,
        TriggerFloat = 4
    };
    /// A movement that waits until there is a part that can make it.
    struct BodyFinishAnimInfo
    {
        AnimParamType type = AnimParamType::Trigger;
        std::int32_t trigger = 0;
        std::int32_t integer = 0;
        float value = 0;

        REGISTERED_VALUE(BodyFinishAnimInfo)
        friend bool operator==(const BodyFinishAnimInfo&, const BodyFinishAnimInfo&) = default;
    };

    static XGUIPureAvatar* Get(Transform* parent, std::int32_t index);
    static void Release(XGUIPureAvatar* slot);
    static State<std::vector<Ref<XGUIPureAvatar>>> s_XGUIPureAvatars; ///< in use

    std::int32_t m_index = 0; ///< in its viewer's callbacks
    XGUIMultiAvatar* xGUIMultiAvatar() const { return m_Host; }
    void setXGUIMultiAvatar(XGUIMultiAvatar* host);

    Transform* avatarTs() const { return transform(); }
    Transform* pivotTs() const { return pivot(); }
    void UpdateAvatarTransform() override;
    /// Takes the light of its viewer.
    void UpdateAvatarCustomLight();
    void setXTouchRotTarget(XTouchRotTarget* target);

    void SetAvatarInfo(const AvatarPartInfo& partInfo);
    Action<std::int32_t /*index*/, std::int32_t /*partType*/> onPartLoadDone;
    void SetPartScale(std::int32_t partType, Vector3 scale);
    void SetSaturationBodyPart(std::int32_t saturation, std::int32_t bodyPart);
    void ClearAvatar();
    /// An effect beside the character, in its own place.
    void SetNodeEffect(const std::string& assetName, Vector3 position, Vector3 rotation, Vector3 scale);
    void ClearNodeEffect();

    bool isUseSpring = true; ///< for the next body that loads
    Action<> onSpringBoneLoadDone;
    void UpdateSpringBone() { onSpringBoneLoadDone(); }

    BodyFinishAnimInfo finishAnimInfo;
    /// Only the body plays queues.
    void Anim_PlayQueue(const std::string& str, std::int32_t) { PlayQueue(str, 1); }

protected:
    std::int32_t& runTag() override { return s_RunTag.stored(); }
    void OnPartComplete(XAvatarPart* part) override;
    void UpdatePivot() override;
    void OnDestroy() override;

private:
    static inline State<std::int32_t> s_RunTag = 1;

    void SetUp();
    void OnQueueStep(std::int32_t step);

    Ref<XGUIMultiAvatar> m_Host;
    Ref<Transform> m_EffectNode;
};

} // namespace XGUI

ENUMERATION(XGUI::XGUIPureAvatar::AnimParamType)
