#pragma once

#include "engine/objects/Clock.h"

#include <functional>

/// Phases of a frame, in this order. Each belongs to one layer above, which adds its step at program
/// start. The steps of components run between them, as the remarks say.
enum class Phase : std::uint8_t
{
    Devices, ///< window events, screen size and input
    Media,   ///< sound and video advance by the time that has passed
    Drawing, ///< begins: draw calls from here on, also those outside the cameras' turn, belong to this frame
    Resize,  ///< canvases follow the screen size, before any code reads it

    // Work posted by other threads, scenes that load, Start of new components. Then the fixed steps, as many
    // as are due, each beginning with FixedUpdate.
    Physics3D, ///< notifies triggers
    Physics2D, ///< moves bodies, notifies of contacts
    Animators, ///< state machines that follow the physics

    Pointer, ///< clicks and drags

    // Update, then routines and delayed calls.
    Fades,
    Tweens,
    Timelines,
    Animation,
    Constraints,

    // LateUpdate, by execution order and then by creation. Then destroyed objects end, before anything is drawn.
    Followers,    ///< objects attached to bones that constraints have moved
    Cameras,      ///< virtual cameras place the real ones
    SpatialSound, ///< sound sources and the listener take their positions
    Pictures,     ///< frames of playing videos
    Culling,
    Layout, ///< of the user interface, and its meshes
    Render,

    // Coroutines that wait for the end of the frame.
    TimelineEnds,
    Quit, ///< when requested

    // What was destroyed since ends too, and the memory of all that has ended is freed.
    Reset ///< no part of a frame: in `Frame::Reset`, once all scenes are closed. Takes any number of steps
};

/// Runs the program one frame at a time.
class Frame
{
public:
    /// Adds a step at program start. Each phase takes one, so that the order stands above and nowhere else.
    static void Add(Phase phase, std::function<void()> step);

    /// Runs one frame, with its real and unscaled duration in seconds.
    static void Run(double delta);
    /// Returns to the state at program start: no scene, no frame yet. Added steps stay.
    static void Reset();

private:
    static void RunPhase(Phase phase);
    static void RunFixedSteps();
};
