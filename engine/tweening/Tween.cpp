/*
 * Runs the clock of a tween and turns time into written values. Step adds the frame's time and
 * PlayTo walks through the loops, while Place shows one moment by way of Show, WayAt and Write.
 * Sequences bypass Step and drive their steps with PlayTo and PlayBackTo. Callbacks may end the
 * tween at any point, so m_over is looked at again after they run.
 */
#include "engine/tweening/Tween.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/tweening/Tweens.h"

REGISTER_ENUM(LoopType)
{
    c.Value("Restart", LoopType::Restart);
    c.Value("Yoyo", LoopType::Yoyo);
    c.Value("Incremental", LoopType::Incremental);
}

REGISTER(Tween, Counted)
{
    c.Field<&Tween::duration>("duration");
    c.Field<&Tween::delay>("delay");
    c.Field<&Tween::ease>("ease");
    c.Field<&Tween::curve>("curve");
    c.Field<&Tween::loops>("loops");
    c.Field<&Tween::loopType>("loopType");
    c.Field<&Tween::unscaled>("unscaled");
    c.Field<&Tween::paused>("paused");
    c.Property<&Tween::key, &Tween::setKey>("key");
    c.Callback<&Tween::onStart>("onStart");
    c.Callback<&Tween::onUpdate>("onUpdate");
    c.Callback<&Tween::onLoop>("onLoop");
    c.Callback<&Tween::onComplete>("onComplete");
    c.Property<&Tween::running>("running");
    c.Operation<&Tween::Kill>("Kill");
    c.Operation<&Tween::Complete>("Complete");
}

Tween::Tween() : m_frame(Clock::frameCount()) {}

Tween::~Tween()
{
    TweenKeys::Leave(m_places);
}

void Tween::setKey(Counted* key)
{
    // An ended tween keeps the key but stays out of the index, which End has already cleared of
    // it.
    m_key = key;
    if (!m_over)
        TweenKeys::Enter(*this, key, m_places);
}

void Tween::Kill()
{
    // A step cannot end alone: the whole sequence ends, and its End then ends the steps.
    if (m_sequence)
        m_sequence->Kill();
    else
        End();
}

void Tween::End()
{
    m_over = true;
    TweenKeys::Leave(m_places);
    onStart = nullptr;
    onUpdate = nullptr;
    onLoop = nullptr;
    onComplete = nullptr;
    // A step is not in the list of running tweens, so there is nothing to leave.
    if (!m_sequence)
        Tweens::Leave(*this);
}

void Tween::Finish()
{
    if (!m_sequence)
    {
        // Stays set, so a Complete called from onComplete returns at once.
        m_isCompleting = true;
        onComplete.Raise();
        return End();
    }
    // A step's callback may complete the sequence, which comes by here again. Its next loop plays the step anew.
    if (std::exchange(m_isCompleting, true))
        return;
    onComplete.Raise();
    m_isCompleting = false;
}

void Tween::Complete()
{
    if (m_sequence)
        return m_sequence->Complete();
    if (m_over || std::exchange(m_isCompleting, true)) // by one of its own callbacks
        return;
    if (isLost() || !std::isfinite(totalLength()))
        return End();
    if (!Started())
        return;
    // Goes straight to the end of the last loop, without onLoop for those skipped. A yoyo of two
    // loops therefore lands on its start value.
    m_loop = std::max(loops, 1) - 1;
    if (Place(m_loop, length()))
        Finish();
}

/// Time at which a loop begins. Its length may be infinite.
static double StartOf(int loop, double length)
{
    // The first loop is handled apart because 0 times infinity is not a number.
    return loop ? loop * length : 0;
}

double Tween::totalLength() const
{
    // Zero loops count as one.
    return loops < 0 ? INFINITY : delay + length() * std::max(loops, 1);
}

double Tween::WayAt(int loop, double share) const
{
    // Odd loops run backwards: a quarter into the second loop is a progress of 0.75.
    if (loopType == LoopType::Yoyo && loop % 2)
        share = 1 - share;
    bool known = ease > Ease::Unset && ease <= Ease::Custom;
    bool curved = !curve.keys.empty();
    double way = curved ? curve.Evaluate(static_cast<float>(share * curve.duration()))
                        : Eased(known ? ease : Ease::OutQuad, share);
    // Adds the end value of each finished loop: halfway through the third loop, a linear ease
    // gives 2.5.
    if (loopType == LoopType::Incremental && loop)
        way += loop * (curved ? curve.Evaluate(curve.duration()) : 1);
    return way;
}

void Tween::Show(int loop, double seconds)
{
    double whole = length();
    Write(WayAt(loop, whole > 0 ? seconds / whole : 1));
}

void Tween::Rewind()
{
    m_time = 0;
    m_loop = 0;
    // Before Begin no start value has been read, so there is nothing to write back.
    if (m_begun && !isLost())
        Write(WayAt(0, 0));
}

void Tween::Step()
{
    if (paused || m_over)
        return;
    double seconds = unscaled ? Clock::unscaledDeltaTime() : Clock::deltaTime();
    // A tween of no length skips this check, so it plays even in its first frame or while the
    // game's time stands still.
    if (totalLength() > 0 && (seconds <= 0 || m_frame == Clock::frameCount()))
        return;
    PlayTo(m_time + seconds);
}

/// False when its start ended it.
bool Tween::Started()
{
    if (!m_begun)
    {
        // Set before onStart, so that a Complete called from there does not begin the tween a
        // second time.
        m_begun = true;
        Log::Guard([&] { Begin(m_goesOn); });
        onStart.Raise();
    }
    return !m_over;
}

/// Goes to a moment of a loop, unless what it moves is gone. False once it is over.
bool Tween::Place(int loop, double seconds)
{
    if (isLost())
        Kill();
    if (m_over)
        return false;
    Log::Guard([&] { Show(loop, seconds); });
    if (!m_over)
        onUpdate.Raise();
    return !m_over;
}

void Tween::PlayTo(double time)
{
    if (isLost())
        return Kill();
    m_time = time;
    time -= delay;
    if (time < -c_hair || !Started())
        return;
    time = std::max(time, 0.0);
    // Loop by loop, so that each shows its end even when the frame was long.
    while (loops < 0 || m_loop < std::max(loops, 1))
    {
        double whole = length(), start = StartOf(m_loop, whole), end = start + whole;
        bool ended = time >= end - c_hair;
        if (!Place(m_loop, ended ? whole : time - start) || !ended)
            return;
        ++m_loop;
        onLoop.Raise();
        if (m_over)
            return;
        const bool hasMore = loops < 0 || m_loop < loops;
        // Loops of almost no length take one per step, or endless ones would never leave here. A
        // loop that ends right now also stops, so its end value stays for this frame. With loops
        // of 1 second and a time of 2.5, two ends are shown, then the third loop at 0.5.
        if (hasMore && (whole < c_hair || time <= end + c_hair))
            return;
    }
    Finish();
}

/// For the steps of a sequence that plays backwards.
void Tween::PlayBackTo(double time)
{
    m_time = time;
    double whole = length();
    time = std::max(time - delay, 0.0);
    // The limit matters at the very end: two loops of 1 second at time 2 would give loop 2, but
    // the last one is 1.
    m_loop = whole > 0 ? std::min(static_cast<int>(time / whole), std::max(loops, 1) - 1) : 0;
    if (whole <= 0)
        Rewind();
    else if (!Place(m_loop, time - StartOf(m_loop, whole)))
        return;
    // Going backwards, a step is complete when it is back at its beginning, so calls in a sequence
    // fire in this direction too.
    if (time <= c_hair)
        onComplete.Raise();
}
