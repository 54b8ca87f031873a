#pragma once

#include "client/story/stage/StoryShowcase.h"

/// Shows characters in two modes, and each of them enlarged. The timelines stand on objects of their own; modes switch
/// those and move the timelines to their start or end.
class XStoryAvatarChangeControl : public StoryShowcase
{
    REGISTERED(XStoryAvatarChangeControl)

public:
    using PartInfo = StoryPartRequest;

    // Objects of the timelines, with the characters "player1", "player2" (twice), "henshin_devil1" and "henshin_devil2".
    Ref<SceneObject> avatar1timeline, avatar2timeline, avatar2timeline2, avatar3timeline1, avatar3timeline2;
    Ref<SceneObject> scale1timeline, scale2timeline; ///< enlarged
    std::vector<Ref<RotateCamera>> RotateCameraList;

    void AddHeadLock(const std::string& pName) const;
    void SetPlayableTime(float pTime) const;
    /// 1 for the first character.
    void SetMode(std::int32_t mode) const;
    void PlayCreateRoleAnim2() const;
    void SetAnimationClip(const std::string& name, const Action<>& callback);
    void SetOpenScale(bool b, std::int32_t mode, const std::string& name);
    void ResetEnlarge();
    void ResetPos() { MoveTo(orignalPos); }

protected:
    void SetUp() override;
    void OnEnable() override;
    void OnDisable() override;

    AvatarControlClip* FindClip(const std::string& pName) const override;

private:
    void ShowFirst(bool shown) const;

    Ref<TimelinePlayer> playableDirector;
    std::array<Ref<TimelinePlayer>, 5> m_directors; ///< of the timelines' objects
    bool m_isEnabling = false;
};
