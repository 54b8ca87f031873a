#pragma once

#include "client/story/stage/XTimelineAvatarSimpleControl.h"

/// Adds dialogues. The timeline has a group of tracks for each of them, "talk1" and so on, of which one at a time plays.
/// Groups for careers, whose names contain "career", are silent until they are requested; a second character, dressed by the
/// clip "hjsz", has the main one's face.
class XStoryAvatarSimpleControl : public XTimelineAvatarSimpleControl
{
    REGISTERED(XStoryAvatarSimpleControl)

public:
    void ResumePlayableDirector();
    /// Plays that dialogue from its start. The timeline is stopped before, of which scripts are notified.
    void NextTalk(std::int32_t index, const std::string& career);
    /// To the last dialogue, and its end.
    void BreakTalk(const std::string& career);

protected:
    void Register(Track& track) override;
    bool TakeClip(const TimelineClip& clip) override;
    void Wear(const StoryPartRequest& part) override;

private:
    void SwitchTalk(std::int32_t index, const std::string& career);
    GroupTrack* Talk(std::int32_t index) const;

    Groups talkAsset;
    Ref<AvatarControlClip> controlClip2;
    std::int32_t oldIndex = 0;
};
