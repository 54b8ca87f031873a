#pragma once

#include "engine/objects/Clock.h"

#include <functional>

/// The moments of a frame to which the layers above add their steps, in their order.
enum class Phase : std::uint8_t
{
    Input,    ///< devices are read, messages delivered
    Resize,   ///< what follows the screen's size, before anything asks for it
    Physics,  ///< after the fixed callbacks, in each fixed step; its events too
    FixedEnd, ///< after physics, in each fixed step
    Pointer,  ///< before the per-frame steps
    Tweens,   ///< after per-frame steps and routines
    Timelines,
    Animation,
    Constraints,
    Aim, ///< after the late steps: what follows them, such as virtual cameras and sound positions
    Culling,
    Layout,
    Render,
    Finish, ///< after the end-of-frame routines, before destruction
    Reset   ///< in `Frame::Reset`, once all scenes are closed: forget what outlives a scene
};

/// Runs the program one frame at a time.
class Frame
{
public:
    static void Add(Phase phase, std::function<void()> step);

    /// The real and unscaled time that the frame covers, in seconds.
    static void Run(double delta);
    /// As if the program had just started: no scene, no frame yet. Steps added stay.
    static void Reset();

private:
    static void RunPhase(Phase phase);
    static void RunFixedSteps();
};
