#pragma once

#include "client/story/stage/StoryControl.h"
#include "client/story/stage/StoryLoads.h"
#include "client/story/tracks/AvatarControlTrack.h"
#include "engine/rendering/camera/Camera.h"

/// Component beside a story's timeline player: dresses its main character as scripts request, and plays the timeline.
///
/// The character is dressed by the clip "player" of a track whose name contains "player", which may be in a group.
class XTimelineAvatarSimpleControl : public StoryControl
{
    REGISTERED(XTimelineAvatarSimpleControl)

public:
    std::vector<Ref<StoryPartRequest>> parts; ///< what it is to wear
    Action<> onPlayableFinish;                ///< once, at the end of the timeline
    std::vector<Ref<Camera>> m_camera;

    /// Requests a part. No effect when the character has no part of that type.
    void GetPart(std::int32_t type, const std::string& skeleton, const std::string& body,
                 const std::string& face, const std::string& hair, std::int32_t attachPartType,
                 const std::string& attachBoneName, const std::string& boneEffect);
    /// Loads the requested parts. The character wears them from the next start of the timeline. A request that another
    /// overtakes is called back together with that one.
    void StartChangePart(const Action<>& callback);
    Ref<Routine> ChangePart(Action<> callback, std::string pName);

    void StartPlayableDirector();
    void SetPlayableTime(float pTime);
    bool isPlayFinish() const;
    XStoryAvatarPartNew* GetAvatarPart(std::int32_t index) const;

    using Groups = std::map<std::string, Ref<GroupTrack>>;
    /// Includes nested groups. Of the variants for careers, only the given one changes.
    void SetGroup(GroupTrack* group, bool isMute, const std::string& career);
    /// Lets the tracks of a career's group play.
    void SetOtherPart(const std::string& pName);

    // 0xAARRGGBB.
    void Skin_SetBodyColors(std::uint32_t color1, std::uint32_t color2, std::uint32_t color3);
    void Skin_DisableBodyColors();
    void Skin_SetHairColor(std::uint32_t color);
    void SetCamera();

protected:
    void SetUp() override;
    void Update() override;
    void OnDestroy() override;

    /// Takes one of the timeline's root tracks.
    virtual void Register(Track& track);
    /// A clip of a track that dresses; true ends the search there.
    virtual bool TakeClip(const TimelineClip& clip);
    virtual void Wear(const StoryPartRequest& part);
    XStoryAvatarNew* Avatar() const
    {
        return controlClip ? controlClip->AvatarOf(playableDirector) : nullptr;
    }

    Ref<TimelinePlayer> playableDirector;
    Ref<AvatarControlClip> controlClip;
    Groups anotherpart; ///< the groups of tracks that are for one career each

private:
    void SearchClips(const Track& track);

    StoryLoads m_loads;
    int m_wishes = 0;     ///< numbers them, since the last one counts
    Action<> m_onDressed; ///< of all that wait for it
};
