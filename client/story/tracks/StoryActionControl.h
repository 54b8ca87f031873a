#pragma once

#include "engine/animation/TimelinePlayer.h"

/// Component beside a story's timeline player: receives the scripts' answers to its actions, and notifies scripts when the
/// story is skipped or over.
class StoryActionControl : public Component
{
    REGISTERED(StoryActionControl)

public:
    static constexpr const char* c_doAction = "DO_ACTION"; ///< of actions that name no event

    bool isFinish = false;         ///< the scripts' answer has arrived and is not yet used
    double finishCode = -1;        ///< what they answered
    double currentActionCode = -1; ///< what was waited for last
    bool isHeld = false;           ///< the timeline is paused until that is answered

    /// The action with that code is done: a story that waits for it goes on.
    void ActionFinish(double code);
    /// The story is being skipped. Actions that matter even so are sent now.
    void SendBreakMsg();
    /// An event for the end of the timeline, before "FINISH_TOTALTIMELINE".
    void SetMessageName(const std::string& name) { messageName = name; }
    void OnActionStop(TimelinePlayer* player);

    static void Send(double code, const std::string& event);
    /// -1 for an empty code, and for one that is no number.
    static double ReadCode(const std::string& code);

protected:
    void OnCreate() override;

private:
    TimelinePlayer* Player();

    Ref<TimelinePlayer> playableDirector;
    std::string messageName;
};
