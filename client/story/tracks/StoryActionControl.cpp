/*
 * Connects a story's timeline with the scripts: their answers come in through ActionFinish, and
 * messages go out through Send. An answer is recorded first and, if the timeline is paused on that
 * very code, lets it go on. SendBreakMsg walks the timeline's action clips when the story is
 * skipped, and OnActionStop, hooked up in OnCreate, reports the end.
 */
#include "client/story/tracks/StoryActionControl.h"

#include "client/core/XLogger.h"
#include "client/core/XSInterface.h"
#include "client/story/tracks/Decimal.h"
#include "client/story/tracks/XStoryActionTrack.h"
#include "engine/objects/Register.h"
#include "engine/objects/State.h"

#include <set>

REGISTER(StoryActionControl, Component)
{
    using T = StoryActionControl;
    c.Field<&T::isFinish>("isFinish");
    c.Field<&T::finishCode>("finishCode");
    c.Field<&T::currentActionCode>("currentActionCode");
    c.Field<&T::playableDirector>("playableDirector", Marks::Content);
    c.Field<&T::messageName>("messageName", Marks::Content);
    c.Operation<&T::ActionFinish>("ActionFinish");
    c.Operation<&T::SendBreakMsg>("SendBreakMsg");
    c.Operation<&T::SetMessageName>("SetMessageName");
    c.Operation<&T::OnActionStop>("OnActionStop");
}

void StoryActionControl::OnCreate()
{
    if (TimelinePlayer* player = Player())
        player->onStopped.Add(this, &StoryActionControl::OnActionStop);
}

TimelinePlayer* StoryActionControl::Player()
{
    if (!playableDirector)
        playableDirector = GetComponent<TimelinePlayer>();
    return playableDirector;
}

void StoryActionControl::Send(double code, const std::string& event)
{
    if (XSInterface::gameInterface)
        XSInterface::gameInterface->DoLuaAction(code, event);
}

double StoryActionControl::ReadCode(const std::string& code)
{
    // Texts that were already reported, so that a clip's bad code is logged once and not on every
    // read.
    static State<std::set<std::string>> s_told;
    if (code.empty())
        return -1;
    const std::optional<double> number = ReadDecimal(code);
    if (!number && s_told.insert(code).second)
        XLogger::WARNING_Format("StoryActionControl: the action code {0} is no number", code);
    return number.value_or(-1);
}

void StoryActionControl::ActionFinish(double code)
{
    // Recorded before any test: an answer that comes before the timeline waits for it stays marked
    // as unused.
    isFinish = true;
    finishCode = code;
    TimelinePlayer* player = Player();
    if (!player || player->state() != TimelineState::Paused || currentActionCode != code)
        return;
    // Used up, or the next clip with that code would take it for its own.
    isFinish = !std::exchange(isHeld, false);
    // A pause with isHeld unset ends here too, but then the answer stays marked as unused.
    player->Resume();
}

void StoryActionControl::SendBreakMsg()
{
    std::vector<std::pair<std::string, double>> messages;
    const TimelinePlayer* player = Player();
    if (!player || !player->timeline())
        return;
    for (const TimelineOutput& output : player->timeline()->outputs())
        if (dynamic_cast<const XStoryActionTrack*>(output.track.get()))
            for (const Ref<TimelineClip>& clip : output.track->clips)
                if (const auto* action = dynamic_cast<const XStoryActionClip*>(clip->asset.get());
                    action && action->breakNeedSendMsg)
                {
                    const std::string& code =
                        action->breakActionCode.empty() ? action->luaActionCode : action->breakActionCode;
                    // Clips with the same event and code yield one message, in the order of their
                    // first appearance. Two unreadable codes both become -1 and so count as equal.
                    std::pair message(action->messageName.empty() ? c_doAction : action->messageName,
                                      ReadCode(code));
                    if (std::ranges::find(messages, message) == messages.end())
                        messages.push_back(std::move(message));
                }
    // Sent only after the walk, so that nothing a script sets off can disturb the loops over
    // tracks and clips.
    for (const auto& [event, code] : messages)
        Send(code, event);
}

void StoryActionControl::OnActionStop(TimelinePlayer*)
{
    if (!messageName.empty())
        Send(-1, messageName);
    Send(-1, "FINISH_TOTALTIMELINE");
}
