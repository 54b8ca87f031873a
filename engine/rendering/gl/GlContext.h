#pragma once

#include "engine/io/Result.h"

struct SDL_Window;

/// OpenGL ES context: for a window, or for textures only when the program runs without one. Falls back to
/// software rendering without a GPU.
class GlContext
{
public:
    static Result<std::unique_ptr<GlContext>> Open(SDL_Window* window);

    virtual ~GlContext() = default;
    /// Size of the window in pixels; 0 without one.
    virtual std::pair<int, int> size() const = 0;
    virtual void Show() = 0;
};
