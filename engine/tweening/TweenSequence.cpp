/*
 * Plays tweens one after another on a single clock. The base class calls Show with a loop and a
 * time, and PlayForward or PlayBackward hands each step its own share of that time. m_passed
 * remembers between frames how many steps lie behind, so both directions continue from the same
 * place.
 */
#include "engine/tweening/TweenSequence.h"

#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"

REGISTER(TweenSequence, Tween)
{
    c.Operation<&TweenSequence::Add>("Add");
    c.Operation<&TweenSequence::Wait>("Wait");
    c.Operation<&TweenSequence::Call>("Call");
}

void TweenSequence::Add(Ref<Tween> step)
{
    // Ignores a missing or ended step, one that already belongs to a sequence, and any step once
    // this sequence has ended.
    if (!step || !step->running() || step->m_sequence || !running())
        return;
    for (const Tween* outer = this; outer; outer = outer->m_sequence.get())
        if (outer == step) // it would play itself
            return;
    // The sequence drives the step from here on; left in the list, it would stay there until the
    // next clean-up.
    Tweens::Leave(*step);
    step->m_sequence = Weak<TweenSequence>(this);
    m_steps.push_back(std::move(step));
}

void TweenSequence::Wait(float seconds)
{
    Ref<Tween> pause = New<Tween>();
    pause->duration = seconds;
    Add(pause);
}

void TweenSequence::Call(Action<> call)
{
    // A step of no length whose completion is the call, so it fires as soon as the sequence
    // reaches it.
    Ref<Tween> step = New<Tween>();
    step->onComplete = std::move(call);
    Add(step);
}

double TweenSequence::BeginOf(std::size_t step) const
{
    // With steps of 1, 0.5 and 2 seconds, step 2 begins at 1.5. Delays and loops of the steps are
    // included.
    double begin = 0;
    for (std::size_t i = 0; i < step; ++i)
        begin += m_steps[i]->totalLength();
    return begin;
}

double TweenSequence::length() const
{
    return BeginOf(m_steps.size());
}

void TweenSequence::Begin(bool again)
{
    if (again)
        GoOn();
}

void TweenSequence::GoOn()
{
    m_passed = 0;
    for (const Ref<Tween>& step : m_steps)
    {
        step->m_loop = 0;
        // Makes each step begin again and read its start value where the last loop left it.
        step->m_begun = false;
        step->m_goesOn = true;
    }
}

void TweenSequence::Rewind()
{
    Tween::Rewind();
    m_shownLoop = 0;
    RewindSteps();
}

void TweenSequence::RewindSteps()
{
    m_passed = 0;
    // Backwards, since several steps may move the same value.
    for (std::size_t i = m_steps.size(); i-- > 0;)
        m_steps[i]->Rewind();
}

void TweenSequence::Show(int loop, double seconds)
{
    // Prepares the steps once whenever the loop changes: restarting puts the old values back,
    // continuing keeps them.
    if (int last = std::exchange(m_shownLoop, loop); last != loop)
    {
        if (loopType == LoopType::Restart)
            RewindSteps();
        else if (loopType == LoopType::Incremental)
            GoOn();
        else
            PlayThere(last, length()); // a jump may have left that loop halfway
    }
    PlayThere(loop, seconds);
}

void TweenSequence::PlayThere(int loop, double seconds)
{
    if (loopType == LoopType::Yoyo && loop % 2)
        PlayBackward(length() - seconds);
    else
        PlayForward(seconds);
}

void TweenSequence::PlayForward(double to)
{
    while (m_passed < m_steps.size())
    {
        // Holds the step, since a callback may end the sequence and empty m_steps while it plays.
        Ref<Tween> step = m_steps[m_passed];
        double time = to - BeginOf(m_passed), whole = step->totalLength();
        if (time < 0)
            return;
        bool ended = time >= whole - c_hair;
        // An ended step gets its exact length, so it shows its end before the next one starts,
        // even if one frame spans several steps.
        step->PlayTo(ended ? whole : time);
        if (!running() || !ended)
            return;
        ++m_passed;
    }
}

void TweenSequence::PlayBackward(double to)
{
    while (m_passed > 0)
    {
        Ref<Tween> step = m_steps[m_passed - 1];
        double time = to - BeginOf(m_passed - 1);
        // The moment still lies behind this step's end, so there is nothing to play back yet.
        if (time >= step->totalLength())
            return;
        step->PlayBackTo(std::max(time, 0.0));
        if (!running() || time > c_hair)
            return;
        --m_passed;
    }
}

void TweenSequence::End()
{
    Tween::End();
    // The list is emptied before the steps end. They get End and not Kill, which would lead back
    // to this sequence.
    for (const Ref<Tween>& step : std::exchange(m_steps, {}))
        step->End();
}
