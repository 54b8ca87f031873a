#pragma once

#include <cstdint>

struct SDL_Window;

/// The window system's own number for the window. It has a source file to itself, because the window system's
/// headers take names that the engine uses.
std::uintptr_t NativeWindowHandle(SDL_Window* window);
