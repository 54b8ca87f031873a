/*
 * Plays clips by name on a component, with a time of its own for each in a ClipState. RunFrame
 * moves the times of enabled players on, gathers the events passed, writes the pose and rewinds
 * clips that are over. RaiseFrameEvents then calls the gathered events as a separate step. The
 * states are built from the listed clips when first asked for, and a script can also set a state's
 * time and call Sample itself.
 */
#include "engine/animation/ClipPlayer.h"

#include "engine/animation/ActiveList.h"
#include "engine/animation/AskedNames.h"
#include "engine/animation/ClipEvents.h"
#include "engine/animation/Deactivation.h"
#include "engine/animation/StateMachine.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(ClipState, Counted)
{
    c.Field<&ClipState::name>("name", Marks::Read);
    c.Field<&ClipState::clip>("clip", Marks::Read);
    c.Field<&ClipState::enabled>("enabled", Marks::ReadWrite);
    c.Field<&ClipState::speed>("speed", Marks::ReadWrite);
    c.Property<&ClipState::time, &ClipState::setTime>("time");
    c.Property<&ClipState::normalizedTime, &ClipState::setNormalizedTime>("normalizedTime");
    c.Property<&ClipState::length>("length");
}

REGISTER(ClipPlayer, Component)
{
    c.Field<&ClipPlayer::clip>("clip");
    c.Field<&ClipPlayer::clips>("clips", Marks::Content);
    c.Field<&ClipPlayer::playOnActivation>("playOnActivation");
    c.Operation<Overload<>(&ClipPlayer::Play)>("Play");
    c.Operation<Overload<std::string_view>(&ClipPlayer::Play)>("Play");
    c.Operation<&ClipPlayer::Stop>("Stop");
    c.Property<&ClipPlayer::isPlaying>("isPlaying");
    c.Operation<&ClipPlayer::AddClip>("AddClip");
    c.Operation<&ClipPlayer::GetState>("GetState");
    c.Property<&ClipPlayer::states>("states");
    c.Operation<&ClipPlayer::Sample>("Sample");
}

namespace
{
ActiveList<ClipPlayer> s_running;
}

void ClipState::setTime(double seconds)
{
    m_time = seconds;
    // Lets an event exactly at the new time come with the next advance, which otherwise leaves out
    // its starting point.
    m_begins = true;
    m_isWanted = true;
}

void ClipState::Rewind()
{
    enabled = false;
    m_time = 0;
    m_begins = true;
    m_isWanted = false;
}

void ClipPlayer::RunFrame()
{
    s_running.ForEach([](ClipPlayer& one) { one.Advance(Clock::deltaTime()); });
}

void ClipPlayer::RaiseFrameEvents()
{
    s_running.ForEach([](ClipPlayer& one) { ClipEvents::Raise(one.sceneObject(), one.m_passed); });
}

void ClipPlayer::OnEnable()
{
    s_running.Add(this);
    StopRoutine(m_frozen);
    // A player that was disabled on an active object still has its enabled states and goes on
    // where it was. After a deactivation they are rewound, and the default clip starts anew.
    if (playOnActivation && !isPlaying())
        Play();
}

void ClipPlayer::OnDisable()
{
    s_running.Remove(this);
    // Events not raised yet are dropped, or they would come late when the player is enabled again.
    m_passed.clear();
    m_frozen = WhenDeactivated(*this, [this] { Stop(); });
}

const std::vector<Ref<ClipState>>& ClipPlayer::states()
{
    if (!m_hasStates)
    {
        // Set before the clips are added, because AddClip and GetState call this method again and
        // would recurse without end.
        m_hasStates = true;
        for (const Ref<AnimationClip>& one : clips)
            if (one)
                AddClip(one, one->name());
        if (clip && !GetState(clip->name()))
            AddClip(clip, clip->name());
    }
    return m_states;
}

void ClipPlayer::AddClip(Ref<AnimationClip> added, std::string name)
{
    if (!added)
        throw std::invalid_argument("There is no clip to add");
    // The listed clips get their states first, so that the added clip replaces a namesake instead
    // of being replaced by it later.
    states();
    // The replaced state takes its time and its enabled flag with it, so a clip that was playing
    // under this name stops.
    std::erase_if(m_states, [&](const Ref<ClipState>& state) { return state->name == name; });
    AskedNames::Add(AskedNames::Kind::Clip, NameHash::Of(name));
    m_states.push_back(New<ClipState>(std::move(name), std::move(added)));
}

ClipState* ClipPlayer::GetState(std::string_view name)
{
    for (const Ref<ClipState>& state : states())
        if (state->name == name)
            return state;
    return nullptr;
}

bool ClipPlayer::Play()
{
    if (!clip)
        return false;
    if (!GetState(clip->name())) // given at run time
        AddClip(clip, clip->name());
    // Goes by name: if a state of that name holds another clip, that one plays.
    return Play(clip->name());
}

bool ClipPlayer::Play(std::string_view name)
{
    Ref<ClipState> wanted = GetState(name);
    if (!wanted)
    {
        AskedNames::ReportMissing(AskedNames::Kind::Clip, NameHash::Of(name), name);
        return false;
    }
    // The wanted state is left alone, so a clip that already plays continues. The others go back
    // to time 0.
    for (const Ref<ClipState>& state : m_states)
        if (state != wanted && state->enabled)
            state->Rewind();
    wanted->enabled = true;
    return true;
}

void ClipPlayer::Stop()
{
    for (const Ref<ClipState>& state : m_states)
        state->Rewind();
}

bool ClipPlayer::isPlaying() const
{
    return std::any_of(m_states.begin(), m_states.end(), [](const auto& state) { return state->enabled; });
}

void ClipPlayer::Advance(double seconds)
{
    // Returns before the wanted marks are cleared, so a time set on a stopped player still waits
    // for a call of Sample.
    if (!isPlaying())
        return;
    for (const Ref<ClipState>& state : m_states)
    {
        // While something plays, a disabled state whose time was set does not mix into the frame's
        // pose.
        state->m_isWanted = false;
        if (!state->enabled || !state->clip)
            continue;
        double before = state->normalizedTime();
        // With speed 2, a frame of 0.1 seconds moves the time by 0.2; in a clip of length 2 that
        // is a normalised step of 0.1.
        state->m_time += seconds * state->speed;
        ClipEvents::Collect(*state->clip, before, state->normalizedTime(), state->m_begins, m_passed);
        state->m_begins = false;
    }
    // Sampled before finished clips are rewound, so their last pose is still written: a clip of
    // length 2 at time 2.1 shows its end.
    Sample();
    for (std::size_t i = 0; i < m_states.size(); ++i)
    {
        ClipState& state = *m_states[i];
        // Going backward ends at 0, so a state with negative speed is over after one advance
        // unless its time was set beforehand.
        bool isOver = state.speed < 0 ? state.m_time <= 0 : state.m_time >= state.length();
        if (state.enabled && isOver && !(state.clip && state.clip->loop))
            state.Rewind();
    }
}

void ClipPlayer::Sample()
{
    states();
    bool isEmpty = true;
    m_animated.Begin();
    for (const Ref<ClipState>& state : m_states)
    {
        if (!state->clip || (!state->enabled && !state->m_isWanted))
            continue;
        isEmpty = false;
        state->m_isWanted = false;
        m_animated.Bind(state->m_binding, state->clip, *transform());
        m_animated.Add(state->m_binding, ClipSecond(*state->clip, state->normalizedTime()), 1);
    }
    // With no state to show nothing is written, and the object keeps the pose it has.
    if (!isEmpty)
        m_animated.WriteOver();
}
