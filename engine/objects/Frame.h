#pragma once

#include "engine/objects/Clock.h"

#include <functional>

/// What runs in a frame, in this order. Each phase belongs to one layer above, which adds its step at program
/// start. The steps of components run between them, as the remarks say.
enum class Phase : std::uint8_t
{
    Devices, ///< the window's events, the screen's size and the player's input
    Media,   ///< sound and video go on by the time that has passed
    Drawing, ///< begins: what is drawn from here on, outside the cameras' turn too, belongs to this frame
    Resize,  ///< canvases follow the screen's size, before anything asks for it

    // What other threads posted, scenes that load, Start of new components. Then the fixed steps, as many as
    // are due, each beginning with FixedUpdate.
    Physics3D, ///< triggers are told
    Physics2D, ///< bodies move, contacts are told
    Animators, ///< those that follow the physics

    Pointer, ///< clicks and drags

    // Update, then routines and delayed calls.
    Fades,
    Tweens,
    Timelines,
    Animation,
    Constraints,

    // LateUpdate, by execution order and then by creation.
    Followers,    ///< what hangs on bones that were bent late
    Cameras,      ///< virtual cameras place the real ones
    SpatialSound, ///< sounds take the places of their sources and of the listener
    Pictures,     ///< of playing videos
    Culling,
    Layout, ///< of the interface, and its meshes
    Render,

    // The routines that wait for the frame's end.
    TimelineEnds,
    Quit, ///< when it was asked for

    // What was destroyed goes.
    Reset ///< no part of a frame: in `Frame::Reset`, once all scenes are closed. Takes any number of steps
};

/// Runs the program one frame at a time.
class Frame
{
public:
    /// At program start. Each phase takes one step, so that the order stands above and nowhere else.
    static void Add(Phase phase, std::function<void()> step);

    /// The real and unscaled time that the frame covers, in seconds.
    static void Run(double delta);
    /// As if the program had just started: no scene, no frame yet. Steps added stay.
    static void Reset();

private:
    static void RunPhase(Phase phase);
    static void RunFixedSteps();
};
