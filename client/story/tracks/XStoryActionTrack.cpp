/*
 * Plays story clips on a timeline: on each frame the mixer takes the clips that have weight and
 * are not yet done, and lets them tell the scripts, pause the player or move its time. What a clip
 * has done is kept in a PlayedAction made for that playing, so the clip asset stays unchanged.
 * Clips and scripts meet in a StoryActionControl component: a waiting clip writes its code there,
 * and an answer with the same code ends the wait. Telling the scripts may end the story at once,
 * so player, control and graph are tested again afterwards.
 */
#include "client/story/tracks/XStoryActionTrack.h"

#include "client/core/EngineExtension.h"
#include "client/core/XLogger.h"
#include "client/core/XSInterface.h"
#include "client/story/tracks/StoryActionControl.h"
#include "engine/objects/Register.h"

using StoryAction = XStoryActionBehaviour::StoryAction;
using Condition = XStoryActionBehaviour::Condition;

REGISTER_ENUM(XStoryActionBehaviour::StoryAction)
{
    c.Value("Marker", StoryAction::Marker);
    c.Value("JumpToTime", StoryAction::JumpToTime);
    c.Value("JumpToMaker", StoryAction::JumpToMaker);
    c.Value("Pause", StoryAction::Pause);
    c.Value("Play", StoryAction::Play);
}

REGISTER_ENUM(XStoryActionBehaviour::Condition)
{
    c.Value("Always", Condition::Always);
    c.Value("Never", Condition::Never);
    c.Value("WaitCallBack", Condition::WaitCallBack);
    c.Value("CallLuaAction", Condition::CallLuaAction);
}

REGISTER(XStoryActionBehaviour, ClipBehaviour) {}

REGISTER(XStoryActionClip, ClipAsset)
{
    using C = XStoryActionClip;
    c.Field<&C::storyAction>("storyAction");
    c.Field<&C::condition>("condition");
    c.Field<&C::markerToJumpTo>("markerToJumpTo");
    c.Field<&C::markerLabel>("markerLabel");
    c.Field<&C::timeToJumpTo>("timeToJumpTo");
    c.Field<&C::luaActionCode>("luaActionCode");
    c.Field<&C::breakActionCode>("breakActionCode");
    c.Field<&C::messageName>("messageName");
    c.Field<&C::breakNeedSendMsg>("breakNeedSendMsg");
    c.Unused({"template", "actionControl"});
}

REGISTER(XStoryActionTrack, Track) {}

namespace
{
/// State of a clip while it plays.
class PlayedAction : public XStoryActionBehaviour
{
public:
    // The code is read from the member clip, as the parameter has been moved from by then. This
    // relies on clip being declared before code, since members are initialised in the order of
    // their declaration.
    explicit PlayedAction(Ref<const XStoryActionClip> played)
        : clip(std::move(played))
        , code(StoryActionControl::ReadCode(clip->luaActionCode))
    {
    }

    const Ref<const XStoryActionClip> clip;
    const double code;
    // Makes the mixer pass over the clip for the rest of this playing. A jump that succeeds leaves
    // it false, so the jump is made again when the clip is reached again.
    bool clipExecuted = false;
    // Kept apart from clipExecuted, because a jumping clip may act many times but tells the
    // scripts once.
    bool isSendMessage = false;

    // Tells whether the clip still has to act. This is more than a test: for a clip that waits, it
    // makes the clip's code the current one, clears isHeld and uses up a matching answer. A second
    // call after that answer therefore returns true again.
    bool ConditionMet(StoryActionControl& control) const
    {
        // Without a code there is no answer to wait for, so WaitCallBack then counts as met, just
        // as Always and CallLuaAction do.
        if (clip->condition != Condition::WaitCallBack || clip->luaActionCode.empty())
            return clip->condition != Condition::Never;
        control.currentActionCode = code;
        control.isHeld = false;
        // An answer to another code is left untouched: with a code of 12, a finishCode of 7 keeps
        // this clip waiting, while 12 is used up below.
        if (!control.isFinish || control.finishCode != code)
            return true;
        control.isFinish = false;
        return false;
    }

    void Tell()
    {
        // Without a game interface the flag stays false, so a clip that acts again can still tell.
        if (isSendMessage || !XSInterface::gameInterface)
            return;
        isSendMessage = true; // first: the scripts may have the timeline evaluated
        StoryActionControl::Send(code, clip->messageName.empty() ? StoryActionControl::c_doAction
                                                                 : clip->messageName);
    }
};

class ActionMixer : public ClipBehaviour
{
public:
    ActionMixer(Ref<StoryActionControl> control, const std::vector<Ref<TimelineClip>>& clips)
        : m_control(std::move(control))
    {
        // If labels repeat, the first clip wins, because try_emplace keeps the entry that is
        // there.
        for (const Ref<TimelineClip>& clip : clips)
            if (const auto* action = dynamic_cast<const XStoryActionClip*>(clip->asset.get()))
                if (action->storyAction == StoryAction::Marker && !action->markerLabel.empty())
                    markerClips.try_emplace(action->markerLabel, clip->start);
    }

    void OnFrame(Playable& self) override
    {
        // The conditions are tested again before each input, since the clip before it may have run
        // scripts that stopped the graph or removed the control.
        for (int i = 0; i < self.inputCount() && self.graph() && self.graph()->isValid() && m_control; ++i)
        {
            const Ref<Playable> input = self.GetInput(i);
            const Ref<PlayedAction> action = input ? input->Behaviour<PlayedAction>() : nullptr;
            if (action && self.GetInputWeight(i) > 0 && !action->clipExecuted)
                Act(*action, *self.graph());
        }
    }

private:
    void Act(PlayedAction& action, Graph& graph)
    {
        const StoryAction kind = action.clip->storyAction;
        if (kind == StoryAction::Marker)
            return;
        const bool jumps = kind == StoryAction::JumpToTime || kind == StoryAction::JumpToMaker;
        if (!action.ConditionMet(*m_control))
        {
            // The answer was there before: the story goes on past the clip.
            action.clipExecuted =
                jumps || (kind == StoryAction::Pause && action.clip->condition != Condition::Never);
            return;
        }
        action.Tell();
        const Ref<TimelinePlayer> player = graph.player();
        if (!player || !m_control || !graph.isValid()) // the scripts have ended it
            return;
        if (jumps)
            return Jump(action, *player);
        // The answer may have come at once: then there is nothing to wait for.
        const bool waits = action.ConditionMet(*m_control);
        // Set before the pause, so that the clip does not pause a second time when the player goes
        // on from inside it.
        action.clipExecuted = true;
        if (kind != StoryAction::Pause || !waits)
            return;
        // Must come after ConditionMet, which clears this flag for a clip that waits.
        m_control->isHeld = true;
        player->Pause();
    }

    // Moves the player to a fixed time or to the start of the marker's clip. An unknown label
    // marks the clip as done, so the warning does not return on each frame.
    void Jump(PlayedAction& action, TimelinePlayer& player)
    {
        if (action.clip->storyAction == StoryAction::JumpToTime)
            return player.setTime(action.clip->timeToJumpTo);
        if (const auto marker = markerClips.find(action.clip->markerToJumpTo); marker != markerClips.end())
            return player.setTime(marker->second);
        XLogger::WARNING_Format("XStoryActionTrack: there is no marker {0} to jump to",
                                action.clip->markerToJumpTo);
        action.clipExecuted = true;
    }

    const Ref<StoryActionControl> m_control;
    std::map<std::string, double> markerClips; ///< their times, by label
};
} // namespace

Ref<Playable> XStoryActionClip::CreatePlayable(Graph& graph, SceneObject*)
{
    return Playable::Make(graph, New<PlayedAction>(this));
}

Ref<Playable> XStoryActionTrack::CreateMixer(Graph& graph, SceneObject*, int inputCount)
{
    // The graph needs a player at this point, because the control is found through the player's
    // binding.
    return Playable::Make(graph, New<ActionMixer>(&ControlOf(*graph.player()), clips), inputCount);
}

void XStoryActionTrack::AddControls(TimelinePlayer& player)
{
    // ControlOf is called for its effect of adding the component; the control it returns is not
    // needed here.
    for (const TimelineOutput& output : player.GetOutputs())
        if (const auto* actions = dynamic_cast<const XStoryActionTrack*>(output.track.get()))
            actions->ControlOf(player);
}

StoryActionControl& XStoryActionTrack::ControlOf(const TimelinePlayer& player) const
{
    // The binding may be an object, a component or nothing. A component stands for the object it
    // sits on, and without either the player's own object carries the control.
    Object* bound = player.GetBinding(this);
    auto* object = dynamic_cast<SceneObject*>(bound);
    if (const auto* component = dynamic_cast<const Component*>(bound))
        object = component->sceneObject();
    return *EngineExtension::TryAddComponent<StoryActionControl>(object ? *object : *player.sceneObject());
}
