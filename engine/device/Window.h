#pragma once

#include "engine/io/Result.h"

#include <cstdint>
#include <string>

struct SDL_Window;

/// The game's window. What happens in it reaches `Input`, `Screen` and `Application`; without it, they only
/// know what tests tell them. Main thread only.
namespace Window
{
/// With the size that `Screen` has.
Result<void> Open(const std::string& title);
void Close();
bool isOpen();
/// Minimised: nobody sees what is drawn.
bool isHidden();

/// None when there is no window. It comes ready for SDL_GL_CreateContext with OpenGL ES 3.
SDL_Window* handle();
/// The number under which other programs' libraries know the window; 0 when there is none.
std::uintptr_t nativeHandle();

/// For the frame: hands on what has happened.
void Poll();
void Resize(int width, int height, bool fullScreen);

/// The system's clipboard; the program's own when there is no window.
std::string clipboard();
void SetClipboard(std::string text);
} // namespace Window
