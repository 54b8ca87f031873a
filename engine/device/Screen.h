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

/// What the game is shown on: the window, or a buffer when there is none. In pixels.
class Screen
{
public:
    REGISTERED_VALUE(Screen)

    static constexpr int c_neverSleep = -1;
    static constexpr int c_systemSleep = -2; ///< as the device is set

    static int width() { return s_size.width; }
    static int height() { return s_size.height; }
    static bool fullScreen() { return s_size.fullScreen; }
    static Vector2 size() { return {width(), height()}; }
    /// From the next frame's start on. A window's system may grant another size.
    static void SetResolution(int width, int height, bool fullScreen);

    struct Settings
    {
        ScreenOrientation orientation = ScreenOrientation::LandscapeLeft; ///< whatever the size
        int verticalSync = 1;             ///< refreshes that a frame lasts; 0: `Clock::targetFrameRate` rules
        int sleepTimeout = c_systemSleep; ///< seconds without input until the screen dims
        int textureLimit = 0;             ///< how often textures are halved
        Vector2 bufferScale{1};           ///< of the buffers that cameras with dynamic resolution draw to
    };
    static Settings settings;

    /// For the frame: carries out what was asked for.
    static void Advance();
    /// For the window: the size that it really has.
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
