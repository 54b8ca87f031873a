#pragma once

#include "engine/io/Result.h"

#include <string>

struct SDL_Window;

/// Interface to the rendering layer, which fills it in at program start. Without it frames run without
/// output. Rendering happens in its own `Phase::Render` step.
struct Drawing
{
    /// Called before the first frame. `Screen` has the size to render in; the window may have
    /// another size in full-screen mode, and is null when the game runs headless.
    Result<void> (*open)(SDL_Window* window) = nullptr;
    void (*close)() = nullptr;
    /// Saves the last finished frame as a PNG file.
    Result<void> (*savePicture)(const std::string& file) = nullptr;

    /// Whether the next frame will be visible. Otherwise all draw calls are made, but no pixels are written.
    bool isSeen = true;

    static Drawing layer;
};
