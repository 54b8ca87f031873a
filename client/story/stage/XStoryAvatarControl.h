#pragma once

#include "client/story/stage/StoryShowcase.h"

/// Shows characters on any number of timelines, which have their places in the list as numbers.
class XStoryAvatarControl : public StoryShowcase
{
    REGISTERED(XStoryAvatarControl)

public:
    bool preview = false;      ///< for scripts
    bool needEvaluate = false; ///< it was disabled, and timelines may have lost what they showed
    Ref<Camera> mainCamera;
    Ref<Transform> avatarRoot; ///< for scripts
    std::vector<Ref<SceneObject>> avatarDirectorObjs;
    Ref<RotateCamera> rotateCamera;

    /// Plays from the start, and dresses the characters again.
    void PlayStory(TimelinePlayer* player);
    void StopStory(TimelinePlayer* player);
    /// The last half second once more.
    void ReEndStory(TimelinePlayer* player);
    void PlayOnlyStory(std::int32_t index) { PlayStory(Find(index)); }
    void StopOnlyStory(std::int32_t index) { StopStory(Find(index)); }
    void ReEndOnlyStory(std::int32_t index) { ReEndStory(Find(index)); }
    /// All whose bit is set.
    void OperateStoryGroup(std::int32_t bit, bool isPlay);
    void PlayStoryAbortOther(std::int32_t index);
    /// Shows the present time of timelines that are not built yet.
    void EvaluatePlayable();

    /// Whether its cameras see layer 9.
    void SetCameraRenderMask(bool isRender) const;
    void PlayCameraYoyo(bool b, const std::string& pName) { Enlarge(b, pName); }
    void SetAnimationClip(const std::string& name, const Action<>& callback);

protected:
    void SetUp() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    TimelinePlayer* Find(std::int32_t index) const;

    std::map<std::int32_t, Ref<TimelinePlayer>> playableDirectorMap;
};
