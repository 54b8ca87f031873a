#pragma once

#include "engine/animation/Playable.h"

class StoryActionControl;

/// Action of a clip while a story plays. It may notify the scripts, and wait for their answer.
class XStoryActionBehaviour : public ClipBehaviour
{
    REGISTERED(XStoryActionBehaviour)

public:
    enum class StoryAction : std::int32_t
    {
        Marker = 0, ///< a place to jump to
        JumpToTime = 1,
        JumpToMaker = 2,
        Pause = 3,
        Play = 4 ///< only notifies
    };
    enum class Condition : std::int32_t
    {
        Always = 0,
        Never = 1,
        WaitCallBack = 2, ///< until the scripts answer the clip's code
        CallLuaAction = 3
    };
};

/// Tells the scripts something at its time, and may pause the timeline or jump. It tells and pauses once each time that
/// the timeline is played, also when a jump leads back over it: a question that may come again belongs in a dialogue group
/// of its own. A jump that waits for an answer is made each time until the answer has come.
class XStoryActionClip : public ClipAsset
{
    REGISTERED(XStoryActionClip)

public:
    using StoryAction = XStoryActionBehaviour::StoryAction;
    using Condition = XStoryActionBehaviour::Condition;

    StoryAction storyAction = StoryAction::Marker;
    Condition condition = Condition::Always;
    std::string markerToJumpTo;
    std::string markerLabel;
    float timeToJumpTo = 0;
    std::string luaActionCode;   ///< a number; empty for -1
    std::string breakActionCode; ///< in its place when the story is skipped
    std::string messageName;     ///< the event; empty for "DO_ACTION"
    bool breakNeedSendMsg = false;

    Ref<Playable> CreatePlayable(Graph& graph, SceneObject* owner) override;
};

class XStoryActionTrack : public Track
{
    REGISTERED(XStoryActionTrack)

public:
    Ref<Playable> CreateMixer(Graph& graph, SceneObject* owner, int inputCount) override;
    /// Adds the components that answer the player's actions, for scripts that need them before it plays.
    static void AddControls(TimelinePlayer& player);

private:
    StoryActionControl& ControlOf(const TimelinePlayer& player) const;
};

ENUMERATION(XStoryActionBehaviour::StoryAction)
ENUMERATION(XStoryActionBehaviour::Condition)
