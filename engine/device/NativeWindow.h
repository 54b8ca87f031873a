#pragma once

#include <cstdint>

struct SDL_Window;

/// Handle of the window in the window system. It has a source file to itself, because the window system's
/// headers define names that the engine uses.
std::uintptr_t NativeWindowHandle(SDL_Window* window);
