#pragma once

#include "engine/io/Result.h"

#include <string>

struct SDL_Window;

/// How the layer that draws takes part. It fills this in at program start; without it frames run and show
/// nothing. It draws and shows the frame in its own `Phase::Render` step.
struct Drawing
{
    /// Before the first frame. `Screen` has the size to draw in; the window, to which that is stretched, may have
    /// another in full-screen mode, and is none when the game runs headless.
    Result<void> (*open)(SDL_Window* window) = nullptr;
    void (*close)() = nullptr;
    /// The last finished frame, as a PNG file.
    Result<void> (*savePicture)(const std::string& file) = nullptr;

    /// Whether somebody will see the frame that begins. Otherwise it takes place, but nothing is painted.
    bool isSeen = true;

    static Drawing layer;
};
