#pragma once

#include "engine/tweening/Tween.h"

/// Tweens, pauses and calls one after another, with loops, clock, completion and handle like a tween.
class TweenSequence final : public Tween
{
    REGISTERED(TweenSequence)

public:
    /// Takes the tween in as the next step. Its clock and pause are the sequence's from now on.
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
    /// For a loop that goes on from where the last one ended.
    void GoOn();
    void RewindSteps();
    void PlayThere(int loop, double seconds);
    double BeginOf(std::size_t step) const;
    void PlayForward(double to);
    void PlayBackward(double to);

    std::vector<Ref<Tween>> m_steps;
    std::size_t m_passed = 0; ///< steps that lie behind
    int m_shownLoop = 0;
};
