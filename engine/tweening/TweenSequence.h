#pragma once

#include "engine/tweening/Tween.h"

/// Sequence of tweens, pauses and calls, with loops, clock, completion and handle like a tween.
class TweenSequence final : public Tween
{
    REGISTERED(TweenSequence)

public:
    /// Adds a tween as the next step. The sequence controls its clock and pause from now on.
    void Add(Ref<Tween> step);
    void Wait(float seconds);
    void Call(Action<> call);
    const std::vector<Ref<Tween>>& steps() const { return m_steps; }

protected:
    void Begin(bool again) override;
    double length() const override;
    void Show(int loop, double seconds) override;
    void Rewind() override;
    void End() override;

private:
    /// Starts a loop that continues from the end of the last one.
    void GoOn();
    void RewindSteps();
    void PlayThere(int loop, double seconds);
    double BeginOf(std::size_t step) const;
    void PlayForward(double to);
    void PlayBackward(double to);

    std::vector<Ref<Tween>> m_steps;
    std::size_t m_passed = 0; ///< index of the current step
    int m_shownLoop = 0;
};
