#pragma once

#include "client/avatar/viewers/AvatarStage.h"
#include "client/avatar/viewers/Figure.h"

namespace XGUI
{

/// Shows one character on a stage of its own, as a picture in the interface.
class XGUIAvatar : public AvatarStage, public PlacedFigure
{
    REGISTERED(XGUIAvatar)

public:
    static XGUIAvatar* Get();
    static void Release(XGUIAvatar* viewer);
    static State<std::vector<Ref<AvatarStage>>> s_XGUIAvatars; ///< in use
    static void ReCalcAvatarBounds();
    /// How many have a camera that draws.
    static std::int32_t ReCalcAvatarNum();

    Transform* avatarTs() const { return m_AvatarTs; }
    /// Where the scenery has the character stand.
    Transform* artAvatarTs() const { return m_ArtAvatarTs; }
    void setArtAvatarTs(Transform* anchor);
    void UpdateAvatarTransform() override;
    Action<> onPosChange;

    void SetAvatarInfo(const AvatarPartInfo& partInfo, const std::string& fileName);
    Action<std::int32_t /*partType*/> onPartLoadDone;
    /// Of the part alone, as if the character had its own size.
    void SetPartScale(std::int32_t partType, float scale);
    void SetSaturation(std::int32_t saturation) { Figure::SetSaturation(saturation, -1); }
    void ClearAvatar() { ClearFigure(); }
    void SetDragTarget(Transform* ts);
    void Anim_PlayQueue(const std::string& str, std::int32_t tag) { PlayQueue(str, tag); }

protected:
    const Kind& kind() const override { return c_kind; }
    Viewers& viewers() const override { return s_XGUIAvatars; }
    std::int32_t& runTag() override { return s_RunTag.stored(); }
    void SetUp() override;
    void ClearFigures() override;
    void OnSceneryBound() override;
    void OnFocus(bool looked) override;
    void OnWater(ReflectiveWater& water) override;
    void OnLight(Vector3 degrees) override;
    void OnPartComplete(XAvatarPart* part) override;
    /// One for all parts.
    XGUIAvatarAnimationQueue* QueueFor(AnimationController& animator) override;
    Transform* turned() const override { return m_ArtAvatarTs ? pivot() : nullptr; }
    void OnDestroy() override;

private:
    static constexpr Kind c_kind{"XGUIAvatar", c_up, 50};
    static inline State<std::int32_t> s_RunTag = 1;

    Ref<Transform> m_AvatarTs;
    Ref<Transform> m_ArtAvatarTs;
};

} // namespace XGUI
