#pragma once

#include "engine/objects/Math.h"

enum class ScreenOrientation : std::uint8_t
{
    Undetermined,
    Portrait,
    PortraitUpsideDown,
    LandscapeLeft,
    LandscapeRight,
    Automatic
};

ENUMERATION(ScreenOrientation)

/// Output of the game: the window, or a buffer without one. Sizes are in pixels.
class Screen
{
public:
    REGISTERED_VALUE(Screen)

    static constexpr int c_neverSleep = -1;
    static constexpr int c_systemSleep = -2; ///< system setting

    static int width() { return s_size.width; }
    static int height() { return s_size.height; }
    static bool fullScreen() { return s_size.fullScreen; }
    static Vector2 size() { return {width(), height()}; }
    /// Takes effect at the start of the next frame. The window system may choose another size.
    static void SetResolution(int width, int height, bool fullScreen);

    struct Settings
    {
        ScreenOrientation orientation = ScreenOrientation::LandscapeLeft; ///< independent of the size
        int verticalSync = 1;             ///< refreshes per frame; 0: `Clock::targetFrameRate` applies
        int sleepTimeout = c_systemSleep; ///< seconds without input until the screen dims
        int textureLimit = 0;             ///< number of times that textures are halved
        Vector2 bufferScale{1};           ///< render scale of cameras with dynamic resolution
    };
    static Settings settings;

    /// Called once a frame: applies requested changes.
    static void Advance();
    /// Called by the window with its actual size.
    static void SetActual(int width, int height);
    static void Reset();

private:
    struct Size
    {
        int width = 1280, height = 720;
        bool fullScreen = false;
    };
    static Size s_size;
    static std::optional<Size> s_wanted;
};
