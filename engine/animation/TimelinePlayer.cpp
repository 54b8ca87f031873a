/*
 * Drives the graph of a timeline through time for each enabled player. RunFrame advances the
 * playing ones by the frame's time unless their clock is manual, and RunFrameEnd serves those that
 * asked for a late evaluation. Play and Advance build the graph when there is none, and End drops
 * it and tells the listeners. Clips and listeners run inside these calls and may pause, stop,
 * rebuild or move the same player. So methods hold their own Ref to the graph, change m_state,
 * m_time and m_graph before they call out, and look at them again afterwards.
 */
#include "engine/animation/TimelinePlayer.h"

#include "engine/animation/ActiveList.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER_ENUM(TimelineState)
{
    c.Value("Stopped", TimelineState::Stopped);
    c.Value("Paused", TimelineState::Paused);
    c.Value("Playing", TimelineState::Playing);
}

REGISTER_ENUM(TimelineWrap)
{
    c.Value("None", TimelineWrap::None);
    c.Value("Hold", TimelineWrap::Hold);
    c.Value("Loop", TimelineWrap::Loop);
}

REGISTER_ENUM(TimelineClock)
{
    c.Value("Game", TimelineClock::Game);
    c.Value("Unscaled", TimelineClock::Unscaled);
    c.Value("Manual", TimelineClock::Manual);
}

REGISTER(TimelinePlayer, Component)
{
    // The name is registered twice: the field reaches m_timeline directly, while the property goes
    // through setTimeline and so stops what was playing.
    c.Field<&TimelinePlayer::m_timeline>("timeline", Marks::Content);
    c.Property<&TimelinePlayer::timeline, &TimelinePlayer::setTimeline>("timeline");
    c.Field<&TimelinePlayer::m_references>("references", Marks::Content);
    c.Field<&TimelinePlayer::wrap>("wrap");
    c.Field<&TimelinePlayer::clock>("clock");
    c.Field<&TimelinePlayer::initialTime>("initialTime");
    c.Field<&TimelinePlayer::playOnActivation>("playOnActivation");
    c.Operation<&TimelinePlayer::Play>("Play");
    c.Operation<&TimelinePlayer::Pause>("Pause");
    c.Operation<&TimelinePlayer::Resume>("Resume");
    c.Operation<&TimelinePlayer::Stop>("Stop");
    c.Property<&TimelinePlayer::state>("state");
    c.Property<&TimelinePlayer::time, &TimelinePlayer::setTime>("time");
    c.Property<&TimelinePlayer::duration>("duration");
    c.Property<&TimelinePlayer::graph>("graph");
    c.Operation<&TimelinePlayer::Rebuild>("Rebuild");
    c.Operation<&TimelinePlayer::Advance>("Advance", {0.0});
    c.Operation<&TimelinePlayer::EvaluateLater>("EvaluateLater");
    c.Operation<&TimelinePlayer::GetReference>("GetReference");
    c.Operation<&TimelinePlayer::SetReference>("SetReference");
    c.Operation<&TimelinePlayer::GetBinding>("GetBinding");
    c.Operation<&TimelinePlayer::SetBinding>("SetBinding");
    c.Operation<&TimelinePlayer::GetOutputs>("GetOutputs");
    c.Callback<&TimelinePlayer::onStopped>("onStopped");
}

namespace
{
ActiveList<TimelinePlayer> s_running;
}

void TimelinePlayer::RunFrame()
{
    s_running.ForEach(
        [](TimelinePlayer& one)
        {
            if (one.m_state == TimelineState::Playing && one.clock != TimelineClock::Manual)
                one.Advance(one.clock == TimelineClock::Game ? Clock::deltaTime()
                                                             : Clock::unscaledDeltaTime());
        });
}

void TimelinePlayer::RunFrameEnd()
{
    s_running.ForEach(
        [](TimelinePlayer& one)
        {
            // The flag is cleared before the evaluation, so a request that a clip makes during it
            // is kept for the end of the next frame. Several requests within one frame give one
            // evaluation.
            if (std::exchange(one.m_isAwaited, false))
                one.Advance(0);
        });
}

void TimelinePlayer::OnEnable()
{
    s_running.Add(this);
    if (playOnActivation)
        Play();
}

void TimelinePlayer::OnDisable()
{
    // End leaves m_time alone, unlike Stop. A player that is enabled again with playOnActivation
    // goes on from where it was, unless that was the end.
    s_running.Remove(this);
    End();
}

void TimelinePlayer::setTimeline(Ref<Timeline> timeline)
{
    if (m_timeline == timeline)
        return;
    // Comes before the assignment, so that listeners of onStopped still find the old timeline. The
    // new one starts at the initial time.
    Stop();
    m_timeline = std::move(timeline);
}

double TimelinePlayer::duration() const
{
    // The length of the graph counts while there is one, since that is what plays; 0 without a
    // timeline.
    return m_graph ? m_graph->duration() : m_timeline ? m_timeline->duration() : 0;
}

void TimelinePlayer::setTime(double seconds)
{
    // NaN and infinity leave the time as it was, and a negative time becomes 0. A time beyond the
    // end is kept here, and Advance limits it.
    if (!std::isfinite(seconds))
        return;
    m_time = std::max(seconds, 0.0);
    m_isExact = true;
}

bool TimelinePlayer::Build()
{
    if (!m_timeline)
        return false;
    // Stored before it is built, so that code called by the build finds it through graph(). The
    // local references keep graph and timeline alive if that code replaces them.
    Ref<Graph> graph = m_graph = New<Graph>(*this, m_timeline->duration());
    Ref<Timeline> timeline = m_timeline;
    if (!Log::Guard([&] { graph->Build(*timeline); }))
    {
        m_state = TimelineState::Stopped;
        // A callback may have put another graph here already, and that one stays.
        if (m_graph == graph)
            m_graph = nullptr;
        graph->End();
    }
    // Also false when the build succeeded but something called by it ended or replaced the graph.
    return m_graph == graph && graph->isValid();
}

void TimelinePlayer::Rebuild()
{
    // State and time stay, so a playing player goes on in the new graph. The old one is detached
    // before it ends, so that its callbacks don't find it here.
    if (Ref<Graph> old = std::exchange(m_graph, {}))
        old->End();
    if (!m_graph) // unless a callback of the old one did so
        Build();
    m_isExact = true;
}

void TimelinePlayer::Play()
{
    // The graph must exist before the lines below, because they compare with its duration.
    if (!isActiveAndEnabled() || (!m_graph && !Build()))
        return;
    // At the end it starts over from initialTime, or from 0 when that is no earlier than the end:
    // with a duration of 10 and an initialTime of 12, it plays from 0. Otherwise a player that was
    // not playing marks its time as exact, so the first frame shows that time instead of stepping
    // past it. Play on a player that is already under way changes nothing.
    if (time() >= duration())
        setTime(initialTime < duration() ? initialTime : 0);
    else if (m_state != TimelineState::Playing)
        setTime(time());
    m_state = TimelineState::Playing;
}

void TimelinePlayer::Pause()
{
    if (m_state != TimelineState::Playing)
        return;
    m_state = TimelineState::Paused;
    // When a clip pauses the player during an evaluation, Advance tells the graph once Evaluate
    // has returned.
    if (Ref<Graph> graph = m_graph; graph && !graph->isEvaluating()) // else at its end
        graph->Tell(false);
}

void TimelinePlayer::Resume()
{
    // A stopped player stays stopped, since its graph may be gone; Play is the way to start it.
    if (m_state == TimelineState::Paused)
        m_state = TimelineState::Playing;
}

void TimelinePlayer::Stop()
{
    // Reset before End, so that listeners of onStopped already read the initial time.
    m_time.reset();
    m_isExact = true;
    End();
}

void TimelinePlayer::End()
{
    // State and graph are taken out before anything is called. A callback that stops the player
    // again finds nothing left to end, and onStopped is raised once. A graph that was evaluated
    // while the player stood at Stopped ends without that call.
    bool wasUnderWay = std::exchange(m_state, TimelineState::Stopped) != TimelineState::Stopped;
    if (Ref<Graph> graph = std::exchange(m_graph, {}))
        graph->End();
    if (wasUnderWay)
        onStopped.Raise(this);
}

void TimelinePlayer::Advance(double seconds)
{
    // A clip that advances its own player from within an evaluation has no effect.
    if ((!m_graph && !Build()) || m_graph->isEvaluating())
        return;
    Ref<Graph> graph = m_graph;
    double length = graph->duration();
    // After setTime, Play from rest or Rebuild, the given seconds are dropped for one call, so
    // that the exact time is shown first.
    bool isJump = std::exchange(m_isExact, false);
    double time = std::max(this->time() + (isJump || !std::isfinite(seconds) ? 0 : seconds), 0.0);
    // Sums of frames fall short of the end by a hair.
    bool isOver = Clock::HasCome(length, time);
    // With a length of 10, a time of 10.5 becomes 0.5 when looping and 10 otherwise. A length of 0
    // must not reach fmod, which would give NaN.
    if (isOver)
        time = wrap == TimelineWrap::Loop && length > 0 ? std::max(std::fmod(time, length), 0.0) : length;
    // A frame that lasts long would miss short clips, and with them a line of a story.
    const TimelineState state = m_state;
    // Stops at each clip start on the way; m_time moves along, so the next search begins at the
    // start just shown. A frame from 9 to 10.5 in a loop of 10 visits the starts up to 10 and then
    // shows 0.5. A jump searches from infinity, so it passes over what lies between.
    while (const auto start = graph->NextWithin(isJump ? HUGE_VAL : this->time(), isOver ? length : time))
    {
        m_time = *start;
        graph->Evaluate(*start, false);
        if (!graph->isValid())
            return;
        // A clip that pauses the player holds it at the clip's own start, and the rest of this
        // frame's time is dropped.
        if (m_state != state)
            return graph->Tell(false);
        // A clip has set another time, which the assignment below the loop would overwrite.
        if (m_isExact)
            return;
    }
    // Set before the evaluation, so that clips read the new time and one that sets another has the
    // last word.
    m_time = time;

    graph->Evaluate(time, isJump);
    // From here on, only a wrap of None ends the player. With Hold it stays at Playing and shows
    // the end again in each frame, and a time set by a clip at the very end keeps it going.
    if (!graph->isValid())
        return;
    // The clips may have paused the player or set another time.
    if (m_state != TimelineState::Playing)
        graph->Tell(false);
    else if (isOver && wrap == TimelineWrap::None && !m_isExact)
        End();
}

Object* TimelinePlayer::GetReference(const std::string& name) const
{
    auto at = m_references.find(name);
    return at == m_references.end() ? nullptr : at->second.get();
}

void TimelinePlayer::SetReference(std::string name, Ref<Object> object)
{
    m_references[std::move(name)] = std::move(object);
}

Object* TimelinePlayer::GetBinding(const Track* track) const
{
    if (!track)
        return nullptr;
    const ExposedReference& binding = track->binding;
    // A track whose binding has no name goes by its own name. SetBinding picks the key by the same
    // rule, and the two must stay alike, or what was set is not found.
    return ExposedReference{binding.name.empty() ? track->name() : binding.name, binding.fallback}.Resolve(
        *this);
}

void TimelinePlayer::SetBinding(const Track* track, Ref<Object> object)
{
    if (track)
        SetReference(track->binding.name.empty() ? track->name() : track->binding.name, std::move(object));
}

std::vector<TimelineOutput> TimelinePlayer::GetOutputs() const
{
    std::vector<TimelineOutput> outputs;
    // Filled in on a copy, so the timeline asset, which other players may share, does not take on
    // this player's objects. No graph is needed for it.
    if (m_timeline)
        outputs = m_timeline->outputs();
    for (TimelineOutput& output : outputs)
        output.bound = GetBinding(output.track);
    return outputs;
}
