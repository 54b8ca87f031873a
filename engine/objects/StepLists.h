#pragma once

#include "engine/objects/Component.h"

/// Components by frame step: only those that override it, so that a frame
/// costs no more than the calls that have an effect.
class StepLists
{
public:
    static void Enter(Component& component);
    static void Leave(Component& component);

    static void RunStart();
    static void RunFixedUpdate();
    static void RunUpdate();
    static void RunLateUpdate();
    /// Notifies every running component that overrides the step.
    static void TellPause(bool paused);
    static void TellFocus(bool focused);
    static void TellQuit();

private:
    struct List;
    static List* Lists(); ///< one for each of the three steps
    template <class Call>
    static void Run(List& list, Call call);
    template <class Call>
    static void TellAll(std::uint32_t step, Call call);
    static void Join(Component& component);
};
