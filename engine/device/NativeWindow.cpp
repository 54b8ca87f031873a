/*
 * Asks SDL for the system's own data on a window and returns its X11 window or Wayland surface, or
 * 0 for a null window, a failed query or another system.
 */
#include "engine/device/NativeWindow.h"

#include <SDL_syswm.h>

std::uintptr_t NativeWindowHandle(SDL_Window* window)
{
    SDL_SysWMinfo info;
    // SDL reads this version to learn the layout of the struct, so it must be set before the
    // query.
    SDL_VERSION(&info.version);
    if (!window || !SDL_GetWindowWMInfo(window, &info))
        return 0;
    switch (info.subsystem)
    {
#ifdef SDL_VIDEO_DRIVER_X11
    case SDL_SYSWM_X11:
        return info.info.x11.window;
#endif
#ifdef SDL_VIDEO_DRIVER_WAYLAND
    case SDL_SYSWM_WAYLAND:
        return reinterpret_cast<std::uintptr_t>(info.info.wl.surface);
#endif
    default:
        return 0;
    }
}
