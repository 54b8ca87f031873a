#pragma once

#include "engine/io/Result.h"

struct SDL_Window;

/// Where OpenGL ES draws to: a window, or nothing but textures when the program runs without one. Software serves
/// where there is no graphics processor.
class GlContext
{
public:
    static Result<std::unique_ptr<GlContext>> Open(SDL_Window* window);

    virtual ~GlContext() = default;
    /// Size of the window's picture; 0 without one.
    virtual std::pair<int, int> size() const = 0;
    virtual void Show() = 0;
};
