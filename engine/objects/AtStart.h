#pragma once

/// Runs a function once, before `main`, for what joins a lower layer by itself:
///
///     static const AtStart s_step = [] { Frame::Add(Phase::Tweens, &Tweens::Step); };
///
/// The order between source files is not known.
struct AtStart
{
    template <class F>
    AtStart(F&& function)
    {
        function();
    }
};
