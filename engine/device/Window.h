#pragma once

#include "engine/io/Result.h"

#include <cstdint>
#include <string>

struct SDL_Window;

/// Window of the game. Its events go to `Input`, `Screen` and `Application`; without a window, those
/// only get the events of tests. Main thread only.
namespace Window
{
/// Opens it with the size of `Screen`.
Result<void> Open(const std::string& title);
void Close();
bool isOpen();
/// Whether it is minimised.
bool isHidden();

/// Null without a window. Ready for SDL_GL_CreateContext with OpenGL ES 3.
SDL_Window* handle();
/// Handle of the window for libraries of other programs; 0 without a window.
std::uintptr_t nativeHandle();

/// Called once a frame: forwards the window's events.
void Poll();
void Resize(int width, int height, bool fullScreen);

/// Clipboard of the system; the program's own without a window.
std::string clipboard();
void SetClipboard(std::string text);
} // namespace Window
